import type { Page } from '@playwright/test';

import { alert, ok } from './driver.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });

/** Runs in the page. */
const valuesOf = (boxes: Element[]) => boxes.map((box) => (box as HTMLInputElement).value).join('');

/** What was sent, and with which authorisation. */
const requestOf = (page: Page, verb: string) =>
  page.waitForRequest((request) => request.url().endsWith(`?${verb}`));

test('takes a newcomer from the invitation of a fleet to the first shift', async ({ fleet, page }) => {
  await page.goto('/signup/phone?code=joincityca');
  const receive = button(page, 'Receive Code');
  await field(page, 'Phone number').fill('+447700900123');
  await field(page, 'Password').fill('secret1');
  await expect(receive).toBeDisabled();
  await expect(page.getByRole('alert')).toHaveText('Digits only, such as 07700 900123');
  await shoot(page, 'register-phone-wrong');
  await field(page, 'Phone number').fill('07700 900001');
  await shoot(page, 'register-phone');
  await receive.click();
  await expect(page.getByText('Sorry, this number is already taken.')).toBeVisible();
  await shoot(page, 'register-phone-taken');
  await field(page, 'Phone number').fill('07700 900123');
  await receive.click();

  const code = field(page, 'Confirmation code');
  await expect(page.getByText('Confirmation code sent to 07700 900123')).toBeVisible();
  await shoot(page, 'register-confirm');
  await code.fill('4321');
  await button(page, 'Confirm').click();
  await expect(page.getByText('Verification code is not valid')).toBeVisible();
  await code.fill('1234');
  await button(page, 'Confirm').click();

  // The invitation has come along.
  await fleet.take('driverjoin', { body: { inviteCode: 'JOINCITYCA' } });
  await expect(page).toHaveURL(/\/signup\/details$/);
  await page.locator('app-details').getByRole('button', { name: 'Back' }).click();
  await fleet.expectNone('driverjoin', 500);
  await page.locator('app-invite-code').getByRole('button', { name: 'Confirm' }).click();
  await expect(page).toHaveURL(/\/signup\/details$/);
  await shoot(page, 'register-details');
  await field(page, 'Full Name').pressSequentially('jo smith');
  await field(page, 'Email').fill('jo@example.com');
  await page.getByLabel('Date of birth').fill('1980-05-17');
  await field(page, 'Address').fill('1 High Street\nNorthbridge');
  await field(page, 'Postcode').fill('AB1 2CD');
  await field(page, 'Home Tel.').fill('0123 456');
  await page.getByText('My own car').click();
  await expect(field(page, 'Full Name')).toHaveValue('Jo Smith');
  await shoot(page, 'register-details-filled');
  await button(page, 'Next >').click();
  await fleet.take('setdetails', { body: { demographic: { fullname: 'Jo Smith', dob: '05/17/1980' } } });
  await button(page, 'Start Shift').click();
  await expect(page.getByRole('heading', { name: 'Queue List' })).toBeVisible();
});

test('finds back to the step at which the driver has closed the app', async ({ fleet, page }) => {
  /** As after the app was closed: the login knows the account. */
  const reopen = async () => {
    await page.reload();
    await field(page, 'Password').fill('secret1');
    await button(page, 'Login').click();
    await fleet.take('driverlogin', { body: { loginID: '07700900123' } });
  };
  await page.goto('/');
  await button(page, 'Sign Up').click();
  await field(page, 'Phone number').fill('07700 900123');
  await page.locator('app-phone-enter').getByLabel('Password', { exact: true }).fill('secret1');
  await button(page, 'Receive Code').click();
  await fleet.take('driverregister');
  await expect(field(page, 'Confirmation code')).toBeVisible();

  await reopen();
  await field(page, 'Confirmation code').fill('1234');
  await button(page, 'Confirm').click();
  await expect(field(page, 'Invite code')).toBeVisible();
  await reopen();
  await field(page, 'Invite code').fill('nosuchcode');
  await button(page, 'Confirm').click();
  await expect(page.getByText('This invite code is invalid')).toBeVisible();
  await shoot(page, 'register-invite');
  await button(page, 'Later').click();
  await expect(page).toHaveURL(/\/signup\/details$/);
});

