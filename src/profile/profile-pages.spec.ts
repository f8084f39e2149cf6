/*
 * Drives the profile's pages through their rendered fields and buttons, with stubs in place of the
 * services that would send something. The state and the device store are used as the test bed
 * provides them, so the tests can check what a page leaves behind there as well as what it sends
 * and where it leads. Subjects stand for answers that have to come at a chosen moment, such as
 * after the driver has typed or has left the page. The stubs are shared by all tests, and their
 * recorded calls are cleared before each one.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { NEVER, Observable, of, Subject, throwError } from 'rxjs';

import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { DriverManagementService } from '../backoffice/driver-management.service';
import { HandledError } from '../backoffice/errors';
import { ErrorIndication } from '../backoffice/map-handled-error';
import type { DriverDemographic } from '../backoffice/model/driver-demographic';
import { DriverAccountStatus } from '../backoffice/model/fleet';
import { LoginService } from '../login/login.service';
import { OnboardingService } from '../onboarding/onboarding.service';
import { RegisterService } from '../register/register.service';
import { ChangePasswordPage } from './change-password.page';
import { ConfirmUpdatePage } from './confirm-update.page';
import { DeleteAccountModalComponent } from './delete-account-modal.component';
import { DeleteAccountModalController } from './delete-account-modal.controller';
import { PersonalInfoPage } from './personal-info.page';

/**
 * A refusal arrives as an ordinary value and not as an error of the stream, so a page has to tell
 * it from a success by its type.
 */
const refused = (text: string) => of(new ErrorIndication(new HandledError(62, of(text)), text));
/**
 * Emits once and completes, which the pages take as success.
 */
const done = (): Observable<unknown> => of(undefined);

