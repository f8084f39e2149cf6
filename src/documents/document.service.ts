import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concat,
  defer,
  EMPTY,
  forkJoin,
  from,
  map,
  Observable,
  of,
  OperatorFunction,
  switchMap,
  tap,
  toArray,
} from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { DriverPortalResult } from '../backoffice/driver-portal-result';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { ErrorType, HandledError } from '../backoffice/errors';
import { ApprovalStatus, DriverCapabilities, UserCapability } from '../backoffice/model/driver-portal';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { BlobStorageService } from './blob-storage.service';
import {
  DocumentsAndTemplates,
  ListedDocument,
  ListedType,
  toDriverDocument,
  toTemplate,
} from './model/document-list';
import { DocumentTemplate, typeLabel } from './model/document-template';
import { DocumentFile, DriverDocument, isAVehicleDocument } from './model/driver-document';

interface DocumentList {
  readonly currentDocs?: readonly ListedDocument[];
  readonly requiredDocs?: readonly ListedType[];
}

/** Where pages are written to or read from, one after the other. */
interface AccessKeys {
  readonly accessKeys?: readonly { readonly key: string; readonly path?: string }[];
}

/** What is stored of a document. */
export type DocumentToSave = Pick<
  DriverDocument,
  'docID' | 'value' | 'vehicleID' | 'startMoment' | 'expiryMoment'
> & { readonly files?: readonly DocumentFile[] };

/** What the driver portal is told of a document, beside its number. */
interface NewDetails {
  readonly name: string;
  /** Epoch seconds. */
  readonly start: number | null;
  readonly expiry: number | null;
  readonly isVehicle: boolean;
  readonly value: string;
  /** 0 for the driver's own. */
  readonly vehicleID: number;
}

export interface SavedDocument {
  /** As the driver portal now keeps it, as far as it tells. */
  readonly currentDoc: Pick<ListedDocument, 'docID' | 'isVehicle'> & Partial<ListedDocument>;
  /** False when its details are stored but not all of its pages: save it again under this `docID`. */
  readonly isComplete: boolean;
}

