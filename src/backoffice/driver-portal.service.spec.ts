import { DriverPortalErrorHandling } from './driver-portal-result';
import { DriverPortalService, DriverPortalVerb } from './driver-portal.service';
import { backOfficeTestBed } from './testing/back-office-test-bed';

describe('DriverPortalService', () => {
  beforeEach(() => vi.useFakeTimers());

  const follow = (every: number) => {
    const { client, http } = backOfficeTestBed(DriverPortalService, DriverPortalErrorHandling);
    const ratings: unknown[] = [];
    const subscription = client
      .post<{ ratingValue: number }>(DriverPortalVerb.RATINGS, { pda: true }, every)
      .subscribe(({ ratingValue }) => ratings.push(ratingValue));
    const pending = () => http.match('https://fleet.example/service?ratings');
    return { ratings, pending, subscription };
  };

  it('polls at once and then every period, and skips what fails', () => {
    const period = 300_000;
    const { ratings, pending, subscription } = follow(period);
    for (const reply of [{ ratingValue: 4.5 }, { ratingValue: 4.6 }, { error: 7 }, { ratingValue: 4.7 }]) {
      const [request, ...others] = pending();
      expect(others).toEqual([]);
      request.flush(reply);
      vi.advanceTimersByTime(period - 1);
      expect(pending()).toEqual([]);
      vi.advanceTimersByTime(1);
    }
    expect(ratings).toEqual([4.5, 4.6, 4.7]);

    subscription.unsubscribe();
    expect(pending()[0].cancelled).toBe(true);
    vi.advanceTimersByTime(2 * period);
    expect(pending()).toEqual([]);
  });

  it('never asks twice at a time, and catches up on a slow answer with one poll', () => {
    const { pending, subscription } = follow(10_000);
    const [slow] = pending();
    vi.advanceTimersByTime(45_000);
    expect(pending()).toEqual([]);

    slow.flush({ ratingValue: 4.5 });
    const [next, ...others] = pending();
    expect(others).toEqual([]);
    next.flush({ ratingValue: 4.5 });
    expect(pending()).toEqual([]);
    subscription.unsubscribe();
  });
});
