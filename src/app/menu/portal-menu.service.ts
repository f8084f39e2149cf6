/*
 * Gathers what the fleet's portal offers a driver into one growing object for the menu. A refresh
 * reads the capabilities first and then, depending on them, the rating, earnings and payments side
 * by side; each answer is merged into the object as it comes. A change of user, fleet or token
 * throws the object away and starts from an empty one. The stream does its work per subscriber,
 * and nothing is read before the first refresh.
 */
import { inject, Injectable } from '@angular/core';
import {
  catchError,
  combineLatest,
  distinctUntilChanged,
  EMPTY,
  map,
  merge,
  Observable,
  of,
  scan,
  startWith,
  Subject,
  switchMap,
  take,
} from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import {
  DriverCapabilities,
  DriverPortalPeriod,
  PaymentProvider,
  ReportPeriod,
  UserCapability,
} from '../../backoffice/model/driver-portal';
import { LoggingService } from '../../logging/logging.service';
import { DriverPortalCapabilitiesService } from '../backoffice/driver-portal-capabilities.service';
import { readRating } from '../backoffice/read-rating';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';

/** What the fleet's driver portal adds to the menu; what it has not told yet is missing. */
export interface PortalMenu {
  readonly canSelfAllocateJobs?: boolean;
  readonly canManageDocs?: boolean;
  readonly appLinks?: DriverCapabilities['appLinks'];
  readonly rating?: number;
  readonly canShowDriverEarnings?: boolean;
  /** The driver can pay the fleet by card. */
  readonly canOpenPayments?: boolean;
}

/**
 * The request for earnings carries a period, though just the flag is taken from its reply.
 */
const defaultPeriod: DriverPortalPeriod = { begin: 1, duration: 7, type: ReportPeriod.DAY };

@Injectable({ providedIn: 'root' })
export class PortalMenuService {
  private readonly logger = inject(LoggingService).getLogger('PortalMenuService');
  private readonly portal = inject(DriverPortalService);
  private readonly capabilitiesService = inject(DriverPortalCapabilitiesService);
  /**
   * Keeps nothing for later: a refresh while nobody is subscribed to the menu is lost.
   */
  private readonly refreshes = new Subject<void>();

  /** Begins anew with each login: a driver must not see what the last one earned. */
  readonly menu: Observable<PortalMenu> = combineLatest([
    inject(DeviceStoreService).user,
    inject(AppStateService).session,
  ]).pipe(
    map(([user, session]) => [user?.id, session?.fleet, session?.jwt]),
    distinctUntilChanged((last, next) => last.every((part, index) => part === next[index])),
    switchMap(() =>
      this.refreshes.pipe(
        switchMap(() => this.read()),
        scan((menu, news) => ({ ...menu, ...news }), {} as PortalMenu),
        startWith({}),
      ),
    ),
  );

  /** Reads it again. What cannot be read stays as it was. */
  refresh(): void {
    this.refreshes.next();
  }

  private read(): Observable<PortalMenu> {
    // Takes one value per refresh, so capabilities that change later count from the next refresh
    // on.
    return this.capabilitiesService.capabilities.pipe(
      take(1),
      switchMap((capabilities) => {
        // Without capabilities no page is offered.
        const offers = (page: UserCapability) => capabilities?.pages.includes(page) ?? false;
        // The first part is there at once and does not wait for the requests. A page that is not
        // offered adds no request and no news.
        return merge(
          of({
            canSelfAllocateJobs: offers(UserCapability.SELF_ALLOCATED_JOBS),
            canManageDocs: offers(UserCapability.DOCUMENTS),
            appLinks: capabilities?.appLinks,
          }),
          offers(UserCapability.RATINGS) ? this.readRating() : EMPTY,
          offers(UserCapability.EARNINGS) ? this.readEarnings() : EMPTY,
          offers(UserCapability.FINANCIAL) && capabilities?.stripeKey ? this.readPayments() : EMPTY,
        );
      }),
      this.orNothing(),
    );
  }

  private readRating(): Observable<PortalMenu> {
    // Each reading catches its own failure. If it reached the merge, it would cut off the other
    // readings as well.
    return readRating(this.portal).pipe(
      map((rating) => ({ rating })),
      this.orNothing(),
    );
  }

  private readEarnings(): Observable<PortalMenu> {
    return this.portal
      .post<{ showDriverEarnings?: boolean }>(DriverPortalVerb.EARNINGS, { period: defaultPeriod })
      .pipe(
        map(({ showDriverEarnings }) => ({ canShowDriverEarnings: showDriverEarnings })),
        this.orNothing(),
      );
  }

  private readPayments(): Observable<PortalMenu> {
    // Both must hold: payment is allowed, and by the one provider that is asked for here. Missing
    // financial data gives false.
    return this.capabilitiesService.financial.pipe(
      map((financial) => ({
        canOpenPayments: !!financial?.allowPayment && financial.paymentMethod === PaymentProvider.STRIPE,
      })),
      this.orNothing(),
    );
  }

  /**
   * Turns a failure into a logged warning and an end without a value, so the merged object keeps
   * its earlier parts. An error let through would end the menu stream, and later refreshes would
   * do nothing.
   */
  private orNothing() {
    return catchError<PortalMenu, Observable<never>>((error: unknown) => {
      this.logger.warn('read', error);
      return EMPTY;
    });
  }
}
