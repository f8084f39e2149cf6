/*
 * Drives the pages of a registration through a shared form test bed, while stubs stand in for the
 * register service, the login service and the route. Before each case the recorded calls are
 * cleared, the query parameters and known details are emptied, and a new bed is made. A case then
 * usually puts a driver and a stage into the store, enters a page, types and taps, and checks what
 * was sent, where the app went and which stage is left. What a case changes in a stub has to be in
 * place before the tap or page that uses it.
 */
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { NEVER, Observable, of, Subject, throwError } from 'rxjs';

import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import { RegisterStep } from '../app/state/stored-records';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { HandledError } from '../backoffice/errors';
import { ErrorIndication } from '../backoffice/map-handled-error';
import { LoginService } from '../login/login.service';
import { DetailsPage } from './details.page';
import { InviteCodePage } from './invite-code.page';
import { PhoneConfirmPage } from './phone-confirm.page';
import { PhoneEnterPage } from './phone-enter.page';
import { RegisterService } from './register.service';
import { VerifyPhonePage } from './verify-phone.page';

/**
 * A refusal arrives as an ordinary value of the stream, not as its error, so a page has to look at
 * the answer to notice it.
 */
const refused = (text: string) => new ErrorIndication(new HandledError(22, of(text)), text);
const { EDIT_DRIVER_DETAILS, ONBOARDING, PHONE_CONFIRM } = RegisterStep;

