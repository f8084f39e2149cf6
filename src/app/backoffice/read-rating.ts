import { map, Observable } from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';

/** What passengers think of the driver; undefined while the portal has no figure for it. */
export function readRating(portal: DriverPortalService): Observable<number | undefined> {
  return portal.post<{ ratingValue?: unknown }>(DriverPortalVerb.RATINGS, { pda: true }).pipe(
    map(({ ratingValue }) => parseFloat(String(ratingValue))),
    // A text such as "n/a" cannot be shown with decimals.
    map((rating) => (isNaN(rating) ? undefined : rating)),
  );
}
