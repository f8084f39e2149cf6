/*
 * Runs DriverInfoCardsService against a fake portal to see which cards it emits, and checks
 * `earningsCard` by itself. A test puts answers into `portal.replies`, and `follow` sets the
 * session and subscribes, so that each emitted list is added to `shown`, where `types` reads the
 * last one. Time is faked: a test that stays subscribed moves the clock itself to have changed
 * answers picked up.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of } from 'rxjs';

import { AppStateService } from '../../app/state/app-state.service';
import { DriverPortalService } from '../../backoffice/driver-portal.service';
import type { Fleet } from '../../backoffice/model/fleet';
import { FakeDriverPortal } from '../../backoffice/testing/fake-driver-portal';
import { EarningsTargetService } from '../../earningstarget/earnings-target.service';
import { DriverVehiclesService } from '../../signon/driver-vehicles.service';
import { DriverInfoCardsService } from './driver-info-cards.service';
import { earningsCard, EarningsTargetStatus, InfoCard, InfoCardType } from './info-card';

const { EARNINGS_CARD, NO_FLEET, RATING_CARD, SELF_ALLOCATION, SKELETON_CARD } = InfoCardType;
const { IN_PROGRESS, TARGET_MET, TARGET_MISSED, TARGET_SET } = EarningsTargetStatus;

describe('the info cards', () => {
  let portal: FakeDriverPortal;
  let shown: (readonly InfoCard[])[];

  // The page list and the session are in place before the subscription, because the tests read the
  // first lists without moving the clock. A `fleet` of null stays null, since the default stands
  // in only for undefined.
  const follow = (pages: readonly string[], fleet: Fleet | null = { fleetID: 7 } as Fleet) => {
    portal.replies['credentials'] = { pages };
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet });
    shown = [];
    return TestBed.inject(DriverInfoCardsService).cards.subscribe((cards) => shown.push(cards));
  };
  const types = () => shown.at(-1)?.map(({ type }) => type);

  beforeEach(() => {
    // The clock is faked before the service is created, so that the timers it starts are already
    // the fake ones.
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockReturnValue();
    portal = new FakeDriverPortal();
    TestBed.configureTestingModule({
      providers: [
        { provide: DriverPortalService, useValue: portal },
        { provide: EarningsTargetService, useValue: { earningsTarget: of(null) } },
        { provide: DriverVehiclesService, useValue: { lastVehicle: new BehaviorSubject({ vehicleID: 4 }) } },
      ],
    });
  });

  it('come in the order of the portal, each in the place of its placeholder', () => {
    const following = follow(['selfAllocatedJobs', 'documents', 'earnings']);
    // Three pages give two placeholders, because `documents` has no card here. The other two have
    // no answer yet.
    expect(types()).toEqual([SKELETON_CARD, SKELETON_CARD]);
    portal.replies['selfAllocatedJobs'] = { jobs: [{ jobID: 1 }] };
    portal.replies['earnings'] = { curSym: '£', timeSlots: [{ earnings: 12.5 }] };
    vi.advanceTimersByTime(300_000);
    expect(shown.at(-1)).toEqual([
      { type: SELF_ALLOCATION, availableJobsCount: 1 },
      { type: EARNINGS_CARD, currencySymbol: '£', earnings: 12.5 },
    ]);
    // In the next five minutes only the jobs change, to an empty list, which takes their card
    // away. Exactly one more emission means that the unchanged earnings cause none of their own.
    const count = shown.length;
    portal.replies['selfAllocatedJobs'] = { jobs: [] };
    vi.advanceTimersByTime(300_000);
    expect(types()).toEqual([EARNINGS_CARD]);
    expect(shown).toHaveLength(count + 1);
    following.unsubscribe();
  });

  it('go on without one that cannot be read', () => {
    // Without `timeSlots` the answer has no earnings to show, and the card is left out instead of
    // staying a placeholder.
    portal.replies['earnings'] = { curSym: '£' };
    portal.replies['ratings'] = { ratingValue: 4.5, numReviews: 12 };
    const following = follow(['earnings', 'ratings']);
    expect(shown.at(-1)).toEqual([{ type: RATING_CARD, rating: 4.5, hasRatings: true }]);
    following.unsubscribe();
  });

  it('go on beside one whose request fails, which shows what it last had', () => {
    portal.replies['earnings'] = { curSym: '£', timeSlots: [{ earnings: 1 }] };
    portal.replies['ratings'] = { ratingValue: 4.5, numReviews: 12 };
    follow(['earnings', 'ratings']).unsubscribe();
    portal.replies['earnings'] = { curSym: '£', timeSlots: [{ earnings: 2 }] };
    portal.replies['ratings'] = undefined;
    const cards: unknown[] = [];
    TestBed.inject(DriverInfoCardsService)
      .cards.subscribe((next) => cards.push(next))
      .unsubscribe();
    expect(cards.at(-1)).toMatchObject([{ earnings: 2 }, { rating: 4.5 }]);
    // Another driver's login knows none of them.
    follow(['ratings']).unsubscribe();
    // The answer for `ratings` is still undefined, so a 4.5 kept from the session before would
    // show here as a rating card.
    expect(types()).toEqual([SKELETON_CARD]);
  });

  it('are one picture for a driver without a fleet', () => {
    follow([], null).unsubscribe();
    expect(types()).toEqual([NO_FLEET]);
  });

  it.each([
    [0, 1, TARGET_SET, 0],
    [2500, 1, IN_PROGRESS, 0.5],
    [2500, -1, TARGET_MISSED, 0.5],
    [6000, -1, TARGET_MET, 1.2],
  ])(
    'tell of %i pence of 5000, %i hours before the end',
    (earnings, hours, targetStatus, currentProgress) => {
      // 2500 of 5000 gives 0.5 and 6000 gives 1.2, so the progress is not capped at 1. Negative
      // hours put the end into the past, where the amount decides between missed and met. The card
      // holds pounds: 2500 pence become 25.
      const target = { earnings, targetAmount: 5000, targetDate: new Date(Date.now() + hours * 3_600_000) };
      expect(earningsCard('£', 90, target)).toMatchObject({
        targetStatus,
        currentProgress,
        earnings: earnings / 100,
      });
    },
  );
});
