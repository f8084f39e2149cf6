import { inject, Injectable } from '@angular/core';
import { catchError, map, Observable, of, timeout } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { firstValue } from '../ui/streams';

/** A new message does not wait longer than this for its writer's name, in milliseconds. */
const patience = 1000;

/** Whether drivers may know who at the control centre has written to them. */
@Injectable({ providedIn: 'root' })
export class OperatorNamesService {
  readonly areShown: Observable<boolean> = inject(DriverPortalCapabilitiesService).capabilities.pipe(
    map((capabilities) => !!capabilities?.showOperator),
    catchError(() => of(false)),
  );

  areShownNow(): Promise<boolean> {
    return firstValue(this.areShown.pipe(timeout({ first: patience, with: () => of(false) })));
  }
}