describe('the pages of the profile', () => {
  // The date has the month first: 2 March 1985, which the form shows as '1985-03-02'.
  const known: DriverDemographic = {
    fullname: 'Alex Morgan',
    email: 'alex@example.com',
    dob: '03/02/1985',
    address: '5 Orchard Close',
    postcode: 'AB3 4TR',
    homeTelNo: '01632 960001',
    mobileTelNo: '07700 900001',
  };
  // The cast keeps the type of userDemographics wide enough for a test to put a Subject in its
  // place.
  const registration = {
    userDemographics: of(known) as Observable<DriverDemographic>,
    sendDetails: vi.fn((_details: object) => done()),
    changePassword: vi.fn((..._passwords: string[]) => done()),
    verify: vi.fn((_code: string) => done()),
    resendVerificationCode: vi.fn(done),
  };
  // The number differs from the one in the device store, so a test can see that it was taken over.
  const login = {
    driverManagementDetails: vi.fn((): Observable<unknown> =>
      of({ demographic: { mobileTelNo: '07700 900124' } }),
    ),
    logout: vi.fn((_force: boolean) => Promise.resolve()),
  };
  const getDriver = vi.fn((): Observable<unknown> => of({}));
  const dialog = { dismiss: vi.fn(() => Promise.resolve(true)) };
  const post = vi.fn((..._request: unknown[]) => of({}));
  let bed: FormPageTestBed<object>;
  let state: AppStateService;

  beforeEach(() => {
    vi.clearAllMocks();
    // Clearing the mocks does not restore this plain property, which one of the tests replaces.
    registration.userDemographics = of(known);
    bed = new FormPageTestBed();
    TestBed.configureTestingModule({
      providers: [
        { provide: RegisterService, useValue: registration },
        { provide: LoginService, useValue: login },
        { provide: OnboardingService, useValue: { getDriver } },
        { provide: DeleteAccountModalController, useValue: {} },
        { provide: IonModalToken, useValue: dialog },
        { provide: DriverManagementService, useValue: { post } },
      ],
    });
    // Injecting creates the injector, so the providers above have to be configured before this.
    state = TestBed.inject(AppStateService);
    // A session is needed for reading the fleet's record, and its ACTIVE status is what later
    // changes are measured against.
    state.setSession({ jwt: 'token', driverStatus: DriverAccountStatus.ACTIVE });
    bed.store.setUser({ id: 5, name: 'Alex', phoneNo: '07700900001' });
  });

  // Reads the input element itself, and so what the driver would see, not the form's model.
  const value = (name: string) => (bed.find(`#${name}`) as HTMLInputElement).value;
  /** Where the page has led so far. */
  const led = () =>
    [...bed.navigation.navigateBack.mock.calls, ...bed.navigation.navigateForward.mock.calls].flat();

  describe('for the details', () => {
    it('send what they have filled in as it came, which is no change of the name on this phone', async () => {
      await bed.enter(PersonalInfoPage);
      expect(value('dateOfBirth')).toBe('1985-03-02');
      await bed.tap('Save');
      // The same object comes back, so the date has survived the way into the form and out again.
      expect(registration.sendDetails).toHaveBeenCalledExactlyOnceWith(known);
      // The record says 'Alex Morgan', but the name was not edited, so the device keeps its own.
      expect(bed.store.user.value?.name).toBe('Alex');
      expect(led()).toEqual([AppRoute.Profile]);
    });

    it('never write over what the driver has typed', async () => {
      // With a Subject the details arrive after the driver has begun to type.
      const details = new Subject<DriverDemographic>();
      registration.userDemographics = details;
      await bed.enter(PersonalInfoPage);
      await bed.type('address', '1 High Street');
      details.next(known);
      // Leaving ends the first reading and entering starts a second one on the same page, whose
      // form still knows which field was edited.
      bed.hide();
      await bed.enter(PersonalInfoPage);
      // This record lacks the email and has another postcode, which covers the three cases: an
      // edited field stays, a missing email is emptied and an untouched field is refreshed.
      details.next({ ...known, email: undefined, postcode: 'AB1 2CD' });
      await bed.settle();
      expect([value('address'), value('email'), value('postcode')]).toEqual(['1 High Street', '', 'AB1 2CD']);
    });

    it('lead nobody away from a job, and have a new number confirmed later', async () => {
      // Holds the request open until the page has been left.
      const answer = new Subject<void>();
      registration.sendDetails.mockReturnValueOnce(answer);
      await bed.enter(PersonalInfoPage);
      await bed.type('mobilePhone', '07700 900124');
      await bed.tap('Save');
      // The status must not change while the answer is still due.
      expect(state.session.value?.driverStatus).toBe(DriverAccountStatus.ACTIVE);
      bed.hide();
      // Completing without a value counts as success too.
      answer.complete();
      await bed.settle();
      // The page no longer leads anywhere, yet the status set on success still records that the
      // number awaits confirmation.
      expect(led()).toEqual([]);
      expect(state.session.value?.driverStatus).toBe(DriverAccountStatus.REGISTERED);
    });

    it('change only a new mobile number in a build for one fleet', async () => {
      varyEnvironment({ siteId: 'CITY' });
      // The fleet's record gives the birth date as a timestamp. The part before the 'T' is turned
      // into the US form and then into what the date input takes, so both ways of reading end in
      // '1985-03-02'.
      getDriver.mockReturnValue(
        of({ email: 'alex@example.com', dob: '1985-03-02T00:00:00Z', mobileNumber: '07700 900001' }),
      );
      await bed.enter(PersonalInfoPage);
      expect(value('dateOfBirth')).toBe('1985-03-02');
      // The number is still the one on record, so this tap must send nothing.
      await bed.tap('Update Mobile Phone');
      expect(registration.sendDetails).not.toHaveBeenCalled();
      await bed.type('mobilePhone', '07700 900124');
      await bed.tap('Update Mobile Phone');
      // The email and the rest stay out of the request: this button sends the number alone.
      expect(registration.sendDetails).toHaveBeenCalledExactlyOnceWith({ mobileTelNo: '07700 900124' });
      expect(led()).toEqual([AppRoute.ConfirmUpdate]);
    });
  });

  describe('for a changed number', () => {
    const enter = async () => {
      // The status in which the personal details page leaves a driver whose new number was sent.
      state.setSession({ driverStatus: DriverAccountStatus.REGISTERED });
      await bed.enter(ConfirmUpdatePage);
      await bed.type('confirmationCode', '0042');
    };

    it('keep it for the next login once it is confirmed, and not before', async () => {
      await enter();
      // The refusal holds for one call; the second tap gets the stub's usual success.
      registration.verify.mockReturnValueOnce(refused('Verification code is not valid'));
      await bed.tap('Confirm');
      expect(bed.text).toContain('Verification code is not valid');
      expect(bed.store.user.value?.phoneNo).toBe('07700900001');
      expect(state.session.value?.driverStatus).toBe(DriverAccountStatus.REGISTERED);

      await bed.tap('Confirm');
      // The number comes from the account as the login stub gives it, '07700 900124', and is
      // stored without the space.
      expect(bed.store.user.value).toMatchObject({ name: 'Alex', phoneNo: '07700900124' });
      expect(state.session.value?.driverStatus).toBe(DriverAccountStatus.ACTIVE);
      expect(led()).toEqual([AppRoute.Profile]);
    });

    it('keep it also before the account could be read', async () => {
      // The account's details never arrive, so the number has to come from changedPhoneNumber in
      // the session.
      login.driverManagementDetails.mockReturnValueOnce(NEVER);
      state.setSession({ changedPhoneNumber: '07700 900125' });
      await enter();
      await bed.tap('Confirm');
      expect(bed.store.user.value?.phoneNo).toBe('07700900125');
    });

    it('let the driver ask for a new code again when that has failed', async () => {
      await enter();
      registration.resendVerificationCode.mockReturnValueOnce(throwError(() => new Error('no network')));
      await bed.tap('Resend code');
      // The first request has failed, and this second tap shows that the button was not left
      // blocked.
      await bed.tap('Resend code');
      expect(registration.resendVerificationCode).toHaveBeenCalledTimes(2);
    });
  });

  describe('for the password', () => {
    // The confirmation is typed while the new password is still empty and so fails at first; it
    // becomes valid only if typing the new password checks it again.
    const type = async (currentPassword: string, newPassword: string, confirmNewPassword: string) => {
      // The last one first: what is typed later has to check it again.
      await bed.type('confirmNewPassword', confirmNewPassword);
      await bed.type('newPassword', newPassword);
      await bed.type('currentPassword', currentPassword);
    };

    // One row is accepted. The others fail because the new password equals the current one,
    // because the confirmation differs in a capital letter, and because five characters are too
    // few.
    it.each([
      ['secret1', 'secret2', 'secret2', true],
      ['secret2', 'secret2', 'secret2', false],
      ['secret1', 'secret2', 'Secret2', false],
      ['secret1', 'short', 'short', false],
    ])('take %s, %s and %s: %s', async (current, next, confirmed, isTaken) => {
      await bed.enter(ChangePasswordPage);
      await type(current, next, confirmed);
      expect(bed.isActionEnabled).toBe(isTaken);
    });

    // The last row is refused by the service although the form was valid, so the password in the
    // store must stay the old one.
    it.each([
      { what: 'replace a remembered one', isRemembered: true, answer: done(), stored: 'secret2' },
      { what: 'remember none unasked', isRemembered: false, answer: done(), stored: null },
      { what: 'keep the old one', isRemembered: true, answer: refused('Not valid'), stored: 'secret1' },
    ])('$what', async ({ isRemembered, answer, stored }) => {
      bed.store.setRememberUserPassword(isRemembered);
      bed.store.setStoredPassword(isRemembered ? 'secret1' : null);
      registration.changePassword.mockReturnValueOnce(answer);
      await bed.enter(ChangePasswordPage);
      await type('secret1', 'secret2', 'secret2');
      await bed.tap('Save');
      // The confirmation serves the form alone and is not sent.
      expect(registration.changePassword).toHaveBeenCalledExactlyOnceWith('secret1', 'secret2');
      expect(bed.store.storedPassword.value).toBe(stored);
    });
  });

  it('log out a driver whose account is deleted, once the job is done and however the alert closes', async () => {
    // The driver is on a job, so the way out has to stop after the sheet is closed.
    state.setDriverStatus({ isSignedOn: true, isOnDespatchedJob: true });
    bed.alerts.ask.mockResolvedValueOnce({ role: 'backdrop' });
    await bed.enter(DeleteAccountModalComponent);
    await bed.type('password', 'driver1');
    bed.find('form')?.dispatchEvent(new Event('submit'));
    await bed.settle();
    expect(post).toHaveBeenCalledExactlyOnceWith('driverdelete', { password: 'driver1' });
    expect(dialog.dismiss).toHaveBeenCalled();
    // The account is deleted by now, but neither the alert nor the logout may come during the job.
    expect(bed.alerts.ask).not.toHaveBeenCalled();

    // The end of the job is what lets the waiting method go on, without another tap.
    state.setDriverStatus({ isOnDespatchedJob: false });
    await bed.settle();
    expect(login.logout).toHaveBeenCalledExactlyOnceWith(true);
  });
});
