import { TestBed } from '@angular/core/testing';

import type { Fleet } from '../../backoffice/model/fleet';
import type { ActiveJob } from '../../jobs/model/active-job';
import { SESSION_REPLAY } from '../../platform/session-replay';
import { DeviceDetailsService } from '../device/device-details.service';
import { AppStateService } from '../state/app-state.service';
import type { DevicePreferences } from '../state/device-preferences';
import { DeviceStoreService } from '../state/device-store.service';
import { varyEnvironment } from '../state/testing/vary-environment';
import { NpsSurveyService } from './nps-survey.service';

describe('NpsSurveyService', () => {
  const client = { start: vi.fn(), identify: vi.fn(), trackEvent: vi.fn() };
  const appVersionNumber = vi.fn(() => Promise.resolve('2.64.0'));
  const fleet: Fleet = { fleetID: 101, fleetName: 'City Cars', fleetURL: '' };
  const now = new Date(2026, 2, 20, 12, 30);
  let store: DeviceStoreService;
  let survey: NpsSurveyService;

  beforeEach(() => {
    vi.clearAllMocks();
    vi.useFakeTimers({ now });
    TestBed.configureTestingModule({
      providers: [
        { provide: SESSION_REPLAY, useValue: client },
        {
          provide: DeviceDetailsService,
          useValue: {
            get appVersionNumber() {
              return appVersionNumber();
            },
          },
        },
      ],
    });
    store = TestBed.inject(DeviceStoreService);
    survey = TestBed.inject(NpsSurveyService);
  });
  afterEach(() => vi.restoreAllMocks());

  function endJob(): void {
    store.setActiveJob({ id: 1 } as ActiveJob);
    store.clearActiveJob();
  }
  const dayOfMarch = (day: number) => new Date(2026, 2, day, 12, 30).getTime();

  it('waits with the first survey, then longer with each next one, to the same time of day', () => {
    varyEnvironment({ production: true });
    const random = vi.spyOn(Math, 'random').mockReturnValue(0.9999);
    survey.onReady();
    // The clocks change in between.
    expect(store.nextNpsSurveyTime.value).toBe(dayOfMarch(20 + 30));
    random.mockReturnValue(0);
    survey.onReady();
    expect(store.nextNpsSurveyTime.value).toBe(dayOfMarch(20 + 30));
    expect(survey.genNextDisplaySurveyTime()).toBe(dayOfMarch(20 + 14));
  });

  it.each<[string, Partial<DevicePreferences> | null, number]>([
    ['minutes in place of days', null, 7],
    ['its own range', { minFirstNpsSurveyFormPacingTime: 3, maxFirstNpsSurveyFormPacingTime: 3 }, 3],
    ['no wait at all', { enableNpsSurveyFormPacing: false }, 0],
  ])('gives a test build %s', (_, preferences, minutes) => {
    varyEnvironment({ production: false });
    vi.spyOn(Math, 'random').mockReturnValue(0);
    if (preferences) {
      store.setDevicePreferences(preferences);
    }
    expect(survey.genNextDisplaySurveyTime()).toBe(now.getTime() + minutes * 60_000);
  });

  it('is due from the stored time on, for a driver who has had a job', async () => {
    varyEnvironment({ production: true, sessionReplayAppId: 'org/app' });
    store.setNextNpsSurveyTime(now.getTime() + 1);
    await expect(survey.shouldShowSurveyForm()).resolves.toBe(false);
    expect(client.start).not.toHaveBeenCalled();

    endJob();
    await expect(survey.shouldShowSurveyForm()).resolves.toBe(false);
    vi.setSystemTime(now.getTime() + 1);
    await expect(survey.shouldShowSurveyForm()).resolves.toBe(true);
    expect(client.start).toHaveBeenCalledExactlyOnceWith('org/app', expect.stringContaining('type=password'));

    appVersionNumber.mockRejectedValueOnce(new Error('no such service'));
    await expect(survey.shouldShowSurveyForm()).resolves.toBe(false);
  });

  it('tells the session replay who the driver is, and the score', async () => {
    varyEnvironment({ sessionReplayAppId: 'org/app' });
    survey.sendEvent(3);
    endJob();
    await survey.shouldShowSurveyForm();
    expect(client.identify).not.toHaveBeenCalled();
    expect(client.trackEvent.mock.calls).toEqual([['appVersion', { value: '2.64.0' }]]);
    survey.sendEvent(4);
    const date = now.toISOString();
    expect(client.trackEvent).toHaveBeenLastCalledWith('nps-recmnd-score', { score: 4, date });

    store.setUser({ id: 7, name: 'Ann' });
    TestBed.inject(AppStateService).setSession({ fleet });
    client.trackEvent.mockClear();
    await survey.shouldShowSurveyForm();
    survey.sendEvent(9);
    expect(client.identify).toHaveBeenCalledExactlyOnceWith('7', {
      name: 'Ann',
      fleetID: 101,
      fleetName: 'City Cars',
      fleetSystemID: '',
      taxiNo: '',
      appVersion: '2.64.0',
    });
    expect(client.trackEvent.mock.calls).toEqual([
      ['userID', { value: '7' }],
      ['fleetID', { value: 101 }],
      ['fleetName', { value: 'City Cars' }],
      ['appVersion', { value: '2.64.0' }],
      ['nps-recmnd-score', { score: 9, date, id: '7', name: 'Ann', fleetID: 101, fleetName: 'City Cars' }],
    ]);
  });
});
