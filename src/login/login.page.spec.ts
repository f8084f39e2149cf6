/*
 * Drives the login page through a test bed that types, taps and reads the text, then checks what
 * reaches the mocked login, the alerts, the navigation and the device store. A kept user or a
 * fleet list has to be in place before `enter`, because the page looks for them in
 * ionViewWillEnter. The third argument of the login shows how the fleet was settled: an id,
 * NO_FLEET_ID when the driver wants or has none, or undefined when the choice is left to the
 * login. A second `enter` plays a return to the page.
 */
import { NEVER, of, throwError } from 'rxjs';

import { DriverManagementResult } from '../backoffice/driver-management-result';
import { HandledError } from '../backoffice/errors';
import { LoginPage } from './login.page';
import { NO_FLEET_ID } from './login.service';
import { ann, LoginPageTestBed } from './testing/login-page-test-bed';

/**
 * Fails on subscription, as a refused request does. The code matters more than the text: the page
 * turns NO_FLEETS into an empty list, while another failure of the fleet request is tried again.
 */
const refuse = (code: DriverManagementResult, text = 'refused') =>
  throwError(() => new HandledError(code, of(text)));
/**
 * The ids follow the position: Harbour is 1, City 2 and Swift 3, which is the 3 that a login to
 * Swift is expected to carry.
 */
const [harbour, city, swift] = ['Harbour', 'City', 'Swift'].map((fleetName, index) => ({
  fleetID: index + 1,
  fleetName,
}));

