import { TestBed } from '@angular/core/testing';

import { ActiveJob } from '../../jobs/model/active-job';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { SteadyClock } from './steady-clock';

describe('SteadyClock', () => {
  const minute = 60_000;
  let clock: SteadyClock;
  /** What the satellites say, which no phone changes. */
  let truth: number;

  beforeEach(() => {
    vi.useFakeTimers();
    clock = TestBed.inject(SteadyClock);
    truth = Date.UTC(2026, 0, 5);
    locate();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  const pass = (minutes: number) => {
    vi.advanceTimersByTime(minutes * minute);
    truth += minutes * minute;
  };
  const setClock = (minutes: number) => void vi.setSystemTime(Date.now() + minutes * minute);
  /** The counter stands still. */
  const sleep = (minutes: number) => {
    setClock(minutes);
    truth += minutes * minute;
  };
  const locate = (age = 0) => clock.bearOut(truth - age);
  const turnScreen = (isOff: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(isOff);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  // Android keeps the page awake, as if it were on the screen.
  const leaveApp = (inBackground: boolean) =>
    TestBed.inject(AppStateService).setDriverStatus({ inBackground });

  it.each([
    ['with its screen off', turnScreen],
    ['under another app', leaveApp],
  ])('counts the time that the phone sleeps %s, once a new position bears it out', (_, away) => {
    const stopwatch = clock.stopwatch();
    away(true);
    pass(1);
    sleep(10);
    away(false);
    locate(11 * minute);
    expect(stopwatch.now()).toBe(minute);
    locate(500);
    expect(Math.round(stopwatch.now() / minute)).toBe(11);
  });

  it.each([
    ['forward', 60],
    ['back', -60],
  ])('counts nothing for an hour by which somebody puts the clock %s', (_, minutes) => {
    const stopwatch = clock.stopwatch();
    setClock(minutes);
    leaveApp(true);
    setClock(minutes);
    pass(1);
    locate();
    leaveApp(false);
    expect(stopwatch.now()).toBe(minute);
    // It sleeps all the same.
    leaveApp(true);
    sleep(10);
    locate();
    expect(stopwatch.now()).toBe(11 * minute);
  });

  it('counts no sleep from before the start', () => {
    leaveApp(true);
    sleep(10);
    const stopwatch = clock.stopwatch();
    locate();
    pass(1);
    sleep(5);
    locate();
    expect(stopwatch.now()).toBe(6 * minute);
  });

  it('knows how long ago a stamp was taken and how far off a deadline is, whatever the phone is set to later', () => {
    const [accepted, end] = [clock.stamp().getTime(), clock.deadline(30 * minute)];
    setClock(60);
    pass(10);
    setClock(-120);
    expect([clock.since(accepted), clock.until(end)]).toEqual([10 * minute, 20 * minute]);
  });

  describe('after the app was started anew', () => {
    const restart = () => (clock = TestBed.runInInjectionContext(() => new SteadyClock()));

    beforeEach(() => TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ id: 7 })));

    it.each([
      ['forward before', [60, 0, 0]],
      ['back before', [-60, 0, 0]],
      ['forward after', [0, 60, 0]],
      ['back after', [0, -60, 0]],
      ['forward before and back after', [60, -60, 0]],
      ['forward before the job', [0, 0, 60]],
    ])('counts nothing for an hour by which the clock was put %s that', (_, [before, after, always]) => {
      setClock(always);
      locate();
      const accepted = clock.stamp().getTime();
      pass(1);
      setClock(before);
      // An app that goes on hears of it at once.
      locate();
      const arrived = clock.stamp().getTime();
      pass(1);
      restart();
      pass(1);
      locate();
      setClock(after);
      locate();
      pass(1);
      expect([clock.since(accepted), clock.since(arrived)]).toEqual([4 * minute, 3 * minute]);
    });

    it('counts what passed before also where the phone gives old positions', () => {
      locate();
      const arrived = clock.stamp().getTime();
      pass(10);
      restart();
      locate(10 * minute);
      pass(1);
      locate();
      expect(clock.since(arrived)).toBe(11 * minute);
      locate(10 * minute);
      expect(clock.since(arrived)).toBe(11 * minute);
    });

    it.each([
      ['there are none', () => undefined],
      ['they have their times from that clock', () => clock.bearOut(Date.now() - 100)],
      ['they are of another age', () => clock.bearOut(truth - 1024 * 7 * 24 * 60 * minute)],
    ])('goes by the clock as it stood at the launch, and not by the positions, where %s', (_, position) => {
      const arrived = clock.stamp().getTime();
      pass(1);
      restart();
      position();
      setClock(60);
      position();
      pass(1);
      expect(clock.since(arrived)).toBe(2 * minute);
    });
  });
});