test.describe('in the app of one fleet', () => {
  test.use({ baseURL: ({ fleetUrl }, use) => use(fleetUrl.replace('localhost', 'citycars.localhost')) });

  test('signs up a newcomer and leads on into the fleet', async ({ fleet, page }) => {
    await page.clock.install();
    await page.goto('/');
    await expect(page).toHaveURL(/\/new\/signup$/);
    await expect(page.getByRole('heading', { name: 'Welcome to City Cars Driver App' })).toBeVisible();
    await shoot(page, 'signup-empty');
    const next = button(page, 'Continue');
    await field(page, 'Enter your phone number').fill('07700 900001');
    await field(page, 'Enter your password').fill('secret1');
    await field(page, 'Repeat your password').fill('secret2');
    await expect(next).toBeDisabled();
    await expect(page.getByText('Passwords do not match.')).toBeHidden();
    await field(page, 'Repeat your password').blur();
    await expect(page.getByText('Passwords do not match.')).toBeVisible();
    await shoot(page, 'signup-mismatch');
    await field(page, 'Repeat your password').fill('secret1');
    await next.click();
    await expect(alert(page)).toContainText('Sorry, this number is already taken.');
    await ok(page).click();
    await fleet.skip();

    await field(page, 'Enter your phone number').fill('07700 900123');
    const registering = requestOf(page, 'driverregister');
    await next.click();
    expect((await registering).headers()['authorization']).toBeUndefined();
    const { body } = await fleet.take('driverregister');
    expect(body).toMatchObject({ phoneNumber: '07700 900123', password: 'secret1', fleetSiteID: 'CITY' });

    const boxes = page.getByPlaceholder('0');
    const resend = page.getByRole('button', { name: 'Resend code' });
    await expect(resend).toContainText(/\(0:\d\d\)/);
    await expect(resend).toBeDisabled();
    await shoot(page, 'signup-verify');
    await page.clock.runFor(31_000);
    await resend.click();
    const again = await fleet.take('driverregister');
    expect(Object.keys(again.body as object).sort()).toEqual([
      'appVersion',
      'device',
      'deviceID',
      'fleetSiteID',
      'pushID',
    ]);

    // The app is closed and opened again.
    await page.reload();
    await field(page, 'Enter your password').fill('secret1');
    await button(page, 'Login').click();
    await expect(boxes.first()).toBeFocused();
    // On a slow phone, the loading of the login may come as late as this, and take the focus.
    await boxes.first().click();
    await page.keyboard.type('4321');
    await expect.poll(() => boxes.evaluateAll(valuesOf)).toBe('4321');
    await next.click();
    await expect(alert(page)).toContainText('Verification code is not valid');
    await ok(page).click();
    await expect(boxes.last()).toHaveValue('1');
    await boxes.first().click();
    // Over the wrong code; then the end of it is taken back, and then all of it.
    for (const [taken, typed, code] of [
      [0, '9876', '9876'],
      [1, '5', '9875'],
      [3, '123', '9123'],
      [4, '1234', '1234'],
    ] as const) {
      for (let key = 0; key < taken; key++) {
        await page.keyboard.press('Backspace');
      }
      await page.keyboard.type(typed);
      await expect.poll(() => boxes.evaluateAll(valuesOf)).toBe(code);
    }
    await shoot(page, 'signup-verify-filled');
    await next.click();
    await fleet.take('driververify', { body: { verifyCode: '1234' } });
    await fleet.take('driverjoin', { body: { inviteCode: '' } });
    await expect(page).toHaveURL(/\/new\/onboarding\/tasks$/);
  });
});
