import { TestBed } from '@angular/core/testing';
import type { AlertButton, AlertOptions } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { Observable, of, throwError } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { StoredUser } from '../app/state/stored-records';
import english from '../assets/i18n/en.json';
import { HandledError } from '../backoffice/errors';
import type { Fleet } from '../backoffice/model/fleet';
import { SignOnControl } from '../signon/sign-on-control';
import { AttentionCall } from './attention-call';
import { JwtManagerService } from './jwt-manager.service';
import { LoginService } from './login.service';

const minute = 60_000;
const now = Date.UTC(2026, 0, 5, 8);

/** A token that ends so many minutes from now. */
function tokenFor(minutes: number): string {
  const payload = JSON.stringify({ name: 'Zoë ÿ?>', exp: now / 1000 + minutes * 60 });
  const bytes = String.fromCharCode(...new TextEncoder().encode(payload));
  return `head.${btoa(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')}.sign`;
}

describe('JwtManagerService', () => {
  const ann: StoredUser = { id: 5, name: 'Ann', pictureUrl: null, phoneNo: '07700900123' };
  const loginService = {
    user: { value: ann },
    login: vi.fn((..._args: unknown[]): Observable<void> => of(undefined)),
    logout: vi.fn((_force: boolean) => Promise.resolve()),
  };
  const signOnControl = {
    signOn: vi.fn((): Observable<unknown> => of({})),
    signOff: vi.fn(() => Promise.resolve()),
  };

  const callForAttention = vi.fn(() => Promise.resolve());

  let state: AppStateService;
  let shown: AlertOptions[];
  /** What the alert says below its title. */
  let message: HTMLElement;

  // The alerts load it when they first need it, which takes real time.
  beforeAll(() => import('../app/alerts/overlay-controllers'));
  beforeEach(() => {
    vi.useFakeTimers({ now });
    vi.clearAllMocks();
    shown = [];
    message = document.createElement('p');
    const alert = {
      style: {},
      present: () => Promise.resolve(),
      onWillDismiss: () => new Promise(() => undefined),
      onDidDismiss: () => new Promise(() => undefined),
      querySelector: () => message,
    };
    const create = (options: AlertOptions) => {
      // Behind another app, no alert would come that the driver could be called after.
      expect(callForAttention).toHaveBeenCalledOnce();
      shown.push(options);
      return Promise.resolve(alert);
    };
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: LoginService, useValue: loginService },
        { provide: SignOnControl, useValue: signOnControl },
        { provide: AttentionCall, useValue: { callForAttention } },
        { provide: AlertController, useValue: { create } },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
    state = TestBed.inject(AppStateService);
    TestBed.inject(JwtManagerService).onReady();
  });

  const logIn = (minutes: number) =>
    state.setSession({ jwt: tokenFor(minutes), fleet: { fleetID: 7 } as Fleet });
  const settle = () => vi.advanceTimersByTimeAsync(10);
  /** In one go: to wait for the machine after each minute of a month can take one. */
  const pass = (minutes: number) => {
    vi.advanceTimersByTime(minutes * minute);
    return settle();
  };
  const hasToken = () => state.isLoggedOn.value;
  /** Gives false when the alert stays open. */
  const tap = async (button: 'Logout' | 'Confirm', password = 'secret') => {
    const buttons = shown[0].buttons as AlertButton[];
    const result = buttons.find(({ text }) => text === button)?.handler?.({ password });
    await settle();
    return result;
  };

  it.each([60, 60 * 24 * 31])('asks 5 minutes before a token of %i minutes ends', async (minutes) => {
    logIn(minutes);
    await pass(minutes - 5.1);
    expect(shown).toHaveLength(0);
    await pass(0.1);
    expect(shown).toMatchObject([{ header: 'Session Expired', inputs: [{ value: '' }] }]);
    expect(signOnControl.signOff).not.toHaveBeenCalled();

    await pass(4.9);
    expect(hasToken()).toBe(true);
    await pass(0.1);
    expect(hasToken()).toBe(false);
    expect(state.session.value?.fleet?.fleetID).toBe(7);
  });

  it('takes a new padding at once, and the remembered password', async () => {
    const store = TestBed.inject(DeviceStoreService);
    store.setRememberUserPassword(true);
    store.setStoredPassword('secret');
    logIn(60);
    store.setDevicePreferences({ jwtExpiryPadding: 60 * 60 });
    await settle();
    expect(shown).toMatchObject([{ inputs: [{ value: 'secret' }] }]);
  });

  it('waits until offer and job are over, and for the job that may follow', async () => {
    state.setIsOnJobOffer(3);
    logIn(60);
    await pass(55);
    state.setIsOnJobOffer(0);
    await pass(0.3);
    state.setDriverStatus({ isOnDespatchedJob: true });
    await pass(2);
    state.setDriverStatus({ isOnDespatchedJob: false });
    await pass(0.3);
    state.setIsOnJobOffer(4);
    await pass(0.3);
    expect(shown).toHaveLength(0);

    state.setIsOnJobOffer(0);
    await pass(0.5);
    expect(shown).toHaveLength(1);
  });

  it('leaves a login that ends during a job until the job is over, and asks then', async () => {
    state.setDriverStatus({ isOnFlagDownJob: true });
    logIn(60);
    await pass(61);
    expect([hasToken(), shown.length]).toEqual([true, 0]);
    state.setDriverStatus({ isOnFlagDownJob: false });
    await pass(0.5);
    expect([hasToken(), shown.length]).toEqual([false, 1]);
  });

  it('renews the login of a shift, also when its sign-off fails', async () => {
    state.setDriverStatus({ isSignedOn: true });
    signOnControl.signOff.mockRejectedValueOnce(new Error('no link'));
    logIn(1);
    await settle();
    const refusal = new HandledError(44, of('Password is not valid'));
    loginService.login.mockReturnValueOnce(throwError(() => refusal));
    expect(await tap('Confirm', 'wrong')).toBe(false);
    expect(message.textContent).toBe('Password is not valid');

    expect(await Promise.all([tap('Confirm'), tap('Confirm')])).toEqual([true, false]);
    expect(message.textContent).toBe('Logging in...');
    expect(loginService.login.mock.calls).toEqual([
      [ann, 'wrong', 7],
      [ann, 'secret', 7],
    ]);
    expect(signOnControl.signOn).toHaveBeenCalledOnce();
  });

  it('says why the driver is not signed on again, and keeps the new login', async () => {
    state.setDriverStatus({ isSignedOn: true });
    signOnControl.signOn.mockReturnValueOnce(throwError(() => new Error('The vehicle is taken')));
    logIn(1);
    await settle();
    expect(await tap('Confirm')).toBe(true);
    expect(shown).toHaveLength(2);
    expect(message.textContent).toBe('The vehicle is taken');
  });

  it('lets the driver log out instead, once', async () => {
    logIn(1);
    await settle();
    loginService.logout.mockReturnValueOnce(new Promise(() => undefined));
    void tap('Logout');
    expect(await tap('Logout')).toBe(false);
    expect(await tap('Confirm')).toBe(false);
    expect(loginService.logout.mock.calls).toEqual([[true]]);
    expect(loginService.login).not.toHaveBeenCalled();
  });

  it.each([null, 'no token', 'a.b.c', `a.${btoa('{}')}.c`])(
    'leaves the session alone with %s',
    async (jwt) => {
      state.setSession({ jwt });
      await pass(60);
      expect(state.session.value?.jwt).toBe(jwt);
      expect(shown).toHaveLength(0);
    },
  );
});
