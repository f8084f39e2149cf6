import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, map, Observable, shareReplay, switchMap, take } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { DriverProperties } from './model/driver-properties';

/** The settings that follow the driver from phone to phone. They are asked for once for each login. */
@Injectable({ providedIn: 'root' })
export class DriverPropertiesService {
  private readonly driverPortal = inject(DriverPortalService);

  /** The one request that all readers share, also once it is answered; a failed one is made again. */
  private readonly properties = new BehaviorSubject(this.request());

  readonly goingHome = this.read(({ goingHome }) => goingHome);
  readonly autoBid = this.read(
    ({ autoBid }) =>
      autoBid && { ...autoBid, minRadius: autoBid.minRadius || 0, maxRadius: autoBid.maxRadius || 500 },
  );
  readonly autoAccept = this.read(({ autoAccept }) => autoAccept);

  constructor() {
    inject(AppStateService)
      .session.pipe(
        map((session) => session?.jwt),
        distinctUntilChanged(),
      )
      .subscribe(() => this.flush());
  }

  /** The time is in minutes after midnight. */
  setGoingHome(isActive: boolean, defaultTime: number): Observable<void> {
    return this.write({ goingHome: isActive ? { isActive, defaultTime } : { isActive } });
  }

  /** The radius is in metres. */
  setAutoBid(isActive: boolean, radius: number): Observable<void> {
    return this.write({ autoBid: isActive ? { isActive, radius: Math.round(radius) } : { isActive } });
  }

  setAutoAccept(isActive: boolean): Observable<void> {
    return this.write({ autoAccept: { isActive } });
  }

  /** Forgets what was read: the next reader asks the portal. */
  flush(): void {
    this.properties.next(this.request());
  }

  private read<T>(part: (properties: DriverProperties) => T): Observable<T> {
    return this.properties.pipe(
      // What was asked for before a change, or by another driver, is no answer any more.
      switchMap((request) => request),
      take(1),
      map(part),
    );
  }

  private request(): Observable<DriverProperties> {
    return this.driverPortal
      .post<DriverProperties>(DriverPortalVerb.GET_DRIVER_PROPERTIES, { pda: true })
      .pipe(shareReplay(1));
  }

  private write(change: object): Observable<void> {
    return this.driverPortal.post(DriverPortalVerb.SET_DRIVER_PROPERTIES, change).pipe(
      map(() => {
        this.flush();
        // A job offer has no time to wait for the portal.
        this.properties.value.subscribe({ error: () => undefined });
      }),
    );
  }
}
