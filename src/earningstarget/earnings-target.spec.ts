/*
 * Checks the earnings target against a fake portal and a stopped clock: when it is read, what is
 * sent to set or clear it, which replies count as no target and how far ahead its time must lie.
 * The portal and the service are made anew for each test, while the alert mocks are shared and
 * have their calls wiped.
 */
import { FormControl } from '@angular/forms';
import { TestBed } from '@angular/core/testing';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { FakeDriverPortal } from '../backoffice/testing/fake-driver-portal';
import { isAhead } from './earnings-target-modal.component';
import { EarningsTargetService } from './earnings-target.service';
import { readEarningsTarget } from './model/earnings-target';

const { GET_EARNINGS_TARGET, SET_EARNINGS_TARGET } = DriverPortalVerb;

describe('the earnings target', () => {
  const alerts = {
    confirm: vi.fn(() => Promise.resolve(true)),
    // Runs the work without a loading display and hands back its promise, so a failure still
    // reaches the catch in clearTarget.
    whileLoading: (_text: string, work: () => Promise<unknown>) => work(),
    show: vi.fn((_alert: object) => Promise.resolve()),
  };
  let portal: FakeDriverPortal;
  let service: EarningsTargetService;

  beforeEach(() => {
    // Wipes the recorded calls but keeps the default answers, so confirm goes on saying yes unless
    // a test overrides it.
    vi.clearAllMocks();
    // Months count from 0, so this is 4 March 2026, 05:06:07 local time, which the clearing test
    // expects as 260304050607.
    vi.useFakeTimers({ now: new Date(2026, 2, 4, 5, 6, 7) });
    vi.spyOn(console, 'warn').mockReturnValue();
    portal = new FakeDriverPortal();
    TestBed.configureTestingModule({
      providers: [
        { provide: DriverPortalService, useValue: portal },
        { provide: AlertPresenterService, useValue: alerts },
      ],
    });
    service = TestBed.inject(EarningsTargetService);
  });

  it('is read again after each change, and a moment later after a job', () => {
    portal.replies[GET_EARNINGS_TARGET] = { targetDate: '2026-03-04T18:00', targetAmount: 5000, earnings: 0 };
    portal.replies[SET_EARNINGS_TARGET] = {};
    const amounts: unknown[] = [];
    const follow = () => service.earningsTarget.subscribe((target) => amounts.push(target?.targetAmount));
    const before = follow();
    // Even a delay of 0 goes through a timer, so nothing is read until the fake clock is moved.
    vi.advanceTimersByTime(0);
    // With no reply to read, the target becomes null, and the second amount is therefore
    // undefined.
    portal.replies[GET_EARNINGS_TARGET] = undefined;
    service.setTarget(new Date(2026, 2, 4, 18), 1234).subscribe();
    vi.advanceTimersByTime(0);
    expect(amounts).toEqual([5000, undefined]);
    expect(portal.sent(SET_EARNINGS_TARGET)).toEqual([{ targetDate: '260304180000', targetAmount: 1234 }]);
    before.unsubscribe();

    // The delay is fixed when a subscription starts, so the status has to change before following
    // again. The third amount then arrives at 1000 ms and not at 999.
    TestBed.inject(AppStateService).setDriverStatus({ isOnFlagDownJob: true });
    const after = follow();
    vi.advanceTimersByTime(999);
    expect(amounts).toHaveLength(2);
    vi.advanceTimersByTime(1);
    expect(amounts).toHaveLength(3);
    after.unsubscribe();
  });

  it('is cleared only when the driver is sure, and says so when the fleet does not take it', async () => {
    // Holds for one call; the second clearTarget falls back to the default yes.
    alerts.confirm.mockResolvedValueOnce(false);
    await service.clearTarget();
    expect(portal.requests).toEqual([]);
    await service.clearTarget();
    // No reply was set up for this verb, so the post fails after being recorded, and the one alert
    // comes from that failure.
    expect(portal.sent(SET_EARNINGS_TARGET)).toEqual([{ targetDate: '260304050607', targetAmount: 0 }]);
    expect(alerts.show).toHaveBeenCalledOnce();
  });

  it.each([
    [59, false],
    [60, true],
  ])('%i s ahead may be set: %s', (seconds, isValid) => {
    // The stopped clock makes the distance exact, so the limit can be tested to the second: 59 is
    // refused and 60 accepted. A validator returns null for a valid value.
    const control = new FormControl(new Date(Date.now() + seconds * 1000).toISOString());
    expect(isAhead(control as FormControl<string>) === null).toBe(isValid);
  });

  // In order: no reply at all, an empty one, a cleared target with an amount of 0, and an amount
  // without a date.
  it.each([null, {}, { targetDate: '2026-03-04T18:00', targetAmount: 0 }, { targetAmount: 5000 }])(
    'is none in %j',
    (reply) => expect(readEarningsTarget(reply)).toBeNull(),
  );
});
