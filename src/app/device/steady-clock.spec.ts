import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { AppBackgroundCoreService } from './app-background-core.service';
import { SteadyClock } from './steady-clock';

describe('SteadyClock', () => {
  const minute = 60_000;
  const inBackground = new BehaviorSubject<boolean | null>(null);
  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [{ provide: AppBackgroundCoreService, useValue: { inBackground } }],
    });
  });
  afterEach(() => void vi.useRealTimers());

  /** The phone's clock goes on, and nothing else. */
  const sleep = () => vi.setSystemTime(Date.now() + 10 * minute);
  const turnScreen = (isOff: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(isOff);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  // Android keeps the page awake, as if it were on the screen.
  const leaveApp = (isLeft: boolean) => inBackground.next(isLeft);

  it.each([
    ['with its screen off', turnScreen],
    ['under another app', leaveApp],
  ])('counts the time that the phone sleeps %s, and none that is set while the app is on it', (_, away) => {
    const clock = TestBed.inject(SteadyClock);
    const start = clock.now();
    const passed = () => clock.now() - start;
    vi.setSystemTime(Date.now() + 60 * minute);
    vi.advanceTimersByTime(minute);
    expect(passed()).toBe(minute);
    away(true);
    sleep();
    away(false);
    expect(passed()).toBe(11 * minute);
    vi.setSystemTime(Date.now() - 60 * minute);
    expect(passed()).toBe(11 * minute);
  });
});
