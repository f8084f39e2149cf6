/*
 * Lists the documents that a driver and their vehicles owe, and sends each one as it is saved.
 * Loading makes sure that the app state holds a driver, then fetches the templates and, where
 * wanted, the licence authorities; the groups on screen are recomputed from that driver and those
 * templates. A chosen slot is opened with its stored files, comes back from the modal as an
 * entered document, is uploaded and is then written into the driver in the app state. An upload
 * that ends incomplete leaves its docID in the drafts, so that the next save of that slot carries
 * on with it. The licence authority goes its own way and is sent as soon as it changes.
 */
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { FormDrafts } from '../app/forms/form-drafts';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppStateService } from '../app/state/app-state.service';
import { newSession, Session } from '../app/state/session';
import { DocumentService } from '../documents/document.service';
import type { DocumentFile } from '../documents/model/driver-document';
import { LoggingService } from '../logging/logging.service';
import { CustomiseDocumentService } from '../pagecrop/customise-document.service';
import { LoadStateComponent } from '../ui/load-state.component';
import { firstValue } from '../ui/streams';
import { SelectOption, TolvexSelectFieldComponent } from '../ui/tolvex-select-field.component';
import { EnteredDocument, TolvexDocumentConfigModalComponent } from './document-config-modal.component';
import { DriverDocumentCardComponent } from './driver-document-card.component';
import { DocumentSlot, documentSlots, withHandedIn } from './model/document-slots';
import { OnboardingDocument, OnboardingDocumentStatus } from './model/onboarding-document';
import type { OnboardingDocumentTemplate } from './model/onboarding-template';
import { OnboardingFrameComponent } from './onboarding-frame.component';
import { OnboardingService, TemplatesReply } from './onboarding.service';

type Templates = readonly OnboardingDocumentTemplate[];

/** Every document that the fleet requires of a new driver and their vehicles. Each is sent as it is saved. */
@Component({
  selector: 'app-upload-your-documents',
  imports: [
    DriverDocumentCardComponent,
    LoadStateComponent,
    OnboardingFrameComponent,
    ReactiveFormsModule,
    TolvexDocumentConfigModalComponent,
    TolvexSelectFieldComponent,
    TranslatePipe,
  ],
  templateUrl: './upload-your-documents.page.html',
  styleUrls: ['../app/forms/form-page.css', './upload-your-documents.page.css'],
})
export class UploadYourDocumentsPage extends FormPageBase {
  protected override readonly logger = inject(LoggingService).getLogger('UploadYourDocumentsPage');
  private readonly appState = inject(AppStateService);
  private readonly onboarding = inject(OnboardingService);
  private readonly documents = inject(DocumentService);
  private readonly drafts = inject(FormDrafts);

  private readonly licenceAuthority = new FormControl('', { nonNullable: true });
  override readonly form = new FormGroup({ licenceAuthority: this.licenceAuthority });
  /**
   * The value last sent, or last taken over from the driver. It filters out repeats and shows
   * whether a failed request was still the latest choice.
   */
  private lastSentAuthority = '';

  /**
   * With requireSync the source has to emit on subscription, otherwise toSignal throws.
   */
  private readonly onboardingDriver = toSignal(this.appState.onboardingDriver, { requireSync: true });
  private readonly driverTemplates = signal<Templates>([]);
  private readonly vehicleTemplates = signal<Templates>([]);
  protected readonly licenceAuthorityOptions = signal<readonly SelectOption[]>([]);
  protected readonly hasFailed = signal(false);
  protected readonly isInitializationComplete = signal(false);

  /**
   * Only an explicit null switches the question off. Without a driver, or with no tasks, the chain
   * gives undefined, so the answer is true.
   */
  protected readonly asksForAuthority = computed(
    () => this.onboardingDriver()?.onboarding?.tasks?.licenceAuthority !== null,
  );
  /** The driver's own documents, then those of each vehicle. */
  protected readonly groups = computed(() => {
    const driver = this.onboardingDriver();
    const vehicles = driver?.documentOwnerVehiclesEx ?? [];
    // An empty registration marks the driver's own group. All vehicles share one list of templates
    // but get their own slots, so a driver with two vehicles has up to three groups; a group
    // without slots is dropped.
    return [
      { registration: '', slots: documentSlots(this.driverTemplates(), driver ?? {}) },
      ...vehicles.map((vehicle) => ({
        registration: vehicle.registrationNumber ?? '',
        slots: documentSlots(this.vehicleTemplates(), vehicle, vehicle.VehicleId),
      })),
    ].filter(({ slots }) => slots.length > 0);
  });

  /**
   * Null while no document is being entered; a save that arrives then is ignored.
   */
  protected readonly openSlot = signal<DocumentSlot | null>(null);
  protected readonly storedFiles = signal<readonly (DocumentFile | undefined)[]>([]);
  private isSaving = false;

