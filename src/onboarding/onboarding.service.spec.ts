import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { newSession, Session } from '../app/state/session';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import type { Fleet } from '../backoffice/model/fleet';
import { firstValue } from '../ui/streams';
import { OnboardingService } from './onboarding.service';

describe('OnboardingService', () => {
  const session: Session = {
    ...newSession,
    jwt: 'token',
    fleet: { fleetID: 7, urlAdminWS: 'https://fleet.example/AdminWS' } as Fleet,
  };
  const driver = {
    driverId: 31,
    fullName: 'Ann',
    mugshot: 'abc',
    documentOwnerVehiclesEx: [{ VehicleId: 1 }],
  };
  const alerts = { show: vi.fn(() => Promise.resolve({ closed: new Promise(() => undefined) })) };
  let state: AppStateService;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: AlertPresenterService, useValue: alerts },
      ],
    });
    state = TestBed.inject(AppStateService);
    state.setSession(session);
  });

  /** Asks for the driver; before the answer comes, `meanwhile` happens. */
  const getDriver = async (reply: object, meanwhile?: () => void) => {
    const result = firstValue(TestBed.inject(OnboardingService).getDriver(session));
    const { request, flush } = bound(
      TestBed.inject(HttpTestingController).expectOne('https://fleet.example/AdminWS?getDriver'),
    );
    meanwhile?.();
    flush(reply);
    return { request, driver: await result };
  };
  const bound = (call: ReturnType<HttpTestingController['expectOne']>) => ({
    request: call.request,
    flush: (reply: object) => call.flush(reply),
  });

  it('gives the driver and keeps what the record says', async () => {
    varyEnvironment({ siteId: '12' });
    const { request, ...answer } = await getDriver({ errorCode: 0, driver });
    expect(request.body).toEqual({ version: '2.0', wantMugshot: true, clientContext: 1 });
    expect(request.headers.get('Authorization')).toBe('Bearer token');
    expect(answer.driver).toEqual(driver);
    expect([state.onboardingDriver.value, state.onboardingVehicles.value]).toEqual([
      driver,
      driver.documentOwnerVehiclesEx,
    ]);
    expect(TestBed.inject(DeviceStoreService).user.value).toMatchObject({
      name: 'Ann',
      pictureUrl: 'data:image/jpeg;base64,abc',
    });
  });

  it.each<[string, object, (() => void)?]>([
    ['a refusal', { errorCode: 4, driver }],
    ['an answer that comes after the logout', { errorCode: 0, driver }, () => state.clearSession()],
  ])('keeps nothing of %s', async (_, reply, meanwhile) => {
    await getDriver(reply, meanwhile);
    expect([state.onboardingDriver.value, state.onboardingVehicles.value]).toEqual([null, null]);
  });

  it('keeps what the driver has changed since an answer was asked for', async () => {
    const service = TestBed.inject(OnboardingService);
    const http = TestBed.inject(HttpTestingController);
    await getDriver({ errorCode: 0, driver });
    await getDriver({ errorCode: 0, driver }, () =>
      service.changeDriver((known) => ({ ...known, dob: null })),
    );
    expect(state.onboardingDriver.value).toEqual({ ...driver, dob: null });

    service.updateDriver(session, { licenceAuthority: 'HDC' }).subscribe();
    service.changeDriver((known) => ({ ...known, email: 'a@b.c' }));
    http.expectOne('https://fleet.example/AdminWS?updateDriver').flush({ errorCode: 0, driver });
    expect(state.onboardingDriver.value).toEqual({
      ...driver,
      dob: null,
      email: 'a@b.c',
      licenceAuthority: 'HDC',
    });
  });

  it.each<[string, () => void]>([
    ['a logout', () => state.clearSession()],
    [
      'the login of another driver',
      () => {
        TestBed.inject(DeviceStoreService).setUser({ id: 32 });
        state.setSession({ jwt: 'other' });
      },
    ],
    ['the login to another fleet', () => state.setSession({ fleet: { fleetID: 8 } as Fleet })],
  ])('forgets the driver with %s', async (_, change) => {
    TestBed.inject(DeviceStoreService).setUser({ id: 31 });
    await getDriver({ errorCode: 0, driver });
    state.setSession({ urlDvla: 'https://registry.example' });
    expect(state.onboardingDriver.value).toEqual(driver);
    change();
    expect([state.onboardingDriver.value, state.onboardingVehicles.value]).toEqual([null, null]);
  });

  it('leaves one alert open, however often the tasks cannot be had', async () => {
    state.clearSession();
    const service = TestBed.inject(OnboardingService);
    await service.getAllTasks();
    const tasks = await service.getAllTasks();
    expect(tasks.map(({ id }) => id)).toEqual(['0', '1', '3']);
    expect(alerts.show).toHaveBeenCalledExactlyOnceWith({ message: 'error.genericOnboarding' });
  });
});
