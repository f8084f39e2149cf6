/*
 * Drives position tracking from a reported fix to the counted metres, with a fake location
 * provider in front of the app's own services. A test follows a job, pushes fixes through one
 * shared subject and reads the distances back from the store, so filtering and counting are
 * checked together. Timers are fake, and a question for a position stays open until the test
 * answers it.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { LocationEventFilter, LocationProvider } from '../location/location-provider';
import { LocationFix, PositionWatchMode } from '../location/model/location-fix';
import { JobPositionService } from './job-position.service';

const { ACCEPTED, POB, PAY } = JobProgression;
const { FG_GET, FG_WATCH, BG_WATCH } = PositionWatchMode;
const metresPerDegree = 111_270;

describe('JobPositionService', () => {
  // Outlives the single test, and hands its latest fix to whoever subscribes; the service has to
  // drop that one.
  const fixes = new BehaviorSubject<LocationFix | null>(null);
  let answer: () => void;
  const getCurrentPosition = vi.fn(
    (_filter: LocationEventFilter, _options: PositionOptions) =>
      new Promise<null>((resolve) => (answer = () => resolve(null))),
  );
  let store: DeviceStoreService;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    getCurrentPosition.mockClear();
    TestBed.configureTestingModule({
      providers: [
        { provide: LocationProvider, useValue: { watchPosition: () => fixes, getCurrentPosition } },
      ],
    });
    store = TestBed.inject(DeviceStoreService);
  });
  afterEach(() => void vi.useRealTimers());

  /** A fix so many metres north of the start. */
  const report = (metres: number, accuracy = 10, provider = FG_GET) =>
    fixes.next({
      latitude: 52 + metres / metresPerDegree,
      longitude: -1,
      accuracy,
      provider,
      date: Date.now(),
      deliverDate: Date.now(),
    });
  // The job goes into the store first, since a fix without an active job is not counted.
  // Unsubscribing at the end keeps this follower from hearing the next test's fixes.
  const follow = (jobProgression = ACCEPTED) => {
    store.setActiveJob(ActiveJob.init({ id: 7, jobProgression }));
    const subscription = TestBed.inject(JobPositionService).watchForGpsPosition.subscribe();
    onTestFinished(() => subscription.unsubscribe());
    return subscription;
  };
  const driven = () => [store.activeJob.value?.deadDistance, store.activeJob.value?.distance];

  // With accuracies of 10 and 12 the larger decides: 8 is too short, 15 counts. Then 26 is only 11
  // from there and is ignored, while 28 is 13 away and brings the sum to 28.
  it('counts a move once it is longer than a position may be wrong, and then from where the last one did', () => {
    follow();
    report(0);
    report(8);
    expect(driven()).toEqual([0, 0]);
    report(15, 12);
    expect(driven()).toEqual([15, 0]);
    report(26, 12);
    expect(driven()).toEqual([15, 0]);
    report(28, 12);
    expect(driven()).toEqual([28, 0]);
  });

  it.each([
    [ACCEPTED, [100, 0]],
    [POB, [0, 100]],
    [PAY, [0, 100]],
  ])('counts for the right part of the journey at %s', (progression, distances) => {
    follow(progression);
    report(0);
    report(100);
    expect(driven()).toEqual(distances);
  });

  // The fix at 500 is there before anybody follows. If it were taken as the start, the next one at
  // 0 would count 500 metres.
  it('goes by what was asked for, or what comes in the background, and not by the place of an hour ago', () => {
    report(500);
    follow();
    report(0);
    report(100, 10, FG_WATCH);
    expect(driven()).toEqual([0, 0]);
    report(100, 10, BG_WATCH);
    expect(driven()).toEqual([100, 0]);
  });

  it('writes nothing while the car stands', () => {
    follow();
    report(0);
    // Clearing the mock after subscribing leaves out a call made by the subscription itself.
    const written = vi.fn();
    store.activeJob.subscribe(written);
    written.mockClear();
    [0, 0, 5, 0].forEach((metres) => report(metres));
    expect(written).not.toHaveBeenCalled();
  });

  it('asks for one position at a time, a second after the last answer, and no more once nobody follows', async () => {
    const subscription = follow();
    await vi.advanceTimersByTimeAsync(4000);
    expect(getCurrentPosition.mock.calls).toEqual([
      [LocationEventFilter.RAW, { enableHighAccuracy: true, timeout: 5000 }],
    ]);
    answer();
    await vi.advanceTimersByTimeAsync(999);
    expect(getCurrentPosition).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(1);
    expect(getCurrentPosition).toHaveBeenCalledTimes(2);

    // The pause is read anew after an answer, so the new 5 seconds already hold for the next
    // question.
    store.setDevicePreferences({ foregroundGpsFreq: 5 });
    answer();
    await vi.advanceTimersByTimeAsync(4999);
    expect(getCurrentPosition).toHaveBeenCalledTimes(2);
    await vi.advanceTimersByTimeAsync(1);
    expect(getCurrentPosition).toHaveBeenCalledTimes(3);

    subscription.unsubscribe();
    answer();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(getCurrentPosition).toHaveBeenCalledTimes(3);
  });
});
