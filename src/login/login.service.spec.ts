/*
 * Runs the real LoginService with the real app state and device store, while requests, sign-off,
 * questions and navigation are mocked. A login posts LOGIN, checks the token, keeps the user,
 * opens the session and then posts DETAILS to renew the user, so a failure at one step leaves the
 * later ones undone. The tests steer this through `replies`, which the mocked post reads by verb
 * at the moment it is called. Environment, lock and kept user have to be set before the login is
 * subscribed to, as it reads them only then.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { filter, of, throwError } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceDetailsService } from '../app/device/device-details.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { StoredUser } from '../app/state/stored-records';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { DriverManagementService, DriverManagementVerb } from '../backoffice/driver-management.service';
import { DriverPortalService } from '../backoffice/driver-portal.service';
import type { UnhandledError } from '../backoffice/errors';
import type { Fleet } from '../backoffice/model/fleet';
import { OnboardingService } from '../onboarding/onboarding.service';
import { SignOnControl } from '../signon/sign-on-control';
import { firstValue } from '../ui/streams';
import { LoginService, NO_FLEET_ID } from './login.service';

describe('LoginService', () => {
  const fleet = { fleetID: 7, fleetURL: 'https://fleet.example' } as Fleet;
  const ann: StoredUser = { id: 5, name: 'Ann', pictureUrl: null, phoneNo: '07700900123' };
  const testPhone = '07700900999';

  // Shared by the tests and changed in place. A verb without an entry is answered with an empty
  // object, not with a failure.
  const replies: Partial<Record<DriverManagementVerb, object>> = {};
  // The unused body is declared so that the recorded calls have a typed second argument, which
  // loginBody reads.
  const managementPost = vi.fn((verb: DriverManagementVerb, _body: object) => of(replies[verb] ?? {}));
  const portalPost = vi.fn(() => of({}));
  const signOnControl = { signOn: vi.fn(), signOff: vi.fn(() => Promise.resolve()) };
  const navigateBack = vi.fn(() => Promise.resolve(true));
  const confirm = vi.fn((_question: object) => Promise.resolve(true));

  let login: LoginService;
  let state: AppStateService;
  let store: DeviceStoreService;

  beforeEach(async () => {
    // The mocks are created once for the whole suite, so calls of an earlier test would otherwise
    // be counted in the next one.
    vi.clearAllMocks();
    localStorage.clear();
    // The token has no readable payload, so tokenExpiry returns null, and checkToken accepts a
    // token that names no end.
    replies[DriverManagementVerb.LOGIN] = { jwt: 'token', driverUserID: 5, fleet, verifyReq: 2 };
    // Brings only a picture. For the name and the number startSession falls back to what it knew
    // before, which is how a kept account can be renewed without losing them.
    replies[DriverManagementVerb.DETAILS] = {
      demographic: { fullname: '', mugshot: 'photo', mobileTelNo: '' },
    };
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: DriverManagementService, useValue: { post: managementPost } },
        { provide: DriverPortalService, useValue: { post: portalPost } },
        { provide: OnboardingService, useValue: { getDriver: () => of({ driverId: 31 }) } },
        { provide: SignOnControl, useValue: signOnControl },
        { provide: AlertPresenterService, useValue: { confirm } },
        { provide: NavController, useValue: { navigateBack } },
      ],
    });
    login = TestBed.inject(LoginService);
    state = TestBed.inject(AppStateService);
    store = TestBed.inject(DeviceStoreService);
    // Comes before the test bodies because the store supplies the device id and the lock that a
    // login sends.
    await store.loadFromStore();
  });

  // The first post of a test is the LOGIN one and DETAILS follows, so this holds only where
  // nothing was posted before the login.
  const loginBody = () => managementPost.mock.calls[0][1] as Record<string, unknown>;

  describe('login', () => {
    // The reply names fleet 7 in each row, so `holds` tells whether the session keeps the fleet of
    // the reply, not which one was asked for: asking for 9 still gives 7. NO_FLEET_ID drops it,
    // even on a locked phone, except in a build for one fleet, whose driver always belongs to it.
    // The test user gets its own fleet 630 instead of 9, and no site id is sent for it.
    it.each([
      { asks: 'no fleet when none is chosen', fleetId: undefined, fleetID: undefined, holds: fleet },
      { asks: 'the chosen fleet', fleetId: 9, fleetID: 9, holds: fleet },
      { asks: 'no fleet when the driver wants none', fleetId: NO_FLEET_ID, fleetID: undefined, holds: null },
      { asks: 'the fleet that the phone is locked to', lockedTo: 12, fleetId: 9, fleetID: 12, holds: fleet },
      { asks: 'no fleet even so', lockedTo: 12, fleetId: NO_FLEET_ID, fleetID: undefined, holds: null },
      { asks: 'the one of the build', siteId: 'S1', fleetId: NO_FLEET_ID, fleetSiteID: 'S1', holds: fleet },
      { asks: 'the test fleet', siteId: 'S1', user: testPhone, fleetId: 9, fleetID: 630, holds: fleet },
    ])('asks for $asks', async ({ fleetId, fleetID, lockedTo, siteId = '', fleetSiteID, user, holds }) => {
      // The test number is set for every row, but only the last row logs in with it, so the others
      // go the normal way.
      varyEnvironment({ siteId, testUserPhoneNo: testPhone });
      if (lockedTo) {
        store.setLockdownDetails({ fleetID: lockedTo, fleetName: 'North', vehicleID: 1 });
      }
      await firstValue(login.login(user ?? '07700900123', 'secret', fleetId));

      expect(loginBody()).toMatchObject({ loginID: user ?? '07700900123', password: 'secret' });
      // Looks up both fields by name, so that a fleet or site sent where none is due fails the row
      // as well.
      expect([loginBody()['fleetID'], loginBody()['fleetSiteID']]).toEqual([fleetID, fleetSiteID]);
      expect(state.session.value).toMatchObject({ jwt: 'token', fleet: holds, verificationRequirement: 2 });
    });

    it('logs in a kept account by its id, and renews it', async () => {
      // Without a fleet argument the choice is left to the server. The id identifies the account,
      // and the phone number goes along as the login id.
      await firstValue(login.login(ann, 'secret'));

      expect(loginBody()).toMatchObject({ driverUserID: 5, loginID: '07700900123', device: 'desktop' });
      expect(login.user.value).toEqual({ ...ann, pictureUrl: 'photo' });
    });

    it('changes nothing when it is refused', async () => {
      const refusal = new Error('refused');
      managementPost.mockReturnValueOnce(throwError(() => refusal));

      // The same error object comes out again, so callers can still tell a refusal by its code. It
      // ends the login before the user or the session is touched.
      await expect(firstValue(login.login(ann, 'wrong'))).rejects.toBe(refusal);
      expect(login.isLoggedOn.value).toBe(false);
    });

    it('opens no records of another driver to the one who logs in, also when the details cannot be read', async () => {
      // Another driver, with id 4, is kept on the phone beforehand, so the order of the writes
      // becomes visible.
      store.setUser({ ...ann, id: 4 });
      const owners: unknown[] = [];
      // Records the owner at the very moment the session opens. If the session were set before the
      // user, driver 4 would still be the kept one then.
      state.isLoggedOn.pipe(filter(Boolean)).subscribe(() => owners.push(state.driverAndFleet));
      // Two answers are queued in the order of the requests: the login succeeds and the details
      // fail. With only the failure queued, the login itself would take it.
      managementPost.mockReturnValueOnce(of(replies[DriverManagementVerb.LOGIN] ?? {}));
      managementPost.mockReturnValueOnce(throwError(() => new Error('no network')));
      await expect(firstValue(login.login('0123', 'secret'))).rejects.toThrow('no network');
      expect(owners).toEqual([[5, 7]]);
    });

    // Only the middle part is read. Its `exp` is in seconds while Date.now() is in milliseconds,
    // hence the division below: one second before now becomes an expiry 1000 ms in the past.
    const token = (exp: number) => `h.${btoa(JSON.stringify({ exp }))}.s`;
    it.each([
      ['no token', undefined, 'login.incomplete'],
      ['a token that has expired by this phone', token(Date.now() / 1000 - 1), 'login.wrongClock'],
    ])('tells why it fails with %s', async (_, jwt, text) => {
      replies[DriverManagementVerb.LOGIN] = { jwt, driverUserID: 5, fleet };
      // Turns the rejection into a value, so that its message can be read. A login that succeeded
      // by mistake would give undefined and fail at the next step.
      const failure = (await firstValue(login.login(ann, 'secret')).catch(
        (reason: unknown) => reason,
      )) as UnhandledError;
      // No translations are loaded, so the translate service gives back the key itself.
      expect(await firstValue(failure.translatableMessage)).toBe(text);
      expect(login.isLoggedOn.value).toBe(false);
    });

    it.each([
      { pushId: null, posts: 0 },
      { pushId: 'push-1', posts: 1 },
    ])('tells the driver portal where pushes reach the phone: $pushId', async ({ pushId, posts }) => {
      // Has to be set before the login, which starts the report to the portal as its last step.
      TestBed.inject(DeviceDetailsService).pushId = pushId;
      await firstValue(login.login(ann, 'secret'));
      // What tells it loads by then.
      await import('./driver-device-details.service');
      // The login does not wait for that report, so pending promise callbacks get a turn first.
      // Without the pause, the row that expects no post would pass even if one came a moment
      // later.
      await new Promise((resolve) => setTimeout(resolve));

      expect(portalPost).toHaveBeenCalledTimes(posts);
    });
  });

  it('lists the fleets of the kept account, the last one used first', async () => {
    // Without a kept user no request is made, and null says so, unlike an empty list.
    expect(await firstValue(login.availableFleets)).toBeNull();

    store.setUser(ann);
    // Listed in the opposite order of the expected result. The dates compare as text, latest
    // first, and the fleet that was never used goes last.
    replies[DriverManagementVerb.LIST_FLEETS] = {
      fleetList: [
        { fleetID: 1 },
        { fleetID: 2, lastLogin: '2026-02-01' },
        { fleetID: 3, lastLogin: '2026-03-01' },
      ],
    };
    const fleets = await firstValue(login.availableFleets);
    expect(fleets?.map(({ fleetID }) => fleetID)).toEqual([3, 2, 1]);
  });

  describe('logout', () => {
    // Opens the session directly instead of logging in, so the mocks have no calls from a login to
    // account for.
    beforeEach(() => {
      state.setSession({ jwt: 'token', fleet });
      store.setUser(ann);
    });

    it('signs off, and logs out even when that fails', async () => {
      state.setDriverStatus({ isSignedOn: true });
      // The failed sign-off is caught and logged, and the session and the user are cleared after
      // it. The first argument skips the question and the second one forgets the user.
      signOnControl.signOff.mockRejectedValueOnce(new Error('no link'));
      await login.logout(true, true);

      expect(signOnControl.signOff).toHaveBeenCalledOnce();
      expect([state.session.value, login.user.value]).toEqual([null, null]);
      expect(navigateBack).toHaveBeenCalledWith('/');
    });

    it('leads a driver of a build for one fleet back to the login', async () => {
      varyEnvironment({ siteId: 'S1' });
      await login.logout();

      // This driver is not signed on, so there is nothing to sign off and no question to ask.
      expect(signOnControl.signOff).not.toHaveBeenCalled();
      expect(navigateBack).toHaveBeenCalledWith('new/login');
    });

    it.each([
      { answer: false, isLoggedOn: true },
      { answer: true, isLoggedOn: false },
    ])('asks a signed-on driver first: $answer', async ({ answer, isLoggedOn }) => {
      // Replaces the usual yes for one question. A no returns before the sign-off and before the
      // session is cleared, so the driver stays both signed on and logged in.
      confirm.mockResolvedValueOnce(answer);
      state.setDriverStatus({ isSignedOn: true });
      await login.logout();

      expect(confirm).toHaveBeenCalledOnce();
      expect(login.isLoggedOn.value).toBe(isLoggedOn);
      expect(signOnControl.signOff).toHaveBeenCalledTimes(isLoggedOn ? 0 : 1);
    });
  });
});