describe('LoginPage', () => {
  let bed: LoginPageTestBed;
  beforeEach(() => (bed = new LoginPageTestBed()));

  // Needs a user first, either typed or kept in the store, or the login stays out of reach.
  const logInWith = async (password: string) => {
    await bed.type('password', password);
    await bed.tap('Login');
  };

  it('logs in whom the driver types, without asking for a fleet', async () => {
    await bed.enter(LoginPage);
    await bed.type('user', ' 0123 456 789');
    await logInWith('secret');

    // The spaces are gone, also the leading one. The fleet is undefined because the list of fleets
    // stays null without a kept account.
    expect(bed.login.mock.calls).toEqual([['0123456789', 'secret', undefined]]);
    expect(bed.navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith('/home');
    expect(bed.availableFleets).not.toHaveBeenCalled();
  });

  // Each refused row breaks one rule: four digits are one too few, five characters are one too few
  // for a password, and a letter spoils a number that has five digits. The last row sits exactly
  // on both limits.
  it.each([
    ['1234', 'secret', false],
    ['12345', 'secre', false],
    ['1234x5', 'secret', false],
    ['12345', 'secret', true],
  ])('takes %s with the password %s: %s', async (user, password, isEnabled) => {
    await bed.enter(LoginPage);
    await bed.type('user', user);
    await bed.type('password', password);
    expect(bed.isActionEnabled).toBe(isEnabled);

    // Tapping while the form is incomplete must not log in, but it does bring up the hint about
    // what is missing.
    await bed.tap('Login');
    expect(bed.login).toHaveBeenCalledTimes(isEnabled ? 1 : 0);
    expect(bed.text.includes('At least')).toBe(!isEnabled);
  });

  it('says why it fails, offers a new password, and keeps what was typed', async () => {
    await bed.enter(LoginPage);
    await bed.type('user', '12345');
    // Holds for the next login only; later ones get the usual answer of the mock again.
    bed.login.mockReturnValueOnce(refuse(DriverManagementResult.INVALID_PASSWORD, 'Password is not valid'));
    await logInWith('wrong1');

    // Compares just the properties named here, but the arrays must match in length: one alert with
    // exactly two buttons.
    expect(bed.alerts.show.mock.calls).toMatchObject([
      [
        {
          message: { text: 'Password is not valid' },
          buttons: [{ text: 'login.forgotPassword' }, { text: 'common.ok' }],
        },
      ],
    ]);
    expect(bed.navigation.navigateRoot).not.toHaveBeenCalled();
    await bed.enter(LoginPage);
    // The button can only be enabled if both fields survived the failure and the return, since an
    // empty one would disable it.
    expect(bed.isActionEnabled).toBe(true);
  });

  describe('with a kept account', () => {
    beforeEach(() => {
      bed.store.setUser(ann);
      bed.availableFleets.mockReturnValue(of([harbour, city, swift]));
    });

    // Works only while Harbour is the fleet shown, as that is the text it taps. The answer is
    // queued before the tap, and the page gets time to take it over before the test goes on.
    const chooseFleet = async (fleet: unknown) => {
      bed.alerts.choose.mockResolvedValueOnce(fleet);
      await bed.tap('Harbour');
      await vi.waitFor(() => expect(bed.alerts.choose).toHaveBeenCalled());
      await bed.settle();
    };

    it('proposes the fleet used last, and lists the others', async () => {
      await bed.enter(LoginPage);
      expect(bed.text).toContain('ending ****0123');
      await chooseFleet(swift);

      const [{ choices }] = bed.alerts.choose.mock.calls[0] as [{ choices: { value: unknown }[] }];
      // The page offers a new fleet, as null, followed by the list, and drops the current entry:
      // null, Harbour, City, Swift without Harbour.
      expect(choices.map(({ value }) => value)).toEqual([null, city, swift]);
      await logInWith('secret');
      expect(bed.login.mock.calls).toEqual([[ann, 'secret', 3]]);
    });

    it('asks for no fleet when the driver wants a new one', async () => {
      await bed.enter(LoginPage);
      // Null is a choice of its own here. An undefined answer would leave Harbour selected, and
      // the login would ask for fleet 1.
      await chooseFleet(null);
      await logInWith('secret');
      expect(bed.text).toContain('New Fleet');
      expect(bed.login.mock.calls).toEqual([[ann, 'secret', NO_FLEET_ID]]);
    });

    it('asks for no fleet when the account has none, and for the server’s choice until that is known', async () => {
      // A list that never answers stays null, so the first login passes undefined. The refusal
      // below counts as an answer, an empty list, and so the second login passes NO_FLEET_ID.
      bed.availableFleets.mockReturnValueOnce(NEVER);
      await bed.enter(LoginPage);
      await logInWith('secret');
      bed.availableFleets.mockReturnValueOnce(refuse(DriverManagementResult.NO_FLEETS));
      await bed.enter(LoginPage);
      await logInWith('secret');
      expect(bed.login.mock.calls.map(([, , fleetId]) => fleetId)).toEqual([undefined, NO_FLEET_ID]);
    });

    it('asks for the fleets again, ever more slowly, until the page is left or the user switched', async () => {
      vi.useFakeTimers();
      let requests = 0;
      // Counts inside the error factory, which runs on each subscription. A retry subscribes again
      // to the same observable without calling the mock again, so the calls of the mock would not
      // show it.
      const failing = () =>
        throwError(() => {
          requests++;
          return new Error('no network');
        });
      bed.availableFleets.mockImplementation(failing);
      // Not awaited at once: under fake timers, a timer inside `enter` fires only when the clock
      // is moved.
      const opened = bed.enter(LoginPage);
      await vi.advanceTimersByTimeAsync(0);
      await opened;
      const counts = [];
      // The waits follow the page's delays of 1000, 2500, 5000 and 10,000 ms. After 999 ms there
      // is still one request, the next millisecond brings the second, and each further wait brings
      // one more.
      for (const wait of [999, 1, 2500, 5000, 10_000]) {
        await vi.advanceTimersByTimeAsync(wait);
        counts.push(requests);
      }
      expect(counts).toEqual([1, 2, 3, 4, 5]);

      (bed.find('footer button') as HTMLElement).click();
      // The sixth request was due 20 seconds after the fifth, so a silent minute shows that the
      // pending retry was cancelled with the subscription.
      await vi.advanceTimersByTimeAsync(60_000);
      expect(requests).toBe(5);
    });

    it('lets another user log in, who finds neither the fleet nor the password of the last one', async () => {
      bed.store.setRememberUserPassword(true);
      bed.store.setStoredPassword('secret');
      await bed.enter(LoginPage);
      await bed.tap('Switch User');
      expect(bed.store.storedPassword.value).toBeNull();

      await bed.type('user', '55555');
      // Back from the page behind "Forgot Password?".
      await bed.enter(LoginPage);
      await logInWith('other1');
      expect(bed.login.mock.calls).toEqual([['55555', 'other1', undefined]]);
      // Switching alone does not replace the kept account. The real login service does that after
      // a successful login, and here the login is a mock.
      expect(bed.store.user.value).toEqual(ann);
    });
  });

  describe('remembers the password', () => {
    beforeEach(() => bed.store.setUser(ann));

    it('of a login that asks for it, and uses it until the driver changes it', async () => {
      await bed.enter(LoginPage);
      await bed.tap('Remember Password');
      await logInWith('secret');
      expect(bed.store.storedPassword.value).toBe('secret');

      bed.leave();
      // Forgets the first login but keeps the mocked answer, so that the list below holds the
      // second one alone.
      bed.login.mockClear();
      await bed.enter(LoginPage);
      // With a remembered password there is no field to fill in, and the login takes the stored
      // one.
      expect(bed.find('input[name=password]')).toBeNull();
      await bed.tap('Login');
      expect(bed.login.mock.calls).toEqual([[ann, 'secret', NO_FLEET_ID]]);

      await bed.tap('Change');
      // Change empties the password and unticks the box, so the driver has to type again, and the
      // new password is not stored unless the box is ticked once more.
      expect(bed.isActionEnabled).toBe(false);
      await logInWith('secret2');
      expect([bed.store.storedPassword.value, bed.store.rememberUserPassword.value]).toEqual([null, false]);
    });

    it('only on a phone with a screen lock', async () => {
      bed.hasScreenLock.mockResolvedValue(false);
      await bed.enter(LoginPage);
      await bed.tap('Remember Password');
      // The page looks up the screen lock asynchronously before it asks, so the alert may come
      // some time after the tap.
      await vi.waitFor(() =>
        expect(bed.alerts.ask.mock.calls).toEqual([[{ message: 'login.rememberPwdSecurityReminder' }]]),
      );
      await logInWith('secret');
      expect(bed.login).toHaveBeenCalledOnce();
      expect(bed.store.storedPassword.value).toBeNull();
    });
  });

  describe('on a phone that is locked to a vehicle', () => {
    beforeEach(() => {
      // Fleet 12 is deliberately not in the list of the account, which has only Harbour, so the
      // text shows which of the two the page uses.
      bed.store.setLockdownDetails({ fleetID: 12, fleetName: 'North', vehicleID: 1 });
      bed.store.setUser(ann);
      bed.availableFleets.mockReturnValue(of([harbour]));
    });

    it('shows the fleet of the lock and leaves it to the login to ask for that', async () => {
      bed.store.setRememberUserPassword(true);
      bed.store.setStoredPassword('secret');
      await bed.enter(LoginPage);
      expect(bed.text).toContain('North');
      expect(bed.text).not.toMatch(/Harbour|Remember|shared/);
      // A stored password does not count on a locked phone: the button stays disabled until one is
      // typed.
      expect(bed.isActionEnabled).toBe(false);
      await logInWith('secret');
      // Undefined, not 12: LoginService puts in the fleet of the lock itself.
      expect(bed.login.mock.calls).toEqual([[ann, 'secret', undefined]]);
    });

    it('lets a driver in who is to join that fleet', async () => {
      await bed.enter(LoginPage);
      bed.login.mockReturnValueOnce(refuse(DriverManagementResult.FLEET_NOT_LINKED));
      await logInWith('secret');
      // The refusal makes the page log in a second time by itself, now with NO_FLEET_ID, which
      // also overrides the lock in LoginService. The driver sees no alert and lands on the next
      // page once.
      expect(bed.login.mock.calls.map(([, , fleetId]) => fleetId)).toEqual([undefined, NO_FLEET_ID]);
      expect(bed.navigation.navigateRoot).toHaveBeenCalledOnce();
      expect(bed.alerts.show).not.toHaveBeenCalled();
    });
  });
});
