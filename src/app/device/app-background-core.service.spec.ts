import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';

import { AppVisibility } from '../../platform/app-visibility';
import { BackgroundMode } from '../../platform/background-mode';
import { BackgroundStateService } from '../../platform/background-state.service';
import { Platform } from '../../platform/platform';
import { AppStateService } from '../state/app-state.service';
import { AppBackgroundCoreService } from './app-background-core.service';

describe('AppBackgroundCoreService', () => {
  const isPaused = new Subject<boolean>();
  const nativeAnswer = vi.fn<() => Promise<boolean | null>>();
  const mode = {
    isActive: new Subject<boolean>(),
    enable: vi.fn(() => Promise.resolve()),
    disable: vi.fn(() => Promise.resolve()),
    keepPageAwake: vi.fn(() => Promise.reject(new Error('no such plugin'))),
  };
  let appState: AppStateService;
  let core: AppBackgroundCoreService;

  function start(platform = { isDevice: true, isAndroid: true }): void {
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: Platform, useValue: platform },
        { provide: AppVisibility, useValue: { isPaused } },
        { provide: BackgroundMode, useValue: mode },
        { provide: BackgroundStateService, useValue: { isInBackground: nativeAnswer } },
      ],
    });
    appState = TestBed.inject(AppStateService);
    core = TestBed.inject(AppBackgroundCoreService);
    core.onReady();
    appState.setSession({ jwt: 'token' });
    appState.setDriverStatus({ isSignedOn: true });
  }

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    nativeAnswer.mockResolvedValue(false);
  });

  it('believes whichever source last reported a change', async () => {
    start();
    expect(core.inBackground.value).toBeNull();
    await vi.advanceTimersByTimeAsync(3000);
    expect(core.inBackground.value).toBe(false);

    isPaused.next(true);
    expect(core.inBackground.value).toBe(true);
    expect(appState.driverStatus.value.inBackground).toBe(true);
    // The native layer says what it said before.
    await vi.advanceTimersByTimeAsync(9000);
    expect(core.inBackground.value).toBe(true);

    nativeAnswer.mockResolvedValue(true);
    await vi.advanceTimersByTimeAsync(3000);
    nativeAnswer.mockResolvedValue(null);
    await vi.advanceTimersByTimeAsync(3000);
    expect(core.inBackground.value).toBe(true);
    // The page has slept through the driver's return.
    nativeAnswer.mockResolvedValue(false);
    await vi.advanceTimersByTimeAsync(3000);
    expect(core.inBackground.value).toBe(false);
  });

  it('asks the phone one question at a time, and none after the shift', async () => {
    start();
    nativeAnswer.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 2500, null)));
    await vi.advanceTimersByTimeAsync(11_000);
    expect(nativeAnswer).toHaveBeenCalledTimes(2);

    appState.setDriverStatus({ isSignedOn: false });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(nativeAnswer).toHaveBeenCalledTimes(2);
  });

  it('keeps an Android phone at work from login to logout, and hears of its driver after that, too', () => {
    start();
    expect(mode.enable).toHaveBeenCalledOnce();
    mode.disable.mockClear();
    isPaused.next(true);
    appState.clearSession();
    expect(mode.disable).toHaveBeenCalledOnce();
    expect(core.inBackground.value).toBe(true);
    isPaused.next(false);
    expect(core.inBackground.value).toBe(false);
  });

  it('never counts a browser as being in the background', async () => {
    start({ isDevice: false, isAndroid: false });
    isPaused.next(true);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(core.inBackground.value).toBeNull();
    expect(nativeAnswer).not.toHaveBeenCalled();
  });
});
