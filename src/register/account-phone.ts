import { inject, Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { catchError, concatMap, distinctUntilChanged, map, Observable, of, retry } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { LoggingService } from '../logging/logging.service';
import { LoginService } from '../login/login.service';
import { retryWithDelays } from '../ui/streams';

/** The phone number that driver management has for the account kept on this phone; undefined until it is known. */
export function injectAccountPhone(): Signal<string | undefined> {
  const loginService = inject(LoginService);
  const logger = inject(LoggingService).getLogger('AccountPhone');
  const lookUp = (id: number): Observable<string | undefined> =>
    loginService.driverManagementDetails(id).pipe(
      retry({ delay: retryWithDelays() }),
      map(({ demographic }) => demographic?.mobileTelNo || undefined),
      // A code can be confirmed all the same.
      catchError((failure: unknown) => {
        logger.error('lookUp', failure);
        return of(undefined);
      }),
    );
  return toSignal(
    inject(DeviceStoreService).user.pipe(
      map((user) => user?.id),
      distinctUntilChanged(),
      concatMap((id) => (id == null ? of(undefined) : lookUp(id))),
    ),
  );
}
