/*
 * Builds the list of info cards from the pages that the driver portal grants. Each page with an
 * entry in the table gets its own stream, and the latest cards of all streams are combined in page
 * order, leaving out those that are null. A failure in one card costs only that card, while a
 * failure in the capabilities empties the list and starts everything again later. The last cards
 * are remembered per capabilities object, so that a new subscription can show them at once.
 */
import { inject, Injectable } from '@angular/core';
import {
  catchError,
  combineLatest,
  concat,
  distinctUntilChanged,
  map,
  Observable,
  of,
  startWith,
  switchMap,
  tap,
  timer,
} from 'rxjs';

import { DriverPortalCapabilitiesService } from '../../app/backoffice/driver-portal-capabilities.service';
import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import { type DriverCapabilities, ReportPeriod, UserCapability } from '../../backoffice/model/driver-portal';
import type { WireValue } from '../../dispatch/messages/msg';
import { toNumberOr0, toText } from '../../dispatch/messages/settings';
import { EarningsTargetService } from '../../earningstarget/earnings-target.service';
import { LoggingService } from '../../logging/logging.service';
import { SelfAllocationService } from '../../planning/self-allocation.service';
import { DriverVehiclesService } from '../../signon/driver-vehicles.service';
import { earningsCard, InfoCard, InfoCardType } from './info-card';

/**
 * Five minutes in milliseconds: the wait before a restart after an error, and the period handed to
 * the portal and to the job count.
 */
const period = 300_000;

type Fields = Readonly<Record<string, WireValue>>;
/** Null while there is nothing to show. */
type CardStream = Observable<InfoCard | null>;

const yesterday = { type: ReportPeriod.DAY, begin: 1, duration: 0 };
const placeholder: InfoCard = { type: InfoCardType.SKELETON_CARD };

/** What the fleet has to tell a driver who is not at work, card by card. */
@Injectable({ providedIn: 'root' })
export class DriverInfoCardsService {
  private readonly logger = inject(LoggingService).getLogger('DriverInfoCardsService');
  private readonly portal = inject(DriverPortalService);
  private readonly targets = inject(EarningsTargetService);
  private readonly selfAllocation = inject(SelfAllocationService);
  private readonly vehicles = inject(DriverVehiclesService);

  /**
   * Holds functions, so a request is prepared only for a page that the driver has. A page without
   * an entry here is skipped.
   */
  private readonly streams: Partial<Record<string, () => CardStream>> = {
    [UserCapability.EARNINGS]: () => this.earningsCardData(),
    [UserCapability.RATINGS]: () => this.ratingCardData(),
    [UserCapability.SELF_ALLOCATED_JOBS]: () => this.selfAllocationCardData(),
  };

  /** The last cards of each login, by the portal's pages. */
  private readonly known = new WeakMap<DriverCapabilities, Partial<Record<string, InfoCard | null>>>();

  /**
   * In the order in which the portal lists its pages. Until a card comes, the last one stands for it, or a placeholder.
   */
  readonly cards: Observable<readonly InfoCard[]> = inject(DriverPortalCapabilitiesService).capabilities.pipe(
    switchMap((capabilities) =>
      capabilities ? this.cardsFor(capabilities) : of([{ type: InfoCardType.NO_FLEET } as const]),
    ),
    catchError((error: unknown, again) => {
      this.logger.warn('cards', error);
      // Clears the cards at once and subscribes again after the wait. The resubscribed stream
      // includes this handler, so the attempts go on as long as they fail.
      return concat(of([]), timer(period).pipe(switchMap(() => again)));
    }),
  );

  private cardsFor(capabilities: DriverCapabilities): Observable<readonly InfoCard[]> {
    // The key is the object itself, not its content: another capabilities object starts with
    // placeholders. The weak map lets the cards go together with their key.
    const known = this.known.get(capabilities) ?? {};
    this.known.set(capabilities, known);
    // Object.hasOwn keeps a page named like an inherited property, such as toString, from passing
    // as an entry.
    const streams = capabilities.pages
      .filter((page) => Object.hasOwn(this.streams, page))
      .map((page) => {
        // The default replaces only undefined. A remembered null stays null, so a page that had
        // nothing to show does not flash a placeholder.
        const { [page]: last = placeholder } = known;
        const card = this.streams[page]?.() ?? of(null);
        // The order matters. catchError comes first, so a failure becomes null and is remembered
        // like any result; the card then stays away until the list is subscribed to anew. tap
        // stands before startWith, so the placeholder is never stored. startWith gives
        // combineLatest a first value from each card without waiting for the slowest. The
        // comparison is by JSON because each answer is a new object.
        return card.pipe(
          catchError((error: unknown) => {
            this.logger.warn('card', error);
            return of(null);
          }),
          tap((next) => (known[page] = next)),
          startWith(last),
          distinctUntilChanged((previous, next) => JSON.stringify(previous) === JSON.stringify(next)),
        );
      });
    // combineLatest of no streams would complete without a value, and the skeleton would stay on
    // screen.
    return streams.length > 0
      ? combineLatest(streams).pipe(map((cards) => cards.filter((card) => card !== null)))
      : of([]);
  }

  private earningsCardData(): CardStream {
    return this.portal.post<Fields>(DriverPortalVerb.EARNINGS, { period: yesterday }, period).pipe(
      switchMap(({ curSym, timeSlots }) => {
        // An answer without a slot throws here, and catchError in cardsFor turns that into no
        // card.
        const [slot] = timeSlots as readonly [Fields];
        const earned = toNumberOr0(slot['earnings']);
        // Listening to the target inside the switchMap rebuilds the card when the target changes,
        // without asking the portal again.
        return this.targets.earningsTarget.pipe(
          map((target) => earningsCard(toText(curSym) ?? '', earned, target)),
        );
      }),
    );
  }

  /**
   * hasRatings is kept apart from the rating, since a rating of 0 may also mean a missing value.
   */
  private ratingCardData(): CardStream {
    return this.portal.post<Fields>(DriverPortalVerb.RATINGS, { pda: true }, period).pipe(
      map(({ ratingValue, numReviews }) => ({
        type: InfoCardType.RATING_CARD,
        rating: toNumberOr0(ratingValue),
        hasRatings: toNumberOr0(numReviews) > 0,
      })),
    );
  }

  /**
   * Only a change of the vehicle's id starts a new count; other updates to the vehicle are
   * ignored. No vehicle counts as 0 jobs, and 0 jobs means no card.
   */
  private selfAllocationCardData(): CardStream {
    return this.vehicles.lastVehicle.pipe(
      map((vehicle) => vehicle?.vehicleID),
      distinctUntilChanged(),
      switchMap((vehicleID) =>
        vehicleID === undefined ? of(0) : this.selfAllocation.getSelfAllocatedJobCount(vehicleID, period),
      ),
      map((availableJobsCount) =>
        availableJobsCount > 0 ? { type: InfoCardType.SELF_ALLOCATION, availableJobsCount } : null,
      ),
    );
  }
}