  constructor() {
    super();
    // Without an argument takeUntilDestroyed needs an injection context, hence the subscription in
    // the constructor. Values set by showAuthority do not come through here, as it suppresses the
    // event.
    this.licenceAuthority.valueChanges
      .pipe(takeUntilDestroyed())
      .subscribe((authority) => void this.sendAuthority(authority));
    const customising = inject(CustomiseDocumentService);
    inject(DestroyRef).onDestroy(() => customising.release());
    void this.load();
  }

  /**
   * Read anew for each request, so that a session changed meanwhile is used at once.
   */
  private get session(): Session {
    return this.appState.session.value ?? newSession;
  }

  /**
   * Can run again after a failure: it fetches the driver only if there is none yet, and keeps an
   * authority that has been chosen.
   */
  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    try {
      await this.alerts.whileLoading('signup.onboarding.loadingMessages.loadingTask', async () => {
        // The reply itself is not used. The driver has to turn up in the app state, which is why
        // the same check follows once more and ends the loading if it still fails.
        if (!this.onboardingDriver()) {
          await firstValue(this.onboarding.getDriver(this.session));
        }
        if (!this.onboardingDriver()) {
          throw new Error('There is no driver');
        }
        // A control that the driver has touched is dirty, and a repeated load must not put the old
        // value over that choice.
        if (this.licenceAuthority.pristine) {
          this.showAuthority();
        }
        // Templates that fail do not throw: the page then counts as both failed and initialised,
        // and the authorities are still loaded. A missing driver, by contrast, leads to the catch
        // and stops there.
        this.hasFailed.set(!(await this.loadTemplates()));
      });
      this.isInitializationComplete.set(true);
    } catch (error) {
      this.logger.warn('load', error);
      this.hasFailed.set(true);
      return;
    }
    // Done after the loading message has ended, so the driver need not wait for this list.
    if (this.asksForAuthority()) {
      await this.loadAuthorities();
    }
  }

  /** What the fleet has approved meanwhile, it no longer waits for. */
  protected isUnsent({ key, document }: DocumentSlot): boolean {
    // A slot without a document has no status, so there the draft alone decides.
    return document?.status !== OnboardingDocumentStatus.APPROVED && this.drafts.read(key) !== undefined;
  }

  protected async open(slot: DocumentSlot): Promise<void> {
    const { document, vehicleId } = slot;
    // A slot without a document skips the request and gets an empty list.
    const files =
      document &&
      (await this.alerts.whileLoading('components.documentCapture.documentItem.loadingMessage', () =>
        firstValue(this.documents.readDocumentFiles({ docID: document.documentID, vehicleID: vehicleId })),
      ));
    // The files are set before the slot, so that whoever reacts to the open slot finds its files
    // and not those of the slot before.
    this.storedFiles.set(files ?? []);
    this.openSlot.set(slot);
  }

  protected onModalClosed(): void {
    this.openSlot.set(null);
  }

  protected async onDocumentSaved(entered: EnteredDocument): Promise<void> {
    const slot = this.openSlot();
    if (!slot || this.isSaving) {
      return;
    }
    // Set before the first await, so a second save event cannot slip in while the first is under
    // way.
    this.isSaving = true;
    try {
      await this.save(slot, entered);
    } catch (error) {
      await this.documents.handleError(error);
    } finally {
      this.isSaving = false;
    }
  }

  private async save(slot: DocumentSlot, entered: EnteredDocument): Promise<void> {
    const { template, vehicleId, document, key } = slot;
    // Its details are stored already, and the driver has answered whatever there was to ask about it.
    const unfinished = this.drafts.read<number>(`${key}/docID`);
    // Only a first attempt at replacing an existing document asks. An attempt that carries on has
    // a docID in the drafts and goes straight to the upload.
    if (unfinished === undefined && document && !(await this.mayReplace(document))) {
      return;
    }
    // The unfinished upload takes precedence over the document being replaced: with 31 in the
    // drafts and 12 on the document, 31 is sent; without a draft 12, and with neither 0.
    const docID = unfinished ?? document?.documentID ?? 0;
    const saved = await this.alerts.whileLoading('signup.onboarding.loadingMessages.formSubmission', () =>
      firstValue(
        this.documents.uploadDocumentFiles(
          { docTypeName: template.name, isVehicleDoc: template.type.includes('DOC_VEHICLE') },
          { ...entered, docID, vehicleID: vehicleId },
        ),
      ),
    );
    // The slot stays open when the upload is incomplete. If there was a reply, its docID is kept
    // for the next attempt; without one there is nothing to carry on with.
    if (!saved?.isComplete) {
      if (saved) {
        this.drafts.keep(`${key}/docID`, saved.currentDoc.docID);
      }
      return;
    }
    this.showHandedIn(slot, entered, saved.currentDoc.docID);
    this.openSlot.set(null);
    // Forgotten only after a complete upload. Until then isUnsent needs the first draft, and the
    // docID keeps a new attempt on the same document.
    this.drafts.forget(key);
    this.drafts.forget(`${key}/docID`);
    // The driver goes on with the next one meanwhile.
    void this.refresh();
  }

  private async mayReplace({ status, name }: OnboardingDocument): Promise<boolean> {
    // An approved document is refused without a question; with any other status the driver
    // decides.
    if (status === OnboardingDocumentStatus.APPROVED) {
      await this.alerts.show({ message: 'error.documentCapture.documentIsApproved' });
      return false;
    }
    return this.alerts.confirm({
      message: { key: 'components.documentCapture.addDocument.warningMessage', params: { docName: name } },
    });
  }

  /** The driver sees it at once, whether or not the fleet can be asked again. */
  private showHandedIn(
    { template, vehicleId }: DocumentSlot,
    { value, startMoment, expiryMoment }: EnteredDocument,
    documentID: number,
  ): void {
    const document: OnboardingDocument = {
      documentID,
      type: template.type,
      name: template.name,
      value,
      status: OnboardingDocumentStatus.PENDING,
      startDate: startMoment?.toISOString(),
      expiryDate: expiryMoment?.toISOString(),
    };
    // A null vehicleId means that the document is the driver's own. Otherwise only the vehicle
    // with that id is changed and the others are passed on as they are.
    this.onboarding.changeDriver((driver) =>
      vehicleId === null
        ? withHandedIn(driver, document)
        : {
            ...driver,
            documentOwnerVehiclesEx: driver.documentOwnerVehiclesEx?.map((vehicle) =>
              vehicle.VehicleId === vehicleId ? withHandedIn(vehicle, document) : vehicle,
            ),
          },
    );
  }

  /**
   * A failure is merely logged, because the new document is already in the driver's data as
   * pending.
   */
  private async refresh(): Promise<void> {
    try {
      await firstValue(this.onboarding.getDriver(this.session));
    } catch (error) {
      this.logger.warn('refresh', error);
    }
  }

  /** The one that the fleet has. */
  private showAuthority(): void {
    // Remembering the value and suppressing the event both keep the fleet's own value from being
    // sent back to it.
    this.lastSentAuthority = this.onboardingDriver()?.licenceAuthority ?? '';
    this.licenceAuthority.setValue(this.lastSentAuthority, { emitEvent: false });
  }

  /** Whether all could be had. */
  private async loadTemplates(): Promise<boolean> {
    const templatesOf = async (
      ask: (session: Session) => ReturnType<OnboardingService['listDriverDocTemplates']>,
    ) => {
      const reply: TemplatesReply = await firstValue(ask(this.session));
      // Any code other than 0 counts as a refusal, a missing one too.
      return { templates: reply.templates ?? [], isRefused: reply.errorCode !== 0 };
    };
    try {
      // Both requests run at once. If either throws, neither signal is touched; if one is merely
      // refused, both are set, so the templates that did arrive can be shown despite the failure.
      const [ofDriver, ofVehicle] = await Promise.all([
        templatesOf((session) => this.onboarding.listDriverDocTemplates(session)),
        templatesOf((session) => this.onboarding.listVehicleDocTemplates(session)),
      ]);
      this.driverTemplates.set(ofDriver.templates);
      this.vehicleTemplates.set(ofVehicle.templates);
      if (!ofDriver.isRefused && !ofVehicle.isRefused) {
        return true;
      }
    } catch (error) {
      this.logger.warn('loadTemplates', error);
    }
    // Reached after a refusal as well as after an exception, so the driver gets one message for
    // both lists.
    await this.alerts.show({ message: 'error.onboarding.documentTemplatesFailed' });
    return false;
  }

  private async loadAuthorities(): Promise<void> {
    try {
      const { licenceAuthorities = [] } = await firstValue(
        this.onboarding.listLicenceAuthority(this.session),
      );
      this.licenceAuthorityOptions.set(
        licenceAuthorities.map(({ shortName, fullName }) => ({ value: shortName, displayValue: fullName })),
      );
    } catch (error) {
      this.logger.warn('loadAuthorities', error);
    }
  }

  private async sendAuthority(licenceAuthority: string): Promise<void> {
    if (!licenceAuthority || licenceAuthority === this.lastSentAuthority) {
      return;
    }
    // Noted before the request, so that the same choice is not sent twice while the answer is
    // pending.
    this.lastSentAuthority = licenceAuthority;
    try {
      const { errorCode } = await firstValue(
        this.onboarding.updateDriver(this.session, { licenceAuthority }),
      );
      if (errorCode !== 0) {
        // Thrown so that a refusal takes the same way back as a lost connection.
        throw new Error(`Refused with ${errorCode}`);
      }
    } catch (error) {
      this.logger.warn('sendAuthority', error);
      // The driver may have chosen yet another one.
      if (licenceAuthority === this.lastSentAuthority) {
        // If A fails after the driver has moved on to B, the last sent value is B and the field is
        // left alone. If A is still the latest, the field returns to the fleet's value, and A can
        // be chosen and sent again.
        this.showAuthority();
      }
      await this.alerts.show({ message: 'error.onboarding.licenceAuthorityUpdateFailed' });
    }
  }
}
