/*
 * Lets the driver view, fill in and save one document with its dates and pages. On start the form
 * takes the stored values, then the validators that the template asks for, and last a kept draft,
 * which also opens it for editing. From then on an effect writes the entries and new pages back to
 * the drafts as they change. Saving checks the form and hands the result to the parent through an
 * output; nothing is sent from here.
 */
import { Component, computed, effect, inject, input, OnInit, output, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { TranslatePipe } from '@ngx-translate/core';

import { FormDrafts } from '../app/forms/form-drafts';
import { FormPageBase } from '../app/forms/form-page-base';
import { DocumentCaptureService } from '../documents/document-capture.service';
import { DocumentFilesComponent } from '../documents/document-files.component';
import { DocumentFile, DocumentFileType } from '../documents/model/driver-document';
import { LoggingService } from '../logging/logging.service';
import { CustomiseDocumentService } from '../pagecrop/customise-document.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { InputFieldComponent } from '../ui/input-field.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import type { DocumentSlot } from './model/document-slots';
import { OnboardingDocumentStatus } from './model/onboarding-document';
import { dayOf, momentOf, timeOf } from './model/onboarding-date';

/** A document as the driver has entered it. */
export interface EnteredDocument {
  readonly value: string;
  readonly startMoment: Date | null;
  readonly expiryMoment: Date | null;
  readonly files: readonly DocumentFile[];
}

/**
 * The entries are loosely typed because they are patched into the form, which ignores keys that it
 * doesn't know and leaves missing ones as they are.
 */
interface Draft {
  readonly entries: object;
  readonly files: readonly DocumentFile[];
}

const text = () => new FormControl('', { nonNullable: true });

/**
 * The form of one document, laid over the page of documents, which sends what comes out of it. A stored document can
 * first only be looked at.
 */
@Component({
  selector: 'app-tolvex-document-config-modal',
  imports: [
    ButtonFooterComponent,
    DocumentFilesComponent,
    InputFieldComponent,
    IonButton,
    IonContent,
    IonFooter,
    ReactiveFormsModule,
    SvgIconComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './document-config-modal.component.html',
  styleUrl: './document-config-modal.component.css',
  host: { role: 'dialog', 'aria-modal': 'true', '[attr.aria-label]': 'slot().template.name' },
})
export class TolvexDocumentConfigModalComponent extends FormPageBase implements OnInit {
  readonly slot = input.required<DocumentSlot>();
  /** The pages of the stored document, with gaps for those that cannot be had. */
  readonly storedFiles = input<readonly (DocumentFile | undefined)[]>([]);
  readonly modalClosed = output();
  readonly documentSaved = output<EnteredDocument>();

  protected override readonly logger = inject(LoggingService).getLogger('DocumentConfigModal');
  private readonly capture = inject(DocumentCaptureService);
  private readonly customising = inject(CustomiseDocumentService);
  private readonly drafts = inject(FormDrafts);

  readonly documentForm = new FormGroup({
    documentValue: text(),
    start: text(),
    startTime: text(),
    expiry: text(),
    expiryTime: text(),
  });
  /**
   * The same group under the name that the base class works with. Fields are set in order, so this
   * has to stay below documentForm.
   */
  override readonly form = this.documentForm;

  /** What the fleet has, as the form shows it. */
  private readonly storedEntries = computed(() => {
    // Works for a slot without a document too: the dates are then undefined. The keys must keep
    // the order of the controls in documentForm, because keepDraft compares the two as JSON text,
    // and another order would make an untouched form look like a draft.
    const { value = '', startDate, expiryDate } = this.slot().document ?? {};
    return {
      documentValue: value,
      start: dayOf(startDate),
      startTime: timeOf(startDate),
      expiry: dayOf(expiryDate),
      expiryTime: timeOf(expiryDate),
    };
  });
  /**
   * Pages that the driver has added, now or in a kept draft. Those that the fleet has stay apart
   * in storedFiles.
   */
  protected readonly files = signal<readonly DocumentFile[]>([]);
  protected readonly isEditMode = signal(false);
  /**
   * Adding a page doesn't make the form dirty, so this is what lets a new page alone be saved.
   */
  private readonly hasFilesChanged = signal(false);

  protected readonly isFormReadonly = computed(() => !!this.slot().document && !this.isEditMode());
  private readonly isDocApproved = computed(
    () => this.slot().document?.status === OnboardingDocumentStatus.APPROVED,
  );
  /**
   * Offered for a stored document that is not being edited, unless it is approved: an approved one
   * cannot be opened for editing this way.
   */
  protected readonly shouldShowReplaceBtn = computed(() => this.isFormReadonly() && !this.isDocApproved());
  protected readonly rejectReason = computed(() => {
    const { status, rejectReason } = this.slot().document ?? {};
    return !this.isEditMode() && status === OnboardingDocumentStatus.REJECTED ? rejectReason : undefined;
  });

  constructor() {
    super();
    effect(() => {
      // Read just to be tracked. The form's values are not signals, so without this the effect
      // would miss what is typed; the files and the slot are tracked through keepDraft.
      this.formEvents();
      this.keepDraft();
    });
  }

  /**
   * The slot is an input and not yet there in the constructor. The stored values go in first, as
   * the draft is laid over them and would otherwise be overwritten.
   */
  ngOnInit(): void {
    this.form.setValue(this.storedEntries());
    const { template, key } = this.slot();
    const { documentValue, start, startTime, expiry, expiryTime } = this.form.controls;
    // Pairs a control with whether it must be filled. If a template tracks expiry but asks for no
    // time, the expiry date becomes required through trackExpiryDefault and the expiry time stays
    // optional.
    const asked = [
      [documentValue, template.docValueMandatory],
      [start, template.startDateMandatory],
      [startTime, template.timeInStartDate],
      [expiry, template.expiryDateMandatory || template.trackExpiryDefault],
      [expiryTime, template.timeInExpiryDate],
    ] as const;
    for (const [control] of asked.filter(([, isAsked]) => isAsked)) {
      control.addValidators(Validators.required);
      // Adding a validator doesn't check the present value. Without this an empty required field
      // would go on counting as valid.
      control.updateValueAndValidity();
    }
    const draft = this.drafts.read<Draft>(key);
    if (draft && !this.isDocApproved()) {
      this.form.patchValue(draft.entries);
      // Patching from code leaves the form pristine, and canSave would then refuse a restored
      // draft until the driver changed something more.
      this.form.markAsDirty();
      this.files.set(draft.files);
      this.isEditMode.set(true);
    }
  }

  protected canSave(): boolean {
    return this.isFormValid() && (this.form.dirty || this.hasFilesChanged());
  }

  protected async uploadTapped(): Promise<void> {
    try {
      const file = await this.capture.selectDocument(this.files().length + 1, []);
      // Reached just when a page was delivered, so a failed capture leaves the list as it was.
      this.files.update((files) => [...files, file]);
      this.hasFilesChanged.set(true);
    } catch (error) {
      await this.alerts.show({ message: await this.getErrorReason(error) });
    }
  }

  /** Has the driver straighten a photographed page. */
  protected async straighten(file: DocumentFile): Promise<void> {
    // Other file types skip the editor. If it gives nothing back, the page stays unchanged; if the
    // page was deleted meanwhile, the mapping finds no match and doesn't bring it back.
    const ready = file.fileType === DocumentFileType.IMAGE && (await this.customising.customise(file));
    if (ready) {
      this.files.update((files) => files.map((other) => (other === file ? ready : other)));
    }
  }

  protected deleteFile(file: DocumentFile): void {
    this.files.update((files) => files.filter((other) => other !== file));
  }

  protected replaceDocument(): void {
    this.isEditMode.set(true);
  }

  /**
   * Emits the entries when there is something valid and new to save. An untouched form for a
   * missing document gets the alert even if no field is required, since it has nothing to send.
   */
  protected async saveDocument(): Promise<void> {
    if (!this.canSave()) {
      // A stored document that is complete and unchanged lacks nothing.
      if (!this.slot().document || this.form.invalid) {
        this.form.markAllAsTouched();
        await this.alerts.show({ message: 'error.forms.missingRequired' });
      }
      return;
    }
    const { timeInStartDate, timeInExpiryDate } = this.slot().template;
    const { documentValue, start, startTime, expiry, expiryTime } = this.form.getRawValue();
    // A time is passed on just where the template asks for one, even if the form holds another.
    // The start goes with the first moment of a day and the expiry with its last millisecond.
    this.documentSaved.emit({
      value: documentValue,
      startMoment: momentOf(start, timeInStartDate ? startTime : '', '00:00:00.000'),
      expiryMoment: momentOf(expiry, timeInExpiryDate ? expiryTime : '', '23:59:59.999'),
      files: this.files(),
    });
  }

  /**
   * Keeps a draft while there are new pages or the entries differ from the stored ones, and drops
   * it otherwise: typing a letter and deleting it again leaves no draft behind.
   */
  private keepDraft(): void {
    const draft: Draft = { entries: this.form.getRawValue(), files: this.files() };
    if (draft.files.length > 0 || JSON.stringify(draft.entries) !== JSON.stringify(this.storedEntries())) {
      this.drafts.keep(this.slot().key, draft);
    } else {
      this.drafts.forget(this.slot().key);
    }
  }
}
