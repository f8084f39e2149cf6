import { TestBed } from '@angular/core/testing';
import { Observable, of, throwError } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { RegisterStep } from '../app/state/stored-records';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { HandledError } from '../backoffice/errors';
import { DriverAccountStatus, Fleet } from '../backoffice/model/fleet';
import { DriverMembership } from '../onboarding/model/onboarding-driver';
import { OnboardingService } from '../onboarding/onboarding.service';
import { RegisterService } from '../register/register.service';
import { NewUiLoginPage } from './new-ui-login.page';
import { ann, LoginPageTestBed } from './testing/login-page-test-bed';

const active = { jwt: 'token', driverStatus: DriverAccountStatus.ACTIVE };
const fleet = { fleetID: 7 } as Fleet;

describe('NewUiLoginPage', () => {
  let bed: LoginPageTestBed;
  const join = vi.fn((): Observable<unknown> => of({}));
  const getDriver = vi.fn((): Observable<unknown> => of({}));

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: RegisterService, useValue: { sendWhitelabelInviteCode: join } },
        { provide: OnboardingService, useValue: { getDriver } },
      ],
    });
    bed = new LoginPageTestBed();
    varyEnvironment({ siteId: '12', fleetName: 'City Cars' });
  });

  const logIn = async (user = '12345') => {
    await bed.enter(NewUiLoginPage);
    await bed.type('user', user);
    await bed.type('password', 'secret');
    await bed.tap('Login');
  };
  const { ACTIVE, ONBOARDING } = DriverMembership;
  const { PHONE_CONFIRM } = RegisterStep;

  it.each([
    { who: 'the test user', user: '07700900999', session: {}, opens: '/home' },
    {
      who: 'a driver whose phone number is not confirmed',
      session: { driverStatus: DriverAccountStatus.REGISTERED },
      opens: 'new/signup/verify',
    },
    {
      who: 'a driver in the middle of registering',
      session: { driverStatus: DriverAccountStatus.UNKNOWN },
      stage: { userId: ann.id, step: PHONE_CONFIRM },
      opens: 'new/signup/verify',
    },
    {
      who: 'a driver who has confirmed the number elsewhere',
      stage: { userId: ann.id, step: PHONE_CONFIRM },
      leaves: null,
      opens: '/home',
    },
    {
      who: 'a driver after whom somebody else began to register',
      session: { driverStatus: DriverAccountStatus.UNKNOWN },
      stage: { userId: 6, step: PHONE_CONFIRM },
      opens: '/home',
    },
    { who: 'a driver of the fleet', membership: ACTIVE, opens: '/home' },
    { who: 'a driver new to the fleet', membership: ONBOARDING, opens: 'new/onboarding/tasks' },
    { who: 'a driver without a fleet', session: { fleet: null }, joins: 1, opens: '/home' },
  ])(
    'leads $who on to $opens',
    async ({
      user,
      session,
      stage = { userId: null, step: null },
      leaves = stage,
      membership,
      joins = 0,
      opens,
    }) => {
      TestBed.inject(AppStateService).setSession({ ...active, fleet, ...session });
      bed.store.setRegisterStage(stage);
      // As the login leaves it.
      bed.login.mockImplementationOnce(() => of(bed.store.setUser(ann)));
      getDriver.mockReturnValue(of({ membership }));
      await logIn(user);

      expect(bed.login).toHaveBeenCalledExactlyOnceWith(user ?? '12345', 'secret', undefined);
      expect(bed.navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith(opens);
      expect(join).toHaveBeenCalledTimes(joins);
      expect(bed.store.registerStage.value).toEqual(leaves);
    },
  );

  it('lets a driver work although the administration does not answer', async () => {
    TestBed.inject(AppStateService).setSession({ ...active, fleet });
    getDriver.mockReturnValueOnce(throwError(() => new Error('timeout')));
    await logIn();
    expect(bed.navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith('/home');
  });

  it.each([
    [new HandledError(55, of('Please contact your fleet')), { text: 'Please contact your fleet' }],
    [new Error('no network'), 'error.onboarding.joinFleetError'],
  ])('says why the driver cannot join the fleet, and keeps what was typed: %s', async (failure, message) => {
    TestBed.inject(AppStateService).setSession(active);
    join.mockReturnValueOnce(throwError(() => failure));
    await logIn();
    await vi.waitFor(() => expect(bed.alerts.show.mock.calls).toEqual([[{ message }]]));
    expect(bed.navigation.navigateRoot).not.toHaveBeenCalled();
    expect(bed.isActionEnabled).toBe(true);
  });

  it('fills in the remembered password, and never shows it', async () => {
    bed.store.setUser(ann);
    bed.store.setRememberUserPassword(true);
    bed.store.setStoredPassword('secret');
    await bed.enter(NewUiLoginPage);
    expect(bed.isActionEnabled).toBe(true);
    expect(bed.find('[aria-label="Show password"]')).toBeNull();
  });
});
