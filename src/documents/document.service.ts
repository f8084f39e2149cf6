import { inject, Injectable } from '@angular/core';
import { EMPTY, map, Observable, switchMap, tap } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { ApprovalStatus, DriverCapabilities, UserCapability } from '../backoffice/model/driver-portal';

interface ListedDocument {
  /** The code of its type, or one of the two that stand for any type of that name. */
  readonly type: string;
  readonly name: string;
  readonly status: ApprovalStatus;
}

interface ListedType {
  readonly type: string;
  readonly name: string;
  /** The name in the fleet's own words. */
  readonly localName?: string;
}

interface DocumentList {
  readonly currentDocs?: readonly ListedDocument[];
  readonly requiredDocs?: readonly ListedType[];
}

/** The compliance documents that the fleet keeps for the driver and the vehicles. */
@Injectable({ providedIn: 'root' })
export class DocumentService {
  private readonly portal = inject(DriverPortalService);

  /** Of the last login for which the documents are known. */
  private checked: DriverCapabilities | null = null;

  /**
   * The names of the documents that the fleet has turned down. It tells them once for each login to a fleet that keeps
   * documents, and not to the new home page after every job.
   */
  readonly rejectedDocs: Observable<readonly string[]> = inject(
    DriverPortalCapabilitiesService,
  ).capabilities.pipe(
    switchMap((capabilities) =>
      capabilities !== this.checked && capabilities?.pages.includes(UserCapability.DOCUMENTS)
        ? this.portal
            .post<DocumentList>(DriverPortalVerb.LIST_DOCUMENTS, { verbVersion: '1.0' })
            .pipe(tap(() => (this.checked = capabilities)))
        : EMPTY,
    ),
    map(({ currentDocs = [], requiredDocs = [] }) =>
      currentDocs
        .filter(({ status }) => status === ApprovalStatus.REJECTED)
        .map((document) => displayName(document, requiredDocs)),
    ),
  );
}

const genericTypes = ['DOC_DRIVER', 'DOC_VEHICLE'];

function displayName({ type, name }: ListedDocument, types: readonly ListedType[]): string {
  const known = types.find((candidate) =>
    genericTypes.includes(type) ? candidate.name === name : candidate.type === type,
  );
  return known?.localName || known?.name || name;
}
