/*
 * Sets a new password with the code from an SMS, once in the general app and once in the app of a
 * single fleet. Both ask for the phone number, then the code, then the password twice, but they
 * end differently. The first logs the driver in by itself and offers the shift; the second returns
 * to the login page, where the driver's own login joins the fleet and leads to the onboarding
 * tasks.
 */
import type { Page } from '@playwright/test';

import { alert, ok } from './driver.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Without `exact`, Password would also match Confirm Password, and the fill would fail as
 * ambiguous.
 */
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });

test('gives a driver a new password by the code of an SMS, and logs in with it', async ({ fleet, page }) => {
  await page.goto('/');
  await button(page, 'Forgot Password?').click();
  await field(page, 'Phone number').fill('07700 900999');
  await button(page, 'Next >').click();
  await expect(page.getByText('Account could not be found')).toBeVisible();
  await shoot(page, 'password-unknown');
  // An unknown number leaves the driver on the same page, so the field is simply filled again.
  await field(page, 'Phone number').fill('07700 900001');
  await button(page, 'Next >').click();
  await expect(page.getByText('sent you a confirmation code to 07700 900001')).toBeVisible();
  await shoot(page, 'password-code');

  // The code comes late, and the driver asks again.
  await button(page, 'Back').click();
  await button(page, 'Next >').click();
  await expect(alert(page)).toContainText('sent to 07700 900001 is still valid');
  await shoot(page, 'password-still-valid');
  await ok(page).click();
  // The notice has led on to the code page again, where the code sent the first time still counts.
  await field(page, 'Confirmation code').fill('123456');
  await button(page, 'Verify code').click();
  await field(page, 'Password').fill('secret1');
  await field(page, 'Confirm Password').fill('secret2');
  // The two passwords are compared when the field is left; `fill` alone keeps the focus in it.
  await field(page, 'Confirm Password').blur();
  await expect(page.getByText('New password and confirm password do not match')).toBeVisible();
  await shoot(page, 'password-new');
  await field(page, 'Confirm Password').fill('secret1');
  await button(page, 'Change password').click();
  // Nobody has filled in a login form: the app uses the number, with its space as typed, and the
  // new password.
  await fleet.take('driverlogin', { body: { loginID: '07700 900001', password: 'secret1' } });
  await expect(page.getByRole('button', { name: 'Start Shift' })).toBeVisible();
});

test.describe('in the app of one fleet', () => {
  // Set inside this group, so the test above keeps the plain host.
  test.use({ baseURL: ({ fleetUrl }, use) => use(fleetUrl.replace('localhost', 'citycars.localhost')) });

  test('leads a driver with a new password on to where the fleet wants to see them', async ({
    fleet,
    page,
  }) => {
    await page.goto('/');
    await page.getByRole('button', { name: /^Already have an account/ }).click();
    await button(page, 'Forgot Password?').click();
    // The login page has such a field too, and takes a moment to go.
    await page.locator('app-enter-phone').getByLabel('Enter your phone number').fill('07700 900003');
    await shoot(page, 'recovery-phone');
    await button(page, 'Continue').click();
    await field(page, 'Confirmation code').fill('123456');
    await shoot(page, 'recovery-code');
    await button(page, 'Continue').click();
    await field(page, 'Enter your password').fill('secret1');
    await field(page, 'Repeat your password').fill('secret1');
    await shoot(page, 'recovery-new');
    await button(page, 'Change password').click();

    // No fleet yet: there is no record of the driver to read, and the login joins the fleet.
    await expect(page).toHaveURL(/\/new\/login$/);
    // Just the password is filled in here; the phone number is not asked for a second time.
    await field(page, 'Enter your password').fill('secret1');
    await button(page, 'Login').click();
    await fleet.take('driverjoin', { body: { inviteCode: '' } });
    await expect(page).toHaveURL(/\/new\/onboarding\/tasks$/);
  });
});
