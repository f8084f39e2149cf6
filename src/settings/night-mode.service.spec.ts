import { TestBed } from '@angular/core/testing';

import { DeviceStoreService } from '../app/state/device-store.service';
import { LocationProvider } from '../location/location-provider';
import { AppTheme } from './model/app-theme';
import { NightModePreference } from './model/night-mode-preference';
import { NightModeService } from './night-mode.service';
import { showStoredLook } from './stored-look';

describe('NightModeService', () => {
  const getCurrentPosition = vi.fn((): Promise<object | null> => Promise.resolve(null));
  const isDark = () => document.body.classList.contains('dark');

  async function start(time: string, place: object | null = null): Promise<NightModeService> {
    // Clock and position have to be set before the service is created and started, since it works
    // from both.
    vi.setSystemTime(new Date(time));
    getCurrentPosition.mockResolvedValue(place);
    const service = TestBed.inject(NightModeService);
    await service.onReady();
    // Moves the clock by nothing, but lets pending promises and timers that are already due run,
    // so that a position can take effect before the test looks.
    await vi.advanceTimersByTimeAsync(0);
    return service;
  }

  beforeEach(() => {
    vi.useFakeTimers();
    // Daylight is kept in localStorage, so without this a place from one case could decide the
    // next.
    localStorage.clear();
    TestBed.configureTestingModule({
      providers: [{ provide: LocationProvider, useValue: { getCurrentPosition } }],
    });
  });
  afterEach(() => {
    // Ends the following of the sun, and with it the service's timer, while the fake clock is
    // still in place.
    TestBed.inject(NightModeService).currentStyle = NightModePreference.ALWAYS_OFF;
    vi.useRealTimers();
    localStorage.clear();
  });

  const losAngeles = { latitude: 34, longitude: -118.2 };
  const sydney = { latitude: -33.9, longitude: 151.2 };
  // The times are in UTC. The afternoon case, 01:00 on 22 June, is 18:00 on 21 June in Los
  // Angeles, so the sunrise that counts belongs to the date before. In the polar night there is no
  // sunrise: daylightAt gives [0, 0], and with a length of 0 isDay is false at any hour.
  it.each<[string, string, object | null, boolean]>([
    ['noon without a position', '2024-06-21T12:00:00Z', null, false],
    ['an evening without a position', '2024-06-21T21:00:00Z', null, true],
    ['noon in Los Angeles', '2024-06-21T20:00:00Z', losAngeles, false],
    ['an afternoon there, on the next date of Greenwich', '2024-06-22T01:00:00Z', losAngeles, false],
    ['a night there, by day in Greenwich', '2024-06-21T10:00:00Z', losAngeles, true],
    ['a morning in Sydney, on the last date of Greenwich', '2024-06-20T23:00:00Z', sydney, false],
    ['a night in Sydney, by day in Greenwich', '2024-06-21T12:00:00Z', sydney, true],
    ['a polar night', '2024-12-21T11:00:00Z', { latitude: 78, longitude: 15 }, true],
  ])('knows %s', async (_what, time, place, dark) => {
    await start(time, place);
    expect(isDark()).toBe(dark);
    // The next launch begins as this one ended, before there is a position.
    document.body.classList.toggle('dark', !dark);
    // The class has just been flipped to the wrong state, so the check passes only if
    // showStoredLook sets it right.
    showStoredLook(null);
    expect(isDark()).toBe(dark);
  });

  it('follows the sun until the driver decides otherwise', async () => {
    const service = await start('2024-06-21T20:00:00Z');
    const themes: AppTheme[] = [];
    service.currentThemeObservable.subscribe((theme) => themes.push(theme));
    // Takes the clock from 20:00 to 20:45 without a position. Dark has to fall in between, and be
    // emitted once.
    await vi.advanceTimersByTimeAsync(45 * 60_000);
    expect(themes).toEqual([AppTheme.LIGHT, AppTheme.DARK]);

    service.currentStyle = NightModePreference.ALWAYS_OFF;
    await vi.advanceTimersByTimeAsync(5 * 60_000);
    expect(themes).toEqual([AppTheme.LIGHT, AppTheme.DARK, AppTheme.LIGHT]);
    // With a fixed choice there is no sun to follow, so no timer may be left running.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('begins with what the driver has stored', async () => {
    // Stored before the start, because onReady reads it. Noon without a position would be light,
    // so the dark look can come only from this choice.
    TestBed.inject(DeviceStoreService).setDevicePreferences({ theme: NightModePreference.ALWAYS_ON });
    const service = await start('2024-06-21T12:00:00Z');
    expect(service.currentStyle).toBe(NightModePreference.ALWAYS_ON);
    expect(isDark()).toBe(true);
  });
});
