/*
 * Runs the launch against stubs for storage, texts, services and splash screen, with the real
 * router and session state. Each test bends one stub, by a promise that hangs or rejects, and
 * checks how far the launch gets: whether a page was opened, what was reported and how often the
 * splash screen was hidden.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { EMPTY } from 'rxjs';

import type { Fleet } from '../backoffice/model/fleet';
import { SplashScreen } from '../platform/splash-screen';
import { LaunchService } from './launch.service';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';
import { StartupService } from './startup.service';
import { Texts } from './texts';

describe('LaunchService', () => {
  const splashScreen = { hide: vi.fn(() => Promise.resolve()) };
  const errors = { handleError: vi.fn() };
  // The user's id 5 is the first half of the pair that the job is claimed with below.
  const deviceStore = {
    loadFromStore: vi.fn(),
    watchChanges: vi.fn(),
    claimActiveJob: vi.fn(),
    activeJob: {},
    jobHandover: EMPTY,
    devicePreferences: {},
    user: { value: { id: 5 } },
  };
  const startup = { onReady: vi.fn() };

  beforeEach(() => {
    // The splash limit and the pauses between storage attempts run on timers, which the tests move
    // by hand.
    vi.useFakeTimers();
    // Return values set in one test, such as a hanging onReady, must not reach the next.
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', children: [] }]),
        { provide: SplashScreen, useValue: splashScreen },
        { provide: ErrorHandler, useValue: errors },
        { provide: DeviceStoreService, useValue: deviceStore },
        { provide: Texts, useValue: { load: () => Promise.resolve(), loadAll: () => Promise.resolve() } },
        { provide: StartupService, useValue: startup },
      ],
    });
  });

  it('opens the first page, which needs the stored state, only once that is known', async () => {
    let loaded!: () => void;
    deviceStore.loadFromStore.mockReturnValue(new Promise<void>((resolve) => (loaded = resolve)));
    const launched = TestBed.inject(LaunchService).launch();
    // One second is well under the splash limit of ten, so the single hide counted at the end is
    // the launch's own last step.
    await vi.advanceTimersByTimeAsync(1000);
    expect(TestBed.inject(Router).navigated).toBe(false);
    expect(startup.onReady).not.toHaveBeenCalled();

    loaded();
    await launched;
    expect(TestBed.inject(Router).navigated).toBe(true);
    expect(startup.onReady).toHaveBeenCalled();
    expect(splashScreen.hide).toHaveBeenCalledOnce();
  });

  it('keeps asking for what is stored: without it, a driver on a job would find none', async () => {
    deviceStore.loadFromStore
      .mockRejectedValueOnce(new Error('disk'))
      .mockRejectedValueOnce(new Error('disk'));
    const launch = TestBed.inject(LaunchService);
    const launched = launch.launch();
    // Moving by 0 ms lets the first rejection come through without starting a second attempt.
    await vi.advanceTimersByTimeAsync(0);
    expect(launch.isStorageFailing()).toBe(true);
    // The splash screen goes at the first failure already, though no page is open yet.
    expect(splashScreen.hide).toHaveBeenCalledOnce();
    expect(TestBed.inject(Router).navigated).toBe(false);

    // Two failures cost the first two pauses, 1000 and 2500 ms; the third attempt succeeds.
    await vi.advanceTimersByTimeAsync(3500);
    await launched;
    expect(launch.isStorageFailing()).toBe(false);
    // Both attempts failed, but only the first failure is reported.
    expect(errors.handleError.mock.calls).toEqual([[new Error('disk')]]);
    expect(TestBed.inject(Router).navigated).toBe(true);
  });

  it('opens the stored job to its own driver alone', async () => {
    await TestBed.inject(LaunchService).launch();
    // The launch has set a session by now, but one without a token claims nothing.
    expect(deviceStore.claimActiveJob).not.toHaveBeenCalled();
    const fleet = { fleetID: 7 } as Fleet;
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet });
    // From outside in: the calls, the arguments of the one call, and the pair of driver 5 and
    // fleet 7.
    expect(deviceStore.claimActiveJob.mock.calls).toEqual([[[5, 7]]]);
    // The token stays in the session, so losing the fleet still leads to a claim, now with null.
    TestBed.inject(AppStateService).setSession({ fleet: null });
    expect(deviceStore.claimActiveJob).toHaveBeenLastCalledWith(null);
  });

  it('goes on when the services fail', async () => {
    startup.onReady.mockRejectedValue(new Error('services'));
    await TestBed.inject(LaunchService).launch();
    expect(errors.handleError.mock.calls).toEqual([[new Error('services')]]);
    expect(TestBed.inject(Router).navigated).toBe(true);
    expect(splashScreen.hide).toHaveBeenCalledOnce();
  });

  it('takes the splash screen away when a service hangs, and keeps no shift waiting for that', async () => {
    startup.onReady.mockReturnValue(new Promise(() => undefined));
    const launch = TestBed.inject(LaunchService);
    // Not awaited, since this launch cannot end while onReady hangs.
    void launch.launch();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(splashScreen.hide).toHaveBeenCalledOnce();
    // Resolves because the start is announced right after onReady is called, before its promise is
    // awaited.
    await launch.started;
  });
});
