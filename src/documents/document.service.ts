import { inject, Injectable } from '@angular/core';
import { EMPTY, map, Observable, switchMap } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { ApprovalStatus, UserCapability } from '../backoffice/model/driver-portal';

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

  /** The names of the documents that the fleet has turned down: asked for at each login to a fleet that keeps documents. */
  readonly rejectedDocs: Observable<readonly string[]> = inject(
    DriverPortalCapabilitiesService,
  ).capabilities.pipe(
    switchMap((capabilities) =>
      capabilities?.pages.includes(UserCapability.DOCUMENTS)
        ? this.portal.post<DocumentList>(DriverPortalVerb.LIST_DOCUMENTS, { verbVersion: '1.0' })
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
