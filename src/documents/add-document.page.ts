import { Component, computed, DestroyRef, inject, signal, WritableSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  AbstractControl,
  FormControl,
  FormGroup,
  ReactiveFormsModule,
  ValidationErrors,
  ValidatorFn,
  Validators,
} from '@angular/forms';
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
import { DocumentService } from './document.service';
import type { DocumentsAndTemplates } from './model/document-list';
import {
  asksForExpiry,
  asksForStart,
  DocumentTemplate,
  templateLabel,
  templateOf,
} from './model/document-template';
import { DocumentFile, DocumentFileType, DriverDocument } from './model/driver-document';
import { DocumentDraft, SaveDocumentService } from './save-document.service';

const maxFileLimit = 9;
/** Before it is cropped. */
const maxFileSizeInBytes = 10 * 1024 * 1024;

/** A document whose pages did not all arrive. */
interface UnfinishedDocument {
  readonly docID: number;
  readonly draft: DocumentDraft;
}

/** What was entered when a job took the place of the page. */
interface InterruptedEntries {
  readonly type: Pick<DriverDocument, 'docType' | 'name'>;
  readonly fields: object;
  readonly vehicleID: number;
  /** A picture may still be on its way there. */
  readonly files: WritableSignal<readonly DocumentFile[]>;
  readonly unfinished?: UnfinishedDocument;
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
  private readonly draftName = `document/${this.document?.name ?? ''}/${this.document?.docID ?? 0}`;
  private readonly interrupted = this.drafts.read<InterruptedEntries>(this.draftName);

  protected readonly minimumDate = yearsFromNow(-5);
  protected readonly maximumDate = yearsFromNow(100);

  private readonly isInRange: ValidatorFn = ({ value }: AbstractControl<string>) =>
    !value || (value >= this.minimumDate && value <= this.maximumDate) ? null : { range: true };
  readonly form = new FormGroup(
    {
      /** The place of the type in the list of templates. */
      docType: new FormControl('', { nonNullable: true }),
      docValue: new FormControl('', { nonNullable: true, validators: Validators.required }),
      vehicleReg: new FormControl('', { nonNullable: true, validators: Validators.required }),
      startDate: new FormControl('', {
        nonNullable: true,
        validators: [Validators.required, this.isInRange],
      }),
      expiryDate: new FormControl('', {
        nonNullable: true,
        validators: [Validators.required, this.isInRange],
      }),
    },
    areDatesInOrder,
  );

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
  protected readonly docToUploadFiles = this.interrupted
    ? this.interrupted.files
    : signal<readonly DocumentFile[]>([]);
  private readonly vehicleID = signal(this.interrupted?.vehicleID ?? 0);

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
  private unfinished = this.interrupted?.unfinished;
  private isSaving = false;
  private isSaved = false;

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
    if (this.isSaving || !this.canSave() || !draft) {
      return;
    }
    this.isSaving = true;
    try {
      // The driver has answered whatever there was to ask about it.
      const saved =
        this.unfinished && isSameDocument(this.unfinished.draft, draft)
          ? await this.saving.upload(draft, this.unfinished.docID)
          : await this.saving.save(draft, this.listing()?.documents ?? [], this.document);
      if (saved && !saved.isComplete) {
        this.unfinished = { docID: saved.currentDoc.docID, draft };
      } else if (saved) {
        this.isSaved = true;
        this.drafts.forget(this.draftName);
        await this.goBack(AppRoute.Documents);
      }
    } finally {
      this.isSaving = false;
    }
  }

  private get draft(): DocumentDraft | null {
    const template = this.docToUploadType();
    // What the type does not ask for is disabled, and left out here.
    const { docValue, vehicleReg, startDate, expiryDate } = this.form.value;
    return template
      ? {
          template,
          value: docValue ?? '',
          vehicleID: template.isVehicleDoc ? this.vehicleID() : null,
          vehicleReg: vehicleReg ?? null,
          startMoment: toMoment(startDate, '00:00'),
          expiryMoment: toMoment(expiryDate, '23:59:59'),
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
    if (this.isSaved || !this.appState.isEngaged) {
      this.drafts.forget(this.draftName);
    } else if (template) {
      this.drafts.keep(this.draftName, {
        type: { docType: template.docTypeID, name: template.docTypeName },
        // The place of the type may be another one by then.
        fields: { ...this.form.getRawValue(), docType: '' },
        vehicleID: this.vehicleID(),
        files: this.docToUploadFiles,
        unfinished: this.unfinished,
      } satisfies InterruptedEntries);
    }
  }

  private async onChange(template: DocumentTemplate | undefined, hasVehicle = false): Promise<void> {
    this.docToUploadType.set(template);
    if (!template) {
      return;
    }
    const { vehicleReg, startDate, expiryDate } = this.form.controls;
    askFor(vehicleReg, template.isVehicleDoc);
    askForDate(startDate, asksForStart(template), template.startDateTime);
    askForDate(expiryDate, asksForExpiry(template), template.expiryDateTime);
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

function askFor(control: FormControl<string>, isAsked: boolean): void {
  if (isAsked) {
    control.enable();
  } else {
    control.disable();
  }
}

/** A day that was entered without a time, or with one, does not fit into the other kind of field. */
function askForDate(control: FormControl<string>, isAsked: boolean, withTime: boolean): void {
  if (control.value.includes('T') !== withTime) {
    control.reset();
  }
  askFor(control, isAsked);
}

/** Checked whichever of the two changes. */
function areDatesInOrder({ value }: AbstractControl): ValidationErrors | null {
  const { startDate, expiryDate } = value as { startDate?: string; expiryDate?: string };
  return startDate && expiryDate && startDate >= expiryDate ? { dateTime: true } : null;
}

function isSameDocument(one: DocumentDraft, other: DocumentDraft): boolean {
  return one.template.docTypeName === other.template.docTypeName && one.vehicleID === other.vehicleID;
}

/** In the phone's time, as the driver has entered it; a day alone gets the given time. */
function toMoment(date: string | undefined, timeOfDay: string): Date | null {
  return date ? new Date(date.includes('T') ? date : `${date}T${timeOfDay}`) : null;
}

function yearsFromNow(years: number): string {
  const date = new Date();
  date.setFullYear(date.getFullYear() + years);
  return date.toISOString().slice(0, 10);
}
