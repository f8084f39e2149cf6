/*
 * Checks what RegisterService sends to driver management and what it then keeps in the session and
 * the device store. Only the server calls and the login are mocked; both stores are real, so the
 * tests read results from them. Each test queues its reply or refusal for the next post, runs one
 * or more calls and compares the state. The clock is fixed because the lockout default is counted
 * from now.
 */
import { TestBed } from '@angular/core/testing';
import { Observable, of, throwError } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { DriverManagementResult } from '../backoffice/driver-management-result';
import { DriverManagementService, DriverManagementVerb } from '../backoffice/driver-management.service';
import { HandledError } from '../backoffice/errors';
import { DriverAccountStatus } from '../backoffice/model/fleet';
import { LoginService, NO_FLEET_ID } from '../login/login.service';
import { firstValue } from '../ui/streams';
import { RegisterService } from './register.service';

describe('RegisterService', () => {
  const now = new Date('2026-06-01T12:00:00Z');
  // Answers with an empty object unless a test queues something for one call.
  const post = vi.fn((_verb: DriverManagementVerb, _body: object): Observable<unknown> => of({}));
  const login = vi.fn((..._login: unknown[]) => of(undefined));
  let registration: RegisterService;
  let state: AppStateService;
  let store: DeviceStoreService;

  beforeEach(async () => {
    // Tests look at the first recorded call, so calls of earlier tests have to be gone.
    vi.clearAllMocks();
    localStorage.clear();
    // Only Date is faked; promises and timers run as usual, so awaiting still works.
    vi.useFakeTimers({ now, toFake: ['Date'] });
    TestBed.configureTestingModule({
      providers: [
        { provide: DriverManagementService, useValue: { post } },
        { provide: LoginService, useValue: { login, getPlatform: () => 'desktop' } },
      ],
    });
    registration = TestBed.inject(RegisterService);
    state = TestBed.inject(AppStateService);
    store = TestBed.inject(DeviceStoreService);
    // Loads from the storage just cleared, so each test starts without a kept user.
    await store.loadFromStore();
  });

  /** The members that are sent. */
  const sentBody = () => JSON.parse(JSON.stringify(post.mock.calls[0][1])) as object;
  // The refusal arrives as a failing stream and holds for one call; the next post succeeds again.
  const refuse = (code: DriverManagementResult) =>
    post.mockReturnValueOnce(throwError(() => new HandledError(code, of('refused'))));

  it('begins an account, which the next login finds on this phone', async () => {
    // Another account, 4 instead of 5, so its picture must be dropped. With the same id, keepUser
    // would leave the picture alone.
    store.setUser({ id: 4, name: 'Bob', pictureUrl: 'bob.jpg', phoneNo: '07700900004' });
    varyEnvironment({ siteId: 'CITY' });
    // Zero attempts is a real answer and must not turn into the default of 7.
    post.mockReturnValueOnce(of({ driverUserID: 5, jwt: 'token', driverStatus: 1, attemptsRemaining: 0 }));
    // The empty site id gives way to CITY from the environment.
    await firstValue(registration.register(' 07700 900/123', 'secret1', ''));

    expect(post.mock.calls[0][0]).toBe('driverregister');
    expect(sentBody()).toMatchObject({
      device: 'desktop',
      fleetSiteID: 'CITY',
      pushID: 'TEST',
      phoneNumber: ' 07700 900/123',
      password: 'secret1',
    });
    expect(store.user.value).toEqual({
      id: 5,
      name: ' 07700 900/123',
      pictureUrl: null,
      phoneNo: '07700900/123',
    });
    expect(state.session.value).toMatchObject({
      jwt: 'token',
      driverStatus: DriverAccountStatus.REGISTERED,
      verifyAttemptsRemain: 0,
    });
  });

  it('asks for a new code by the device alone, and keeps the token and the account', async () => {
    state.setSession({ jwt: 'token', driverStatus: DriverAccountStatus.REGISTERED });
    post.mockReturnValueOnce(of({ driverUserID: 9 }));
    await firstValue(registration.resendVerificationCode());

    // The JSON round trip drops undefined members, so phone number and password don't appear at
    // all.
    expect(Object.keys(sentBody())).toEqual(['device', 'appVersion', 'deviceID', 'pushID']);
    // The reply names user 9, but without a phone number in the request no account is kept.
    expect(store.user.value).toBeNull();
    // A reply without a token leaves the token and the status as they were; the attempts fall back
    // to 7.
    expect(state.session.value).toMatchObject({ jwt: 'token', driverStatus: 1, verifyAttemptsRemain: 7 });
  });

  // The first three can't be read as a time and give now plus 30 seconds. In the last, 07:01:05 at
  // five hours behind UTC is 12:01:05, and the fraction is cut to 123 milliseconds.
  it.each([
    [undefined, '2026-06-01T12:00:30.000Z'],
    ['', '2026-06-01T12:00:30.000Z'],
    ['soon', '2026-06-01T12:00:30.000Z'],
    ['2026-06-01T12:01:05Z', '2026-06-01T12:01:05.000Z'],
    ['2026-06-01T12:01:05.25', '2026-06-01T12:01:05.250Z'],
    ['2026-06-01 12:01', '2026-06-01T12:01:00.000Z'],
    ['2026-06-01T14:01:05+02:00', '2026-06-01T12:01:05.000Z'],
    ['20260601T070105,1234567-0500', '2026-06-01T12:01:05.123Z'],
  ])('allows the next code after %s: %s', async (lockedUntil, verifyLockoutTS) => {
    post.mockReturnValueOnce(of({ driverUserID: 5, lockedUntil }));
    await firstValue(registration.resendVerificationCode());
    expect(state.session.value).toMatchObject({ verifyLockoutTS });
  });

  it('gives a refusal to the form and changes nothing', async () => {
    refuse(DriverManagementResult.USER_TAKEN);
    const refusal = await firstValue(registration.register('07700900123', 'secret1'));
    // A refusal comes as a value of the stream, not as an error.
    expect([String(refusal), refusal?.code]).toEqual(['refused', 12]);
    expect(store.user.value).toBeNull();
    expect(state.session.value).toMatchObject({ jwt: null, verifyLockoutTS: null });

    // A failure that is no HandledError passes through as the same object.
    const failure = new Error('no network');
    post.mockReturnValueOnce(throwError(() => failure));
    await expect(firstValue(registration.verify('0042'))).rejects.toBe(failure);
  });

  it('goes on as a driver of the fleet that has been joined', async () => {
    const fleet = { fleetID: 7 };
    // The reply calls the fleet fleetList, though it holds a single one; the session has it as
    // fleet.
    post.mockReturnValueOnce(of({ jwt: 'fleet token', fleetList: fleet, urlDvla: 'https://dvla.example' }));
    await firstValue(registration.sendInviteCode('ABCDEFGHIJ'));
    expect(state.session.value).toMatchObject({ jwt: 'fleet token', fleet, urlDvla: 'https://dvla.example' });
  });

  // A reply without a fleet still leads to a login, with NO_FLEET_ID in its place.
  it.each([
    [{ fleet: { fleetID: 7 } }, 7],
    [{}, NO_FLEET_ID],
  ])('logs in with a new password: %s', async (reply, fleetId) => {
    post.mockReturnValueOnce(of(reply));
    await firstValue(registration.sendNewPassword('07700 900123', '012345', 'secret2'));
    expect(sentBody()).toEqual({
      loginID: '07700 900123',
      verifyCode: '012345',
      newPassword: 'secret2',
      phase: 3,
    });
    expect(login.mock.calls).toEqual([['07700 900123', 'secret2', fleetId]]);
  });

  it('does not log in when the password is refused', async () => {
    refuse(DriverManagementResult.FORGOTTEN_PASSWORD_TOO_SOON);
    await firstValue(registration.sendNewPassword('07700900123', '123456', 'secret2'));
    // The refusal ends the stream before the step that would log in.
    expect(login).not.toHaveBeenCalled();
  });

  it('knows a changed phone number as soon as the server has it', async () => {
    refuse(DriverManagementResult.USER_TAKEN);
    // Unlike the other calls, sendDetails rejects, and with the translated text itself instead of
    // the error object.
    await expect(firstValue(registration.sendDetails({ mobileTelNo: '1' }))).rejects.toBe('refused');
    expect(state.session.value?.changedPhoneNumber).toBeUndefined();
    await firstValue(registration.sendDetails({ mobileTelNo: '07700 900124' }));
    await firstValue(registration.sendDetails({ email: 'a@b.c' }));
    // The update of the email alone leaves the number remembered before.
    expect(state.session.value?.changedPhoneNumber).toBe('07700 900124');
  });

  it('fails with the words of a refusal of details', async () => {
    refuse(DriverManagementResult.EMAIL_ALREADY_TAKEN);
    await expect(firstValue(registration.sendDetails({ email: 'a@b.c' }))).rejects.toBe('refused');
    // Only the changed detail is sent, wrapped in demographic.
    expect(sentBody()).toEqual({ demographic: { email: 'a@b.c' } });
  });
});