describe('the pages of a registration', () => {
  // One object serves all cases. The answers are typed as Observable<unknown> so that a case can
  // swap in a refusal, an error or a Subject that it controls.
  const registration = {
    register: vi.fn((..._account: unknown[]): Observable<unknown> => of(undefined)),
    resendVerificationCode: vi.fn((): Observable<unknown> => of(undefined)),
    verify: vi.fn((_code: string): Observable<unknown> => of(undefined)),
    sendInviteCode: vi.fn((_code: string): Observable<unknown> => of(undefined)),
    sendWhitelabelInviteCode: vi.fn((_code: string): Observable<unknown> => of({})),
    sendDetails: vi.fn((_details: object): Observable<unknown> => of(undefined)),
    userDemographics: NEVER as Observable<unknown>,
  };
  // The pages get this very object, so a case replaces only the map inside it, and does so before
  // it enters the page.
  const route = { snapshot: { queryParamMap: convertToParamMap({}) } };
  let bed: FormPageTestBed<object>;

  beforeEach(() => {
    // Forgets the recorded calls but keeps the answers passed to vi.fn. Without it, the call
    // counts would include those of earlier cases.
    vi.clearAllMocks();
    route.snapshot.queryParamMap = convertToParamMap({});
    // A plain field, which clearAllMocks does not touch. NEVER neither emits nor completes, so no
    // known details arrive unless a case supplies them.
    registration.userDemographics = NEVER;
    bed = new FormPageTestBed();
    const details = { demographic: { mobileTelNo: '07700 900123' } };
    TestBed.configureTestingModule({
      providers: [
        { provide: RegisterService, useValue: registration },
        { provide: LoginService, useValue: { driverManagementDetails: () => of(details) } },
        { provide: ActivatedRoute, useValue: route },
      ],
    });
  });

  // By default the stage belongs to the stored user 5. With another userId, such as 6, the stage
  // is someone else's and the pages treat the driver as not registering. The name keeps the number
  // as typed, phoneNo has it without the space.
  const register = (step = PHONE_CONFIRM, userId = 5) => {
    bed.store.setUser({ id: 5, name: '07700 900123', phoneNo: '07700900123' });
    bed.store.setRegisterStage({ userId, step });
  };

  describe('for the phone number', () => {
    // A space in the number is accepted, a plus or a hyphen is not. Six letters are enough for a
    // password, five are too few.
    it.each([
      ['07700 900123', 'secret', true],
      ['07700 900123', 'secre', false],
      ['+447700900123', 'secret', false],
      ['07700-900123', 'secret', false],
    ])('take %s with the password %s: %s', async (phone, password, isTaken) => {
      await bed.enter(PhoneEnterPage);
      await bed.type('phone', phone);
      await bed.type('password', password);
      expect(bed.isActionEnabled).toBe(isTaken);
      // Tapped also when the button is disabled, to prove that nothing is sent then.
      await bed.tap('Receive Code');
      expect(registration.register).toHaveBeenCalledTimes(isTaken ? 1 : 0);
    });

    it('only change the number of a driver who comes back, and tell the next login', async () => {
      register();
      // The driver who comes back has both a stage of his own and a token in the session.
      TestBed.inject(AppStateService).setSession({ jwt: 'token' });
      await bed.enter(PhoneEnterPage);
      expect(bed.text).not.toContain('Password');
      await bed.type('phone', '07700 900124');
      await bed.tap('Receive Code');
      expect(registration.sendDetails).toHaveBeenCalledExactlyOnceWith({ mobileTelNo: '07700 900124' });
      expect(registration.register).not.toHaveBeenCalled();
      // The name keeps the space and phoneNo loses it, as in register().
      expect(bed.store.user.value).toMatchObject({ name: '07700 900124', phoneNo: '07700900124' });
    });
  });

  describe('for the code', () => {
    // Only the first row has both the step of a new registration and a stage of the stored user.
    // The target is compared exactly as it was passed, hence an array in one row and strings in
    // the others.
    it.each([
      { who: 'a driver who registers', step: PHONE_CONFIRM, userId: 5, opens: ['/signup/invite'] },
      { who: 'a driver with a new number', step: EDIT_DRIVER_DETAILS, userId: 5, opens: '/home' },
      { who: 'a driver after another one', step: PHONE_CONFIRM, userId: 6, opens: '/home' },
    ])('lead $who to $opens', async ({ step, userId, opens }) => {
      register(step, userId);
      await bed.enter(PhoneConfirmPage);
      // The leading zeros have to survive: turned into a number, the code would be 42.
      await bed.type('confirmationCode', '0042');
      await bed.tap('Confirm');
      expect(registration.verify).toHaveBeenCalledExactlyOnceWith('0042');
      const { navigateBack, navigateForward } = bed.navigation;
      // Calls in both directions go into one list, so either way home will do, but a second
      // navigation fails the case.
      expect([...navigateForward.mock.calls, ...navigateBack.mock.calls].map(([route]) => route)).toEqual([
        opens,
      ]);
    });

    it('show a refusal, and how few attempts are left', async () => {
      TestBed.inject(AppStateService).setSession({ verifyAttemptsRemain: 3 });
      await bed.enter(PhoneConfirmPage);
      // Holds for the next call only; after that verify answers with undefined again.
      registration.verify.mockReturnValueOnce(of(refused('Verification code is not valid')));
      await bed.type('confirmationCode', '4321');
      expect(bed.find('.tick')).not.toBeNull();
      await bed.tap('Confirm');
      expect(bed.find('.tick')).toBeNull();
      expect(bed.text).toContain('Verification code is not valid');
      expect(bed.text).toMatch(/You have:\s+3\s+attempts remaining/);
      expect(bed.navigation.navigateForward).not.toHaveBeenCalled();
      // One changed digit is enough to bring the tick back after the refusal.
      await bed.type('confirmationCode', '4322');
      expect(bed.find('.tick')).not.toBeNull();
    });

    it('send a new one when it is time, and say when that fails', async () => {
      // The countdown reads Date.now() and RxJS runs interval() on setInterval, so these are faked
      // together. setTimeout stays real.
      vi.useFakeTimers({
        now: new Date('2026-06-01T12:00:00Z'),
        toFake: ['Date', 'setInterval', 'clearInterval'],
      });
      // 3665 seconds after the faked now, which the link shows as 1:01:05.
      TestBed.inject(AppStateService).setSession({ verifyLockoutTS: '2026-06-01T13:01:05.000Z' });
      await bed.enter(PhoneConfirmPage);
      // The brackets are optional in the pattern, so the result is undefined once the link stands
      // there without a countdown.
      const countdown = () => /Resend code\s*(?:\((.*?)\))?/.exec(bed.text)?.[1];
      expect(countdown()).toBe('1:01:05');
      // One hour passes and 65 seconds are left, shown as 1:05 without an hour.
      vi.advanceTimersByTime(3_600_000);
      await bed.settle();
      expect(countdown()).toBe('1:05');
      await bed.tap('Resend code');
      expect(registration.resendVerificationCode).not.toHaveBeenCalled();

      // One second more than the 65 that are left, so the last tick has surely come.
      vi.advanceTimersByTime(66_000);
      await bed.settle();
      expect(countdown()).toBeUndefined();
      // delay() holds back values but not errors, so the failure shows without moving the faked
      // clock.
      registration.resendVerificationCode.mockReturnValueOnce(throwError(() => new Error('no network')));
      await bed.tap('Resend code');
      expect(bed.text).toContain('Something went wrong');
      // The end of the lockout in the session has passed, so the link is open again right after
      // the failure.
      await bed.tap('Resend code');
      expect(registration.resendVerificationCode).toHaveBeenCalledTimes(2);
    });
  });

  describe('for the code in a build for one fleet', () => {
    // nth-of-type counts from 1, the index from 0.
    const boxes = () => Array.from({ length: 4 }, (_, index) => bed.find(`input:nth-of-type(${index + 1})`));
    const digits = () => boxes().map((box) => (box as HTMLInputElement).value);
    // Puts the whole text into one box at once, as autofill does. Setting the value by code fires
    // no event, so the input event is sent by hand.
    const type = async (index: number, text: string) => {
      const box = boxes()[index] as HTMLInputElement;
      box.value = text;
      box.dispatchEvent(new Event('input'));
      await bed.settle();
    };

    beforeEach(() => {
      varyEnvironment({ siteId: 'CITY', fleetName: 'City Cars' });
      register();
    });

    // Two digits flow into the next box, and behind the last box the second one is dropped. Four
    // digits fill all boxes. Three digits fit no rule, so the box is emptied just as for a hyphen.
    it.each([
      { typed: '7', place: 0, gives: ['7', '', '', ''] },
      { typed: '78', place: 0, gives: ['7', '8', '', ''] },
      { typed: '78', place: 3, gives: ['', '', '', '7'] },
      { typed: '0123', place: 0, gives: ['0', '1', '2', '3'] },
      { typed: '123', place: 1, gives: ['', '', '', ''] },
      { typed: '-', place: 1, gives: ['', '', '', ''] },
    ])('spread $typed over the boxes', async ({ typed, place, gives }) => {
      await bed.enter(VerifyPhonePage);
      await type(place, typed);
      expect(digits()).toEqual(gives);
    });

    it('join the fleet once, and go on from there when that fails', async () => {
      await bed.enter(VerifyPhonePage);
      await type(0, '1234');
      // Keeps the answer open, so that the second tap comes while the first is still at work.
      const joined = new Subject<object>();
      registration.sendWhitelabelInviteCode.mockReturnValueOnce(joined);
      await bed.tap('Continue');
      await bed.tap('Continue');
      expect(registration.sendWhitelabelInviteCode.mock.calls).toEqual([['']]);
      joined.error(new Error('no network'));
      await bed.settle();
      expect(bed.alerts.show.mock.calls).toEqual([[{ message: 'error.onboarding.joinFleetError' }]]);
      expect(bed.navigation.navigateRoot).not.toHaveBeenCalled();

      // The code was accepted on the first tap, so this one only joins again. That is why verify
      // still counts one call after three taps.
      await bed.tap('Continue');
      expect(registration.verify).toHaveBeenCalledOnce();
      expect(bed.navigation.navigateRoot).toHaveBeenCalledOnce();
      expect(bed.store.registerStage.value).toEqual({ userId: 5, step: ONBOARDING });
    });
  });

  describe('for the invite code', () => {
    // Ten letters or underscores are sent, in capitals. Eleven letters, or a digit among them, are
    // not sent, and the stage stays where it was.
    it.each([
      { code: 'abcdefghij', sent: [['ABCDEFGHIJ']] },
      { code: 'abcde_ghij', sent: [['ABCDE_GHIJ']] },
      { code: 'abcdefghijk', sent: [] },
      { code: 'abcdefghi1', sent: [] },
    ])('send $code of an invitation by themselves: $sent', async ({ code, sent }) => {
      register();
      route.snapshot.queryParamMap = convertToParamMap({ code });
      await bed.enter(InviteCodePage);
      await bed.settle();
      expect(registration.sendInviteCode.mock.calls).toEqual(sent);
      expect(bed.store.registerStage.value).toEqual({
        userId: 5,
        step: sent.length ? EDIT_DRIVER_DETAILS : PHONE_CONFIRM,
      });
    });

    it('send it once, also when the driver comes back', async () => {
      register();
      route.snapshot.queryParamMap = convertToParamMap({ code: 'abcdefghij' });
      await bed.enter(InviteCodePage);
      await bed.settle();
      bed.hide();
      await bed.enter(InviteCodePage);
      await bed.tap('Confirm');
      expect(registration.sendInviteCode).toHaveBeenCalledOnce();
      // Two moves forward for one sent code: Confirm on the second visit goes on without sending
      // it again.
      expect(bed.navigation.navigateForward).toHaveBeenCalledTimes(2);
    });

    it('let a driver go on without one, to the details only while registering', async () => {
      register();
      await bed.enter(InviteCodePage);
      await bed.tap('Later');
      expect(bed.navigation.navigateForward).toHaveBeenCalledWith('/signup/details');
      expect(bed.store.registerStage.value?.step).toBe(PHONE_CONFIRM);

      bed.leave();
      // The stage now belongs to user 6 while user 5 is stored, so Later leads home instead of to
      // the details.
      register(PHONE_CONFIRM, 6);
      await bed.enter(InviteCodePage);
      await bed.tap('Later');
      expect(bed.navigation.navigateRoot).toHaveBeenCalledWith('/home');
    });
  });

  it('fill in known details, but not over what the driver has typed', async () => {
    register(EDIT_DRIVER_DETAILS);
    // Lets the known details arrive after the driver has begun to type.
    const known = new Subject<object>();
    registration.userDemographics = known;
    await bed.enter(DetailsPage);
    await bed.type('email', 'new@example.com');
    // The typed email stays, while the untouched name, birthday and home number are taken over.
    known.next({ fullname: 'Ann Lee', email: 'old@example.com', dob: '05/17/1980', homeTelNo: '012345' });
    await bed.type('address', '1 High Street\nNorthbridge');
    await bed.type('postcode', 'AB1 2CD');
    // All text is there, but the page still waits for the choice of a car.
    expect(bed.isActionEnabled).toBe(false);
    await bed.tap('Fleet car');
    await bed.tap('Next >');

    // The choice of the car is not among the details that are sent.
    expect(registration.sendDetails).toHaveBeenCalledExactlyOnceWith({
      fullname: 'Ann Lee',
      dob: '05/17/1980',
      address: '1 High Street\nNorthbridge',
      email: 'new@example.com',
      postcode: 'AB1 2CD',
      homeTelNo: '012345',
    });
    expect(bed.store.registerStage.value).toBeNull();
    expect(bed.store.user.value?.name).toBe('07700 900123');
    expect(bed.navigation.navigateRoot).toHaveBeenCalledWith('/home');
  });
});
