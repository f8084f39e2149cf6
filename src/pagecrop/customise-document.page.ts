/*
 * Shows the photograph on a canvas and lets the driver turn, stretch and crop it before it is
 * saved as a JPEG. Turning and stretching change only the signals `turns` and `shown`; the picture
 * itself is changed by DocumentCropService, which gets these values when cropping or saving. Each
 * picture that comes back goes through show(), which starts again from no turns and the picture's
 * own shape. Slow actions pass through work(), one at a time. When the page is destroyed, `result`
 * goes to CustomiseDocumentService, and it is null unless a save has succeeded.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import type { ViewDidEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { from, timeout } from 'rxjs';

import { AlertPresenterService, ConfirmationOptions } from '../app/alerts/alert-presenter.service';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import type { DocumentFile } from '../documents/model/driver-document';
import { LoggingService } from '../logging/logging.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { CornerEditorComponent } from './corner-editor.component';
import { CustomiseDocumentService } from './customise-document.service';
import { DocumentCropService } from './document-crop.service';
import { largestWithin, selectionShape, Stretch, stretched, turnedSize } from './model/picture-shape';
import { Corners, Size } from './model/quadrilateral';
import type { Preview } from './picture-desk';

/** How long the driver waits for the image library, in milliseconds. Without it a picture can't be cropped. */
const libraryTimeLimit = 10_000;

const texts = 'components.documentCapture.customiseDocument';

