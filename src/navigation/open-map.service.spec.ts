import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { AlertButton, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { NavigationApp } from '../jobcard/model/navigation-app';
import { NavigationLauncher } from '../platform/navigation-launcher';
import { OpenMapService } from './open-map.service';

const { ALWAYS_ASK, APPLE_MAPS, GOOGLE_MAPS, WAZE } = NavigationApp;

describe('OpenMapService', () => {
  // Shared by the tests and not reset between them, so a test that depends on the stored choice
  // has to set it first.
  const preferences = new BehaviorSubject<{ navigationApp: NavigationApp | null } | null>(null);
  const launcher = { installedApps: vi.fn(), displayName: String, drive: vi.fn() };
  const alerts = { choose: vi.fn(), ask: vi.fn(), toast: vi.fn() };
  // Plays the driver's answer: runs the handler of the button with that role, as the choice is
  // stored there, then resolves with the role. No button has the role 'job-offer', so that answer
  // stores nothing.
  const answer =
    (role: string) =>
    ({ buttons }: { buttons: AlertButton[] }) => {
      void buttons.find((button) => button.role === role)?.handler?.({});
      return Promise.resolve({ role });
    };

  beforeEach(() => {
    // Clears recorded calls and prepared answers, since the mocks outlive a single test and the
    // call counts below start from zero.
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: NavigationLauncher, useValue: launcher },
        { provide: AlertPresenterService, useValue: alerts },
        {
          provide: DeviceStoreService,
          useValue: {
            devicePreferences: preferences,
            setDevicePreferences: preferences.next.bind(preferences),
          },
        },
      ],
    });
  });
  afterEach(() => vi.restoreAllMocks());

  // In the row that remembers an app, nothing is stored and two apps are installed, so the driver
  // picks GOOGLE_MAPS; 'confirm' then runs the handler that stores it, and it opens. With 'cancel'
  // the picked app opens as well, but ALWAYS_ASK is stored.
  it.each([
    // Stored, installed, picked, answer; opened, stored afterwards
    ['opens the stored app at once', WAZE, [GOOGLE_MAPS, WAZE], null, null, WAZE, WAZE],
    ['opens the only app without a question', null, [WAZE], null, null, WAZE, null],
    ['remembers an app', null, [GOOGLE_MAPS, WAZE], GOOGLE_MAPS, 'confirm', GOOGLE_MAPS, GOOGLE_MAPS],
    [
      'remembers that the driver wants to be asked',
      null,
      [GOOGLE_MAPS, WAZE],
      WAZE,
      'cancel',
      WAZE,
      ALWAYS_ASK,
    ],
    ['only asks for the app from then on', ALWAYS_ASK, [GOOGLE_MAPS, WAZE], WAZE, null, WAZE, ALWAYS_ASK],
    [
      'asks anew when the stored app is gone',
      WAZE,
      [APPLE_MAPS, GOOGLE_MAPS],
      APPLE_MAPS,
      'confirm',
      APPLE_MAPS,
      APPLE_MAPS,
    ],
    ['opens nothing when the driver picks none', null, [GOOGLE_MAPS, WAZE], undefined, null, null, null],
    ['opens nothing over a job offer', null, [GOOGLE_MAPS, WAZE], WAZE, 'job-offer', null, null],
  ])('%s', async (_, stored, installed, picked, role, opened, storedAfter) => {
    preferences.next({ navigationApp: stored });
    launcher.installedApps.mockResolvedValue(installed);
    alerts.choose.mockResolvedValue(picked);
    alerts.ask.mockImplementation(answer(role ?? ''));
    await TestBed.inject(OpenMapService).navigate(() => ({ latitude: 51.5, longitude: -0.12 }));
    expect(launcher.drive.mock.calls).toEqual(opened ? [[opened, 51.5, -0.12]] : []);
    // Null and undefined differ here: a null pick means that the list must not be shown, while
    // undefined means that it was shown and the driver took nothing. A null role likewise means no
    // question about remembering.
    expect([alerts.choose.mock.calls.length, alerts.ask.mock.calls.length]).toEqual([
      picked === null ? 0 : 1,
      role === null ? 0 : 1,
    ]);
    expect(preferences.value?.navigationApp).toBe(storedAfter);
  });

  // The latitude changes from 51.5 to 52 while the list is open. Expecting 52 proves that the
  // place is read after the choice; read before it, the launcher would get 51.5.
  it('leads to the place that it is to be once the driver has chosen', async () => {
    let latitude = 51.5;
    preferences.next({ navigationApp: ALWAYS_ASK });
    launcher.installedApps.mockResolvedValue([GOOGLE_MAPS, WAZE]);
    alerts.choose.mockImplementation(() => {
      latitude = 52;
      return Promise.resolve(WAZE);
    });
    await TestBed.inject(OpenMapService).navigate(() => ({ latitude, longitude: 0 }));
    expect(launcher.drive).toHaveBeenCalledExactlyOnceWith(WAZE, 52, 0);
  });

  // The stored choice needs no setting: with nothing installed, a stored app is not valid and
  // ALWAYS_ASK leads to the list, so either way the selection throws before it asks.
  it('tells the driver when there is no app', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    launcher.installedApps.mockResolvedValue([]);
    await TestBed.inject(OpenMapService).navigate(() => ({ latitude: 51.5, longitude: -0.12 }));
    expect(alerts.toast).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ message: 'openMap.noApps' }),
    );
  });
});
