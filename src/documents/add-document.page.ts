import { Component, computed, DestroyRef, inject, signal, WritableSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ReactiveFormsModule } from '@angular/forms';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom, Subject, takeUntil } from 'rxjs';

import type { AlertText } from '../app/alerts/alert-texts.service';
import { FormDrafts } from '../app/forms/form-drafts';
import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { CustomiseDocumentService } from '../pagecrop/customise-document.service';
import { SelectVehicleService } from '../signon/select-vehicle.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { InputFieldComponent } from '../ui/input-field.component';
import { LoadStateComponent } from '../ui/load-state.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexSelectFieldComponent } from '../ui/tolvex-select-field.component';
import { DocumentCaptureService } from './document-capture.service';
import { DocumentFilesComponent } from './document-files.component';
import { DocumentForm } from './document-form';
import { DocumentService } from './document.service';
import type { DocumentsAndTemplates } from './model/document-list';
import { DocumentTemplate, templateLabel, templateOf } from './model/document-template';
import { DocumentFile, DocumentFileType, DriverDocument } from './model/driver-document';
import { DocumentDraft, SaveDocumentService } from './save-document.service';

const maxFileLimit = 9;
/** Before it is cropped. */
const maxFileSizeInBytes = 10 * 1024 * 1024;

/** Outlasts the page when a job comes: a picture, or the answer to a saving, may still be on its way there. */
interface Entries {
  readonly files: WritableSignal<readonly DocumentFile[]>;
  readonly vehicleID: WritableSignal<number>;
  /** A document whose pages did not all arrive. */
  readonly unfinished: WritableSignal<{ readonly docID: number; readonly draft: DocumentDraft } | null>;
  /** While it is under way, nothing is sent again. */
  readonly upload: WritableSignal<Promise<void> | null>;
  readonly isSaved: WritableSignal<boolean>;
}

interface InterruptedEntries extends Entries {
  readonly type: Pick<DriverDocument, 'docType' | 'name'>;
  readonly fields: object;
}

/** Here the driver hands in a document, or a new version of one. */
@Component({
  selector: 'app-add-document',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    DocumentFilesComponent,
    InputFieldComponent,
    IonButton,
    IonContent,
    IonFooter,
    LoadStateComponent,
    ReactiveFormsModule,
    SvgIconComponent,
    TolvexSelectFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './add-document.page.html',
  styleUrl: './add-document.page.css',
})
export class AddDocumentPage extends InterruptibleFormPageBase {
  protected override readonly logger = inject(LoggingService).getLogger('AddDocumentPage');
  private readonly documentService = inject(DocumentService);
  private readonly saving = inject(SaveDocumentService);
  private readonly capture = inject(DocumentCaptureService);
  private readonly customising = inject(CustomiseDocumentService);
  private readonly vehicles = inject(SelectVehicleService);
  private readonly appState = inject(AppStateService);
  private readonly drafts = inject(FormDrafts);
  /** Ends what would open something over the page that comes. */
  private readonly left = new Subject<void>();

  protected readonly documentList = AppRoute.Documents;
  /** The one to be replaced; null for a new one. */
  protected readonly document =
    (inject(Router).currentNavigation()?.extras.info as DriverDocument | undefined) ?? null;
  private readonly draftName = `document/${this.document?.name ?? ''}/${this.document?.vehicleID ?? 0}/${this.document?.docID ?? 0}`;
  private readonly interrupted = this.drafts.read<InterruptedEntries>(this.draftName);
  private readonly entries: Entries = this.interrupted ?? {
    files: signal([]),
    vehicleID: signal(0),
    unfinished: signal(null),
    upload: signal(null),
    isSaved: signal(false),
  };

  readonly form = new DocumentForm();

