import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, EMPTY } from 'rxjs';

import type { DriverConfig } from '../../dispatch/model/driver-config';
import { Platform } from '../../platform/platform';
import { Sounds } from '../../platform/sounds';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { AlertSoundKey, AlertSoundService } from './alert-sound.service';
import { AppBackgroundCoreService } from './app-background-core.service';

describe('AlertSoundService', () => {
  const inBackground = new BehaviorSubject(false);
  const sounds = {
    preload: vi.fn(() => Promise.resolve()),
    play: vi.fn((_key: string) => Promise.resolve()),
    loop: vi.fn((_key: string) => Promise.resolve()),
    stop: vi.fn((_key: string) => Promise.resolve()),
  };

  function start(platform: Partial<Platform> = {}): AlertSoundService {
    TestBed.configureTestingModule({
      providers: [
        { provide: Platform, useValue: platform },
        { provide: Sounds, useValue: sounds },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
      ],
    });
    const service = TestBed.inject(AlertSoundService);
    service.onReady();
    vi.clearAllMocks();
    const config = { playMailMessageChime: true, jobConfig: { playJobOfferChime: true } };
    TestBed.inject(AppStateService).setSession({ driverConfig: config as DriverConfig });
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    return service;
  }

  it.each<{ key: AlertSoundKey; loops: boolean; activeJob?: object }>([
    { key: 'jobOfferAlertSound', loops: true, activeJob: {} },
    { key: 'chatAlertSound', loops: true },
    { key: 'chatAlertSound', loops: false, activeJob: {} },
    { key: 'genericAlert', loops: false },
  ])('sounds $key until it is stopped: $loops', async ({ key, loops, activeJob = null }) => {
    TestBed.overrideProvider(DeviceStoreService, {
      useValue: { activeJob: { value: activeJob }, jobHandover: EMPTY, devicePreferences: {} },
    });
    const service = start();
    expect((await service.play(key))?.loop ?? false).toBe(loops);
    expect(sounds[loops ? 'loop' : 'play']).toHaveBeenCalledExactlyOnceWith(key);
  });

  it('ends every loop with the shift', async () => {
    const service = start();
    await service.play('jobOfferAlertSound');
    await service.play('genericAlert');
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: false });
    expect(sounds.stop.mock.calls).toEqual([['jobOfferAlertSound']]);
  });

  it.each([
    { isIos: true, played: 0, path: 'file://assets/audio/got-it-done.mp3' },
    { isAndroid: true, played: 1, path: false },
  ])('leaves the background of an iPhone to its notices: $played', async ({ played, path, ...platform }) => {
    const service = start(platform);
    inBackground.next(true);
    await service.play('genericAlert');
    expect(sounds.play).toHaveBeenCalledTimes(played);
    expect(service.getPath('chatAlertSound')).toBe(path);
  });
});
