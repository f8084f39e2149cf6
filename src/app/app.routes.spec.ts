import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';

import { DriverAccountStatus, Fleet } from '../backoffice/model/fleet';
import { LoginService } from '../login/login.service';
import { AlertPresenterService } from './alerts/alert-presenter.service';
import { routes } from './app.routes';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';
import type { EnvironmentSettings } from './state/environment-settings';
import type { Session } from './state/session';
import { varyEnvironment } from './state/testing/vary-environment';
import { Texts } from './texts';

const fleet = { fleetID: 7, fleetName: 'City Cars' } as Fleet;
const loggedIn: Partial<Session> = { jwt: 'token', fleet, driverStatus: DriverAccountStatus.ACTIVE };
const fleetBuild: Partial<EnvironmentSettings> = { fleetName: 'City Cars', siteId: '12' };

describe('the routes', () => {
  const alerts = { show: vi.fn(() => Promise.resolve()) };
  let state: AppStateService;
  let store: DeviceStoreService;

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideRouter(routes),
        provideTranslateService(),
        { provide: AlertPresenterService, useValue: alerts },
        { provide: LoginService, useValue: { logout: () => Promise.resolve(state.clearSession()) } },
      ],
    });
    state = TestBed.inject(AppStateService);
    store = TestBed.inject(DeviceStoreService);
  });

  async function open(address: string): Promise<string> {
    const router = TestBed.inject(Router);
    await router.navigateByUrl(address);
    return router.url;
  }

  it.each<[string, string, Partial<Session> | null, string]>([
    ['a driver who is not logged in', '/', null, '/login'],
    ['a driver who is not logged in', '/history', null, '/login'],
    ['a driver who is not logged in', '/new/signup/verify', null, '/new/signup/verify'],
    ['a newcomer', AppRoute.Signup, null, '/signup/phone'],
    ['a driver without a password', AppRoute.ResetPassword, null, '/password/phone'],
    ['a driver', '/', loggedIn, '/home'],
    ['a driver', '/messages', loggedIn, '/dispatch'],
    ['a driver whose job has gone', '/home/job/4711/pay/signature', loggedIn, '/home'],
    [
      'a driver whose phone number is not confirmed',
      '/home',
      { ...loggedIn, driverStatus: DriverAccountStatus.REGISTERED },
      '/signup/phone/confirm',
    ],
    ['a driver without a fleet, later on', '/home', { ...loggedIn, fleet: null }, '/home'],
  ])('lead %s from %s on', async (_, address, session, end) => {
    if (session) {
      state.setSession(session);
    }
    expect(await open(address)).toBe(end);
  });

  it('ask a driver without a fleet for an invite code after the login', async () => {
    await open(AppRoute.Login);
    state.setSession({ ...loggedIn, fleet: null });
    expect(await open(AppRoute.Home)).toBe(AppRoute.Invite);
  });

  it('begin with the registration in a build for one fleet, and with the login once an account is kept', async () => {
    varyEnvironment(fleetBuild);
    expect(await open('/')).toBe('/new/signup');
    store.setUser({ id: 5 });
    expect(await open('/history')).toBe('/new/login');
  });

  it.each(['/login', '/new/login', AppRoute.NewUiForgottenPassword, AppRoute.PhoneEnter])(
    'lead home from a shift in place of %s, where the browser’s back button leads',
    async (page) => {
      state.setSession(loggedIn);
      state.setDriverStatus({ isSignedOn: true });
      await open(AppRoute.Settings);
      expect(await open(page)).toBe('/home');
    },
  );

  it('log out whoever belongs to another fleet than a locked phone', async () => {
    state.setSession(loggedIn);
    store.setLockdownDetails({ fleetID: 7, fleetName: 'City Cars', vehicleID: 1 });
    expect(await open(AppRoute.Home)).toBe('/home');
    await open(AppRoute.Settings);

    store.setLockdownDetails({ fleetID: 8, fleetName: 'Harbour Taxis', vehicleID: 1 });
    expect(await open(AppRoute.Home)).toBe('/login');
    expect(alerts.show).toHaveBeenCalledOnce();
    expect(state.isLoggedOn.value).toBe(false);
  });

  it('open no page but the first before all texts are there', async () => {
    let loaded!: () => void;
    const texts = new Promise<void>((resolve) => (loaded = resolve));
    vi.spyOn(TestBed.inject(Texts), 'loadAll').mockReturnValue(texts);
    expect(await open(AppRoute.Login)).toBe('/login');
    const opened = open(AppRoute.Lockdown);
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(TestBed.inject(Router).url).toBe('/login');
    loaded();
    expect(await opened).toBe('/lockdown');
  });

  it('serve every address that the app leads to', async () => {
    state.setSession(loggedIn);
    const withParameters: Partial<Record<AppRoute, string>> = {
      [AppRoute.JobStart]: '/4711',
      [AppRoute.VerifyCode]: '/07700900123',
      [AppRoute.NewPassword]: '/07700900123/4711',
      [AppRoute.NewUiForgottenPasswordVerify]: '/07700900123',
      [AppRoute.NewUiForgottenPasswordReset]: '/07700900123/4711',
    };
    const withoutPage = [AppRoute.GoBack, AppRoute.FeesPayment, AppRoute.Ratings];
    for (const route of Object.values(AppRoute).filter((route) => !withoutPage.includes(route))) {
      await expect(open(route + (withParameters[route] ?? '')), route).resolves.toBeTruthy();
    }
  });
});
