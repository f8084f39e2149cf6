/*
 * Reads the driver's earnings target from the portal, stores a new one and clears it after a
 * confirmation. Each subscriber to the target gets a read of its own, repeated whenever the shared
 * subject signals a change, which a store does once the portal has answered. The start of a job
 * sets a shared delay that subscriptions made afterwards pick up, and an answered read sets it
 * back to 0.
 */
import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';
import {
  catchError,
  defer,
  distinctUntilChanged,
  filter,
  map,
  Observable,
  of,
  startWith,
  Subject,
  switchMap,
  tap,
  timer,
} from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { EarningsTarget, readEarningsTarget } from './model/earnings-target';

/** The fleet counts what a job has earned a moment after its end. */
const afterJob = 1000;

/** What the driver wants to earn by when. The fleet keeps it, and how far the driver has got. */
@Injectable({ providedIn: 'root' })
export class EarningsTargetService {
  private readonly logger = inject(LoggingService).getLogger('EarningsTargetService');
  private readonly portal = inject(DriverPortalService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly changes = new Subject<void>();
  private requestDelay = 0;

  /** Read at once and after each change. Null when there is none, or none can be read. */
  readonly earningsTarget: Observable<EarningsTarget | null> = defer(() => {
    // Taken once per subscription: one that began with 1000 keeps waiting 1000 ms before each of
    // its reads, even after the field is back at 0.
    const delay = this.requestDelay;
    return this.changes.pipe(
      startWith(undefined),
      switchMap(() => timer(delay).pipe(switchMap(() => this.read()))),
    );
  });

  constructor() {
    // Despatched and street jobs are merged into one flag, so going straight from one kind to the
    // other does not count as a new start. The end of a job passes the filter no more than a
    // repeated status does.
    inject(AppStateService)
      .driverStatus.pipe(
        map(({ isOnDespatchedJob, isOnFlagDownJob }) => isOnDespatchedJob || isOnFlagDownJob),
        distinctUntilChanged(),
        filter(Boolean),
      )
      .subscribe(() => (this.requestDelay = afterJob));
  }

  /** The amount is in pence. */
  setTarget(date: Date, targetAmount: number): Observable<void> {
    const targetDate = dayjs(date).format('YYMMDDHHmmss');
    // The signal sits behind the reply, so a failed post triggers no new read and its error
    // reaches the caller.
    return this.portal
      .post(DriverPortalVerb.SET_EARNINGS_TARGET, { targetDate, targetAmount })
      .pipe(map(() => this.changes.next()));
  }

  async clearTarget(): Promise<void> {
    const isSure = await this.alerts.confirm({
      header: 'home.cards.earnings.clearModal.header',
      yes: 'common.confirm',
    });
    if (!isSure) {
      return;
    }
    try {
      // An amount of 0 is what clears: the read that follows turns it into null, whatever the
      // date.
      await this.alerts.whileLoading('home.cards.earnings.clearModal.loadingMessage', () =>
        firstValue(this.setTarget(new Date(), 0)),
      );
    } catch (error) {
      this.logger.warn('clearTarget', error);
      // An error without this field still gets the alert, with the header alone.
      const { translatableMessage } = error as { translatableMessage?: Observable<string> };
      await this.alerts.show({
        header: 'error.generic',
        message: translatableMessage && { text: await firstValue(translatableMessage) },
        closesOnJobOffer: true,
      });
    }
  }

  private read(): Observable<EarningsTarget | null> {
    // The error is caught inside the inner stream, so a failed read yields null and later changes
    // are still followed. It also skips the reset, which leaves the delay in place for the next
    // subscription.
    return this.portal.post(DriverPortalVerb.GET_EARNINGS_TARGET, { version: '1.0' }).pipe(
      tap(() => (this.requestDelay = 0)),
      map(readEarningsTarget),
      catchError(() => of(null)),
    );
  }
}