  protected readonly listing = signal<DocumentsAndTemplates | null>(null);
  protected readonly hasFailed = signal(false);
  protected readonly options = computed(
    () =>
      this.listing()?.templates.map((template, index) => ({
        value: String(index),
        displayValue: templateLabel(template),
      })) ?? [],
  );
  protected readonly docToUploadType = signal<DocumentTemplate | undefined>(undefined);
  protected readonly docToUploadFiles = this.entries.files;
  private readonly vehicleID = this.entries.vehicleID;

  protected readonly canSave = computed(
    () =>
      this.isFormValid() &&
      this.docToUploadType() !== undefined &&
      this.docToUploadFiles().length > 0 &&
      (!this.docToUploadType()?.isVehicleDoc || this.vehicleID() !== 0),
  );
  protected readonly areDatesReversed = computed(() => {
    this.formEvents();
    return this.form.hasError('dateTime');
  });
  protected readonly shouldShowMoreDocInfo = signal(false);

  /** Numbers the photographs. */
  private imageIndex = this.docToUploadFiles().length + 1;

  constructor() {
    super();
    this.form.patchValue(this.interrupted?.fields ?? {});
    this.form.controls.docType.valueChanges
      .pipe(takeUntilDestroyed())
      .subscribe((place) => void this.onChange(this.listing()?.templates[Number(place || NaN)]));
    inject(DestroyRef).onDestroy(() => {
      this.keepForAfterTheJob();
      this.customising.release();
    });
  }

  override ionViewWillEnter(): void {
    super.ionViewWillEnter();
    if (!this.listing()) {
      this.load();
    }
    const upload = this.entries.upload();
    if (upload) {
      const message = 'components.documentCapture.addDocument.loadingMessage';
      void this.leaveAfter(this.alerts.whileLoading(message, () => upload));
    }
  }

  override ionViewWillLeave(): void {
    super.ionViewWillLeave();
    this.left.next();
  }

  protected load(): void {
    this.hasFailed.set(false);
    this.documentService.documentsAndTemplates.pipe(takeUntil(this.left)).subscribe({
      next: (listing) => {
        this.listing.set(listing);
        const { docType } = this.form.controls;
        const type = this.document ?? this.interrupted?.type;
        const template = type && templateOf(type, listing.templates);
        if (template) {
          docType.setValue(String(listing.templates.indexOf(template)), { emitEvent: false });
          void this.onChange(template, this.vehicleID() !== 0);
        }
        if (this.document) {
          docType.disable({ emitEvent: false });
        }
      },
      error: (error: unknown) => {
        this.logger.warn('load', error);
        this.hasFailed.set(true);
      },
    });
  }

  /** Whether the driver is done with a field. */
  protected isSet(name: keyof typeof this.form.controls): boolean {
    this.formEvents();
    const control = this.form.controls[name];
    return control.valid && control.dirty;
  }

  /** The phone's own picker asks for a time where the type has one. */
  protected dateType(withTime: boolean): string {
    return withTime ? 'datetime-local' : 'date';
  }

  protected async onSelectVehicle(): Promise<void> {
    try {
      const choice = this.vehicles.select().pipe(takeUntil(this.left));
      const vehicle = await firstValueFrom(choice, { defaultValue: undefined });
      if (vehicle) {
        this.vehicleID.set(vehicle.vehicleID);
        this.form.controls.vehicleReg.setValue(vehicle.registration);
        this.form.controls.vehicleReg.markAsDirty();
      } else if (vehicle === null) {
        await this.tell('error.websocket.NoVehicle');
      }
    } catch (error) {
      this.logger.warn('onSelectVehicle', error);
      await this.tell('error.driverVehicleCheck');
    }
  }

  protected async onSelectFile(): Promise<void> {
    try {
      const file = await this.capture.selectDocument(this.imageIndex, this.docToUploadFiles());
      if (this.docToUploadFiles().length >= maxFileLimit) {
        await this.tell({
          key: 'components.documentCapture.addDocument.tooManyFiles',
          params: { maxFileLimit },
        });
      } else if ((file.fileSize ?? 0) > maxFileSizeInBytes) {
        await this.tell('components.documentCapture.addDocument.fileTooLarge');
      } else {
        const ready = await this.straighten(file);
        if (ready) {
          this.docToUploadFiles.update((files) => [...files, ready]);
          this.imageIndex++;
        }
      }
    } catch (error) {
      if (this.isShown) {
        await this.documentService.handleError(error);
      }
    }
  }