/** The compliance documents that the fleet keeps for the driver and the vehicles. It is asked anew each time. */
@Injectable({ providedIn: 'root' })
export class DocumentService {
  private readonly logger = inject(LoggingService).getLogger('DocumentService');
  private readonly portal = inject(DriverPortalService);
  private readonly storage = inject(BlobStorageService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly capabilities = inject(DriverPortalCapabilitiesService).capabilities;

  /** New documents to which no answer came, by type and vehicle: the fleet may have them all the same. */
  private readonly unanswered = new Map<string, readonly NewDetails[]>();

  /** Of the last login for which the documents are known. */
  private checked: DriverCapabilities | null = null;

  /** All documents, and the types that the fleet asks for. */
  readonly documentsAndTemplates: Observable<DocumentsAndTemplates> = defer(() =>
    this.post<DocumentList>(DriverPortalVerb.LIST_DOCUMENTS),
  ).pipe(
    map(({ currentDocs, requiredDocs }) => ({
      documents: (currentDocs ?? []).map(toDriverDocument),
      templates: (requiredDocs ?? []).map(toTemplate),
    })),
  );

  /** Whether the fleet keeps several documents of one type beside each other, for a driver or for a vehicle. */
  readonly isSupportingMultiDriverDocs = this.capabilities.pipe(map((offer) => !!offer?.driverMultiDocs));
  readonly isSupportingMultiVehicleDocs = this.capabilities.pipe(map((offer) => !!offer?.vehicleMultiDocs));

  /**
   * The names of the documents that the fleet has turned down. It tells them once for each login to a fleet that keeps
   * documents, and not to the new home page after every job.
   */
  readonly rejectedDocs: Observable<readonly string[]> = this.capabilities.pipe(
    switchMap((capabilities) =>
      capabilities !== this.checked && capabilities?.pages.includes(UserCapability.DOCUMENTS)
        ? this.documentsAndTemplates.pipe(tap(() => (this.checked = capabilities)))
        : EMPTY,
    ),
    map(({ documents, templates }) =>
      documents
        .filter(({ fleetValidation }) => fleetValidation?.docStatus === ApprovalStatus.REJECTED)
        .map((document) => typeLabel(document, templates)),
    ),
  );

  /**
   * The pages in their order, with a gap for each that cannot be had; undefined when the fleet does not tell of any.
   * Failures are shown here, and the stream never fails.
   */
  readDocumentFiles(
    document: Pick<DriverDocument, 'docID' | 'vehicleID'>,
  ): Observable<readonly (DocumentFile | undefined)[] | undefined> {
    return this.post<AccessKeys>(DriverPortalVerb.DOWNLOAD_DOCUMENT, {
      docID: document.docID,
      isVehicle: isAVehicleDocument(document),
    }).pipe(
      switchMap(({ accessKeys }) =>
        concat(
          ...(accessKeys ?? []).map(({ key, path }) =>
            this.storage.read(key, path ?? '').pipe(this.orElse(undefined)),
          ),
        ).pipe(toArray()),
      ),
      switchMap(async (pages) => {
        if (pages.includes(undefined)) {
          await this.tell('error.azureStorage.DOWNLOAD_ERROR');
        }
        return pages;
      }),
      catchError((failure: unknown) =>
        // A document without pages is nothing to complain of.
        (failure as Partial<HandledError>).code === DriverPortalResult.DOCUMENT_NOT_FOUND
          ? of(undefined)
          : this.afterTelling(failure, undefined),
      ),
    );
  }

  /**
   * Stores a new document (`docID` 0) or a new version of one, with its pages. Undefined when nothing was stored.
   * Failures are shown here, and the stream never fails.
   */
  uploadDocumentFiles(
    { docTypeName, isVehicleDoc }: Pick<DocumentTemplate, 'docTypeName' | 'isVehicleDoc'>,
    { docID, value, vehicleID, startMoment, expiryMoment, files = [] }: DocumentToSave,
  ): Observable<SavedDocument | undefined> {
    const details: NewDetails = {
      name: docTypeName,
      start: toSeconds(startMoment),
      expiry: toSeconds(expiryMoment),
      isVehicle: isVehicleDoc,
      value,
      vehicleID: (isVehicleDoc && vehicleID) || 0,
    };
    return (docID ? of(docID) : this.findUnanswered(details)).pipe(
      switchMap((place) => this.updateDocument(place, details, docID === 0)),
      switchMap(({ currentDoc }) =>
        this.uploadFiles(currentDoc, files).pipe(map((isComplete) => ({ currentDoc, isComplete }))),
      ),
      catchError((failure: unknown) => this.afterTelling(failure, undefined)),
    );
  }

  /** Resolves when the driver sees what went wrong. */
  async handleError(failure: unknown): Promise<void> {
    const { translatableMessage } = (failure ?? {}) as Partial<HandledError>;
    if (!translatableMessage && typeof failure !== 'string') {
      this.logger.error('handleError', failure);
    }
    await this.tell(
      typeof failure === 'string'
        ? { text: failure }
        : translatableMessage
          ? { text: await firstValue(translatableMessage) }
          : 'error.generic',
    );
  }

  private updateDocument(
    docID: number,
    details: NewDetails,
    isNew: boolean,
  ): Observable<Pick<SavedDocument, 'currentDoc'>> {
    return this.post<Pick<SavedDocument, 'currentDoc'>>(DriverPortalVerb.UPDATE_DOCUMENT, {
      docID,
      ...details,
    }).pipe(
      tap({
        next: () => this.unanswered.delete(kindOf(details)),
        error: (failure: Partial<HandledError>) => {
          // One that is known by its number is no new one, and must not be taken for it.
          if (isNew && failure.errorType !== ErrorType.HANDLED) {
            const sent = this.unanswered.get(kindOf(details)) ?? [];
            this.unanswered.set(kindOf(details), [...sent, details]);
          }
        },
      }),
    );
  }

  /** The number of the document that was stored without the app hearing of it, else 0 for a new one. */
  private findUnanswered(details: NewDetails): Observable<number> {
    const sent = this.unanswered.get(kindOf(details));
    if (!sent) {
      return of(0);
    }
    const isSent = (document: DriverDocument): boolean =>
      document.name === details.name &&
      (document.vehicleID ?? 0) === details.vehicleID &&
      sent.some(
        ({ value, start, expiry }) =>
          document.value === value &&
          isSameMinute(document.startMoment, start) &&
          isSameMinute(document.expiryMoment, expiry),
      );
    return this.documentsAndTemplates.pipe(map(({ documents }) => documents.find(isSent)?.docID ?? 0));
  }

  /** Whether all are stored. */
  private uploadFiles(
    { docID, isVehicle }: SavedDocument['currentDoc'],
    files: readonly DocumentFile[],
  ): Observable<boolean> {
    if (files.length === 0) {
      return of(true);
    }
    const pageCount = files.length;
    return this.post<AccessKeys>(DriverPortalVerb.UPLOAD_DOCUMENT, { docID, pageCount, isVehicle }).pipe(
      switchMap(({ accessKeys = [] }) => {
        if (accessKeys.length < pageCount) {
          throw new Error(`${accessKeys.length} addresses for ${pageCount} pages`);
        }
        return forkJoin(files.map((file, index) => this.uploadFile(file, accessKeys[index].key)));
      }),
      switchMap(async (areStored) => {
        const isComplete = areStored.every(Boolean);
        if (!isComplete) {
          await this.tell('error.azureStorage.UPLOAD_ERROR');
        }
        return isComplete;
      }),
      catchError((failure: unknown) => this.afterTelling(failure, false)),
    );
  }

  private uploadFile({ filePath }: DocumentFile, address: string): Observable<boolean> {
    // It knows its own type, whatever became of the file since it was captured.
    return defer(async () => (await fetch(filePath)).blob()).pipe(
      switchMap((content) => this.storage.write(address, content)),
      map(() => true),
      this.orElse(false),
    );
  }

  private post<Reply>(verb: DriverPortalVerb, body: object = {}): Observable<Reply> {
    return this.portal.post<Reply>(verb, { verbVersion: '1.0', ...body });
  }

  /** One page that gets lost keeps none of the others from its way. */
  private orElse<T, Fallback>(fallback: Fallback): OperatorFunction<T, Fallback | T> {
    return catchError((failure: unknown) => {
      this.logger.warn('transfer', failure);
      return of(fallback);
    });
  }

  private afterTelling<T>(failure: unknown, answer: T): Observable<T> {
    return from(this.handleError(failure)).pipe(map(() => answer));
  }

  private async tell(message: AlertText): Promise<void> {
    await this.alerts.show({ message, closesOnJobOffer: true });
  }
}

function kindOf({ name, vehicleID }: NewDetails): string {
  return `${vehicleID}/${name}`;
}

/** The driver portal tells of no seconds. */
function isSameMinute(moment: Date | null, seconds: number | null): boolean {
  const minuteOf = (time: number | null) => time && Math.floor(time / 60);
  return minuteOf(toSeconds(moment)) === minuteOf(seconds);
}

function toSeconds(moment: Date | null): number | null {
  return moment && Math.floor(moment.getTime() / 1000);
}