/** Here the driver makes a readable page of a photograph: turned, in its right shape, and without the table around it. */
@Component({
  selector: 'app-customise-document',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    CornerEditorComponent,
    IonButton,
    IonContent,
    IonFooter,
    SvgIconComponent,
    TranslatePipe,
  ],
  providers: [DocumentCropService],
  templateUrl: './customise-document.page.html',
  styleUrl: './customise-document.page.css',
})
export class CustomiseDocumentPage implements ViewDidEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('CustomiseDocumentPage');
  private readonly alerts = inject(AlertPresenterService);
  private readonly navigation = inject(NavController);
  private readonly menu = inject(MenuController);
  private readonly customising = inject(CustomiseDocumentService);
  private readonly crop = inject(DocumentCropService);

  protected readonly addDocument = AppRoute.AddDocument;
  protected readonly stretches: readonly Stretch[] = ['taller', 'shorter', 'wider', 'narrower'];

  private readonly viewport = viewChild.required<ElementRef<HTMLElement>>('viewport');
  private readonly surface = viewChild.required<ElementRef<HTMLCanvasElement>>('surface');

  /**
   * Taken once, as the page is made: the service clears its own field in finish(), while this page
   * goes on using the file it was opened for.
   */
  private readonly fileToUpload = this.customising.fileToUpload;
  private result: DocumentFile | null = null;

  protected readonly preview = signal<Size | null>(null);
  /** Quarter turns to the right. */
  protected readonly turns = signal(0);
  /** The room for the picture on the screen. */
  private readonly room = signal<Size>({ width: 0, height: 0 });
  /** How large the picture is on the screen: its shape there is the shape that it will have. */
  protected readonly shown = signal<Size>({ width: 0, height: 0 });
  protected readonly unturned = computed(() => turnedSize(this.shown(), this.turns()));
  /**
   * The measure in which corners are counted: the picture's size as the driver sees it, turned.
   * Until a picture is there, the room stands in for it.
   */
  protected readonly size = computed(() => turnedSize(this.preview() ?? this.room(), this.turns()));
  /** While the driver is setting them. */
  protected readonly corners = signal<Corners | null>(null);

  protected readonly hasEditedImg = signal(false);
  /**
   * Becomes true when a crop is confirmed, not when corners have merely been found.
   */
  protected readonly hasDetectedDocument = signal(false);
  private isBusy = false;
  private readonly destroyRef = inject(DestroyRef);
  /**
   * Resolves instead of rejecting, so work that is cut off by the closing page ends without an
   * error message.
   */
  private readonly closed = new Promise<void>((resolve) => this.destroyRef.onDestroy(resolve));

  constructor() {
    // Tied to the destruction of the page, so that every way out answers the caller waiting in
    // customise(). `result` is read at that moment, not now.
    this.destroyRef.onDestroy(() => this.customising.finish(this.result));
    // The viewport element exists only after rendering, so the observer can't be set up in the
    // constructor itself.
    afterRenderEffect((onCleanup) => {
      const viewport = this.viewport().nativeElement;
      const observer = new ResizeObserver(
        ([
          {
            contentRect: { width, height },
          },
        ]) => {
          this.room.set({ width, height });
          // Keeps the present shape, stretching included, when the room changes. At first `shown`
          // is 0 by 0, and 0 / 0 is NaN, which turns into undefined here and makes fit() use the
          // picture's own shape. The room must be set before, since fit() reads it.
          this.fit(this.shown().width / this.shown().height || undefined);
        },
      );
      observer.observe(viewport);
      onCleanup(() => observer.disconnect());
    });
    void this.open();
  }

  async ionViewDidEnter(): Promise<void> {
    // The file is kept only in memory, so after a reload, for instance, there is nothing to work
    // on and the page goes back.
    if (!this.fileToUpload) {
      await this.navigation.pop();
    }
    // A finger that moves a corner from the left must not pull out the menu.
    await this.menu.swipeGesture(false);
  }

  async ionViewWillLeave(): Promise<void> {
    // The menu belongs to the whole app, so its gesture has to be given back on leaving.
    await this.menu.swipeGesture(true);
  }

  protected rotateImage(clockwise: boolean): Promise<void> {
    return this.work(async () => {
      const { width, height } = this.shown();
      // Adding 3 and taking the rest by 4 is a turn to the left without negative numbers: from 0
      // it gives 3.
      this.turns.update((turns) => (turns + (clockwise ? 1 : 3)) % 4);
      // The sides change places: a picture shown at 300 by 400 gets the shape 400 / 300, about
      // 1.33. Taking it from `shown` keeps what the driver has stretched.
      this.fit(height / width);
      this.hasEditedImg.set(true);
      // Corners set before the turn don't fit the turned picture, so they are searched again, and
      // any that the driver had moved are lost. The search reads `turns`, which must have its new
      // value by now.
      if (this.corners()) {
        await this.findCorners();
      }
    });
  }

  protected scaleImage(way: Stretch): void {
    // Changes only the size on the screen. The pixels follow when the picture is saved or cropped,
    // so this needs no worker and doesn't pass through work().
    this.shown.update((shown) => stretched(shown, way, this.room()));
    this.hasEditedImg.set(true);
  }

  protected resetImage(): Promise<void> {
    return this.work(async () => {
      // show() already undoes turns, stretching and corners. The flags follow only after it, so a
      // failed restore leaves them as they were.
      this.show(await this.crop.picture.call('restore'));
      this.hasEditedImg.set(false);
      this.hasDetectedDocument.set(false);
    });
  }

  protected async onEditBtn(): Promise<void> {
    // The same button opens and closes the editor.
    if (this.corners()) {
      this.onCancelEditing();
    } else {
      await this.work(() => this.findCorners());
    }
  }

  protected onCancelEditing(): void {
    this.corners.set(null);
  }

  protected onConfirmPolygon(): Promise<void> {
    return this.work(() => this.confirmPolygon(), {
      question: {
        header: `${texts}.confirmCornersWarningHeader`,
        message: `${texts}.confirmCornersWarningBody`,
      },
    });
  }

  protected onSave(): Promise<void> {
    return this.work(() => this.save(), {
      question: {
        header: `${texts}.uploadConfirmModalHeader`,
        message: `${texts}.uploadConfirmModalBody`,
      },
    });
  }

  private async save(): Promise<void> {
    const { width, height } = this.shown();
    // The stretching is handed over as a shape: 300 by 400 on the screen is saved with the ratio
    // 0.75, whatever the number of pixels.
    const filePath = await this.crop.picture.call('save', this.turns(), width / height);
    if (this.fileToUpload) {
      // Must be set before pop(), because the destruction of the page passes it on. The other
      // details of the file stay as they were.
      this.result = { ...this.fileToUpload, filePath, mediaType: 'image/jpeg' };
      await this.navigation.pop();
    }
  }

  private async open(): Promise<void> {
    const { fileToUpload } = this;
    if (!fileToUpload) {
      return;
    }
    await this.work(
      async () => {
        // The picture comes first, and the library is then loaded without waiting for it. A
        // failure is ignored at this point, because findCorners() asks for the library again and
        // tells the driver if that fails.
        this.show(await this.crop.picture.call('open', fileToUpload.filePath));
        // Until the driver needs it, it is nobody's loss.
        this.crop.loadImageLibrary().catch(() => undefined);
      },
      { message: `${texts}.loadingMessage` },
    );
  }

  private async findCorners(): Promise<void> {
    try {
      // A load that takes over ten seconds ends here like one that failed. The time limit stops
      // only the waiting, not the loading, so a later try may find the library ready.
      await firstValue(from(this.crop.loadImageLibrary()).pipe(timeout(libraryTimeLimit)));
    } catch (error) {
      this.logger.warn('loadImageLibrary', error);
      await this.tell(`${texts}.cannotCrop`);
      // The driver has been told already, so work() must not see an error and show a second
      // message. The corners stay as they were.
      return;
    }
    this.corners.set(await this.crop.findCorners(this.turns(), this.size()));
  }

  /** What lies between the corners is the picture from now on. */
  private async confirmPolygon(): Promise<void> {
    const corners = this.corners();
    if (!corners) {
      return;
    }
    // Must be worked out before show(), which clears the corners and fits the picture anew. When
    // the shape is of no use, nothing changes and the editor stays open.
    const shape = selectionShape(corners, this.size(), this.shown());
    // Corners on one line hold nothing between them.
    if (Number.isFinite(shape) && shape > 0) {
      this.show(await this.crop.straighten(this.turns(), corners, shape));
      this.hasDetectedDocument.set(true);
      this.hasEditedImg.set(true);
    }
  }

  private show(preview: Preview): void {
    // Read before the transfer below, which takes the pixels away from the bitmap and leaves it
    // with a size of 0 by 0.
    const { width, height } = preview.picture;
    const canvas = Object.assign(this.surface().nativeElement, { width, height });
    // Drawing it here would keep the screen from moving.
    canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(preview.picture);
    // The preview and the turns must be set before fit(), whose default shape is worked out from
    // both.
    this.preview.set(preview);
    this.turns.set(0);
    this.corners.set(null);
    this.fit();
  }

  /**
   * Without an argument this undoes any stretching: a picture of 3000 by 4000 pixels gets its own
   * 0.75 back.
   */
  private fit(shape = this.size().width / this.size().height): void {
    this.shown.set(largestWithin(this.room(), shape));
  }

  /**
   * One thing after the other, for which the driver may have to be sure, and none without hearing of its failure. All
   * of it ends with the page.
   */
  private async work(
    task: () => Promise<void>,
    { message, question }: { message?: string; question?: ConfirmationOptions } = {},
  ): Promise<void> {
    // A call that comes while another is under way is dropped, not queued. The flag is set before
    // the first await, so two quick taps can't both get through, and it stays set while the
    // question is open.
    if (this.isBusy) {
      return;
    }
    this.isBusy = true;
    try {
      if (!question || (await this.alerts.confirm(question))) {
        // When the page closes first, the loading display ends although the task may still be
        // running. If that task fails later, the race has been decided and no message follows.
        await this.alerts.whileLoading(message, () => Promise.race([task(), this.closed]));
      }
    } catch (error) {
      this.logger.error('work', error);
      await this.tell('error.generic');
    } finally {
      // Runs after a refused question and after a failure as well; otherwise the page would ignore
      // all further actions.
      this.isBusy = false;
    }
  }

  private async tell(message: string): Promise<void> {
    // A failure can arrive after the driver has left, and an alert would then appear over another
    // page.
    if (!this.destroyRef.destroyed) {
      await this.alerts.show({ message, closesOnJobOffer: true });
    }
  }
}
