import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ApprovalStatus } from '../backoffice/model/driver-portal';
import { firstValue } from '../ui/streams';
import { DocumentService, DocumentToSave, SavedDocument } from './document.service';
import { DocumentTemplate, templateLabel } from './model/document-template';
import type { DriverDocument } from './model/driver-document';

/** What the driver has entered for a document. */
export interface DocumentDraft extends Omit<DocumentToSave, 'docID'> {
  readonly template: DocumentTemplate;
  readonly vehicleReg: string | null;
}

/** Decides with the driver whether a document is a new one or takes the place of one that is stored. */
@Injectable({ providedIn: 'root' })
export class SaveDocumentService {
  private readonly documents = inject(DocumentService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly activeJob = inject(DeviceStoreService).activeJob;

  /**
   * Gives nothing when nothing was stored, of which the driver then knows. `replaced` is the document that the driver
   * wants to replace, if it is about one; `stored` are all that the driver has.
   */
  async save(
    draft: DocumentDraft,
    stored: readonly DriverDocument[],
    replaced: DriverDocument | null,
  ): Promise<SavedDocument | undefined> {
    try {
      const docID = await this.placeFor(draft, stored, replaced);
      return docID === null ? undefined : await this.upload(draft, docID);
    } catch (failure) {
      await this.documents.handleError(failure);
      return undefined;
    }
  }

  /** Without a question. */
  upload(draft: DocumentDraft, docID: number): Promise<SavedDocument | undefined> {
    return this.loading(() =>
      firstValue(this.documents.uploadDocumentFiles(draft.template, { ...draft, docID })),
    );
  }

  /** The number to store it under, 0 for a new one, or null when it must not be stored. */
  private async placeFor(
    draft: DocumentDraft,
    stored: readonly DriverDocument[],
    replaced: DriverDocument | null,
  ): Promise<number | null> {
    const { isSupportingMultiDriverDocs, isSupportingMultiVehicleDocs } = this.documents;
    const hasSeveral = await this.loading(() =>
      firstValue(draft.template.isVehicleDoc ? isSupportingMultiVehicleDocs : isSupportingMultiDriverDocs),
    );
    if (hasSeveral && !replaced) {
      return 0;
    }
    const former = findFormer(draft, stored, replaced);
    if (!former) {
      return 0;
    }
    const mayReplace = hasSeveral
      ? await this.checkApproval(draft, replaced)
      : await this.alerts.confirm({
          message: {
            key: 'components.documentCapture.addDocument.warningMessage',
            params: { docName: templateLabel(draft.template) },
          },
        });
    return mayReplace ? former.docID : null;
  }

  /** The fleet may have approved it since the driver opened it. */
  private async checkApproval(draft: DocumentDraft, replaced: DriverDocument | null): Promise<boolean> {
    const { documents } = await this.loading(() => firstValue(this.documents.documentsAndTemplates));
    const { docStatus } = findFormer(draft, documents, replaced)?.fleetValidation ?? {};
    if (docStatus !== ApprovalStatus.APPROVED) {
      return true;
    }
    await this.alerts.show({
      message: 'error.documentCapture.documentIsApproved',
      closesOnJobOffer: true,
    });
    return false;
  }

  /** A job may have come between two steps: the next one then goes on without covering it. */
  private loading<T>(work: () => Promise<T>): Promise<T> {
    return this.activeJob.value
      ? work()
      : this.alerts.whileLoading('components.documentCapture.addDocument.loadingMessage', work);
  }
}

/** The stored one of the same type, for the same vehicle if it is one's. */
function findFormer(
  { template, vehicleReg }: DocumentDraft,
  stored: readonly DriverDocument[],
  replaced: DriverDocument | null,
): DriverDocument | undefined {
  return stored.find(
    (document) =>
      (!replaced || document.docID === replaced.docID) &&
      document.name === template.docTypeName &&
      document.vehicleReg?.toUpperCase() === vehicleReg?.toUpperCase(),
  );
}