  protected onDeleteFile(file: DocumentFile): void {
    this.docToUploadFiles.update((files) => files.filter((other) => other !== file));
  }

  protected async onShowValDesc(): Promise<void> {
    await this.alerts.show({
      header: 'components.documentCapture.docValTitle',
      message: 'components.documentCapture.docValDesc',
      closesOnJobOffer: true,
    });
  }

  protected async onContinue(): Promise<void> {
    const draft = this.draft;
    if (this.entries.upload() || !this.canSave() || !draft) {
      return;
    }
    const upload = this.save(draft).finally(() => this.entries.upload.set(null));
    this.entries.upload.set(upload);
    await this.leaveAfter(upload);
  }

  private async save(draft: DocumentDraft): Promise<void> {
    const unfinished = this.entries.unfinished();
    // The driver has answered whatever there was to ask about it.
    const saved =
      unfinished && isSameDocument(unfinished.draft, draft)
        ? await this.saving.upload(draft, unfinished.docID)
        : await this.saving.save(draft, this.listing()?.documents ?? [], this.document);
    if (saved && !saved.isComplete) {
      this.entries.unfinished.set({ docID: saved.currentDoc.docID, draft });
    } else if (saved) {
      this.entries.isSaved.set(true);
      this.drafts.forget(this.draftName);
    }
  }

  private async leaveAfter(upload: Promise<void>): Promise<void> {
    await upload;
    if (this.entries.isSaved()) {
      await this.goBack(AppRoute.Documents);
    }
  }

  private get draft(): DocumentDraft | null {
    const template = this.docToUploadType();
    const { docValue, vehicleReg } = this.form.value;
    return template
      ? {
          template,
          value: docValue ?? '',
          vehicleID: template.isVehicleDoc ? this.vehicleID() : null,
          vehicleReg: vehicleReg ?? null,
          startMoment: this.form.startMoment,
          expiryMoment: this.form.expiryMoment,
          files: this.docToUploadFiles(),
        }
      : null;
  }

  /** Null when the driver turns back from it. When a job comes meanwhile, the picture is used as it was taken. */
  private async straighten(file: DocumentFile): Promise<DocumentFile | null> {
    const isPicture = file.fileType === DocumentFileType.IMAGE;
    const straightened = isPicture && this.isShown ? await this.customising.customise(file) : file;
    return straightened ?? (this.isShown ? null : file);
  }

  private keepForAfterTheJob(): void {
    const template = this.docToUploadType();
    if (this.entries.isSaved() || !this.appState.isEngaged) {
      this.drafts.forget(this.draftName);
    } else if (template) {
      this.drafts.keep(this.draftName, {
        ...this.entries,
        type: { docType: template.docTypeID, name: template.docTypeName },
        // The place of the type may be another one by then.
        fields: { ...this.form.getRawValue(), docType: '' },
      } satisfies InterruptedEntries);
    }
  }

  private async onChange(template: DocumentTemplate | undefined, hasVehicle = false): Promise<void> {
    this.docToUploadType.set(template);
    if (!template) {
      return;
    }
    this.form.askFor(template);
    if (template.isVehicleDoc && !hasVehicle) {
      await this.onSelectVehicle();
    }
  }

  private async tell(message: AlertText): Promise<void> {
    if (this.isShown) {
      await this.alerts.show({ message, closesOnJobOffer: true });
    }
  }
}

function isSameDocument(one: DocumentDraft, other: DocumentDraft): boolean {
  return one.template.docTypeName === other.template.docTypeName && one.vehicleID === other.vehicleID;
}
