import type { Locator, Page } from '@playwright/test';

import { alert, logIn, ok, startShift } from './driver.ts';
import { becomePhone } from './phone.ts';
import { expect, shoot, test } from './road.ts';

const button = (place: Page | Locator, name: string) => place.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });

async function openDetails(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Alex Morgan' }).click();
  await button(page, 'Personal Information').click();
  await expect(field(page, 'Name').first()).toHaveValue('Alex Morgan');
}

for (const timezoneId of ['Pacific/Kiritimati', 'Pacific/Honolulu']) {
  test.describe(`in ${timezoneId}`, () => {
    test.use({ timezoneId });

    test('sends the details as they are on the screen', async ({ fleet, page }) => {
      await logIn(page);
      await openDetails(page);
      const birthday = page.getByLabel('Date of birth');
      await expect(birthday).toHaveValue('1986-04-12');
      await shoot(page, 'details');
      await field(page, 'Name').fill('');
      await field(page, 'Name').pressSequentially("anne-marie o'neil");
      await expect(field(page, 'Name')).toHaveValue("Anne-Marie O'Neil");
      await button(page, 'Save').click();
      const details = { fullname: "Anne-Marie O'Neil", dob: '04/12/1986', mobileTelNo: '07700900001' };
      await fleet.take('setdetails', { body: { demographic: details } });

      await expect(page.getByRole('heading', { name: "Anne-Marie O'Neil" })).toBeVisible();
      await shoot(page, 'profile');
    });
  });
}

test('has a changed mobile number confirmed, at the latest before the next shift', async ({
  fleet,
  page,
}) => {
  const changeNumber = async (number: string) => {
    await field(page, 'Mobile').fill(number);
    await button(page, 'Save').click();
    await expect(page.getByText(`Confirmation code sent to ${number}`)).toBeVisible();
  };
  const code = field(page, 'Confirmation code');
  await logIn(page);
  await openDetails(page);
  await changeNumber('07700 900123');
  await code.fill('0042');
  await shoot(page, 'confirm-update');
  await button(page, 'Confirm').click();
  await fleet.take('driververify', { body: { verifyCode: '0042' } });
  await expect(page.getByText('Verification code is not valid')).toBeVisible();

  await button(page, 'Not your phone number?').click();
  await changeNumber('07700 900124');
  await button(page, 'Resend code').click();
  await fleet.take('driverregister');
  await expect(button(page, 'Resend code')).toBeEnabled();
  await code.fill('1234');
  await button(page, 'Confirm').click();
  await expect(page).toHaveURL(/\/profile$/);

  await button(page, 'Personal Information').click();
  await changeNumber('07700 900125');
  await page.locator('app-confirm-update').getByRole('button', { name: 'Back' }).click();
  await page.locator('app-personal-info').getByRole('button', { name: 'Back' }).click();
  await page.locator('app-profile').getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/\/signup\/phone\/confirm$/);
  await code.fill('1234');
  await button(page, 'Confirm').click();
  await expect(button(page, 'Start Shift')).toBeVisible();

  // The fleet has forgotten the old number by now.
  await page.reload();
  await field(page, 'Password').fill('driver1');
  await button(page, 'Login').click();
  await fleet.take('driverlogin', { body: { loginID: '07700900125' } });
  await expect(button(page, 'Start Shift')).toBeVisible();
});

test('changes the password, also the one that the phone remembers', async ({ fleet, page }) => {
  await becomePhone(page);
  await page.goto('/');
  await page.getByText('Remember Password').click();
  await field(page, 'Phone Number').fill('07700900001');
  await field(page, 'Password').fill('driver1');
  await button(page, 'Login').click();
  await expect(button(page, 'Start Shift')).toBeVisible();
  await openDetails(page);
  await button(page, 'Change password').click();
  // The page that it comes from has such a button, too.
  const form = page.locator('app-change-password');

  await field(page, 'Old password').fill('driver1');
  await field(page, 'New password').fill('driver1');
  await field(page, 'Confirm new password').fill('driver1');
  await expect(page.getByText('New password same as the old password')).toBeVisible();
  await expect(button(form, 'Save')).toBeDisabled();
  await shoot(page, 'password-same');
  await field(page, 'New password').fill('secret1');
  await field(page, 'Confirm new password').fill('secret1');
  await fleet.refuse('setpassword', 62);
  await button(form, 'Save').click();
  await expect(page.getByText('The new password is invalid')).toBeVisible();
  await shoot(page, 'password-refused');
  await button(form, 'Save').click();
  await expect(page).toHaveURL(/\/personal-info$/);

  await page.reload();
  await button(page, 'Login').click();
  await fleet.take('driverlogin', { body: { password: 'secret1' } });
  await expect(button(page, 'Start Shift')).toBeVisible();
});

test('deletes the account of a driver who knows the password, and logs out', async ({ fleet, page }) => {
  await logIn(page);
  await startShift(page);
  await openDetails(page);
  await button(page, 'Delete Account').click();
  const dialog = page.locator('ion-modal');
  const password = dialog.getByRole('textbox', { name: 'Password' });
  await password.fill('driver2');
  await dialog.getByRole('button', { name: 'Delete Account' }).click();
  await expect(dialog.getByText('Password is incorrect.')).toBeVisible();
  await shoot(page, 'delete-account');
  // It has the focus until it is gone.
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await password.pressSequentially('driver1');
  await dialog.getByRole('button', { name: 'Delete Account' }).click();
  await expect(alert(page)).toContainText('Account deleted');
  await shoot(page, 'account-deleted');
  await ok(page).click();
  await fleet.take('SOF');
  await expect(button(page, 'Login')).toBeVisible();
});

test('offers no deletion where the fleet does not allow it', async ({ page }) => {
  await page.route(/\?driverlogin$/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), canDeleteDriver: false } });
  });
  await logIn(page);
  await openDetails(page);
  await expect(button(page, 'Change password')).toBeVisible();
  await expect(button(page, 'Delete Account')).toBeHidden();
});

test.describe('in the app of one fleet', () => {
  test.use({ baseURL: ({ fleetUrl }, use) => use(fleetUrl.replace('localhost', 'citycars.localhost')) });

  test('changes only how the driver can be reached', async ({ fleet, page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: /^Already have an account/ }).click();
    // The page before has such fields too, and takes a moment to go.
    const login = page.locator('app-login');
    await login.getByLabel('Enter your phone number').fill('07700 900001');
    await login.getByLabel('Enter your password', { exact: true }).fill('driver1');
    await button(page, 'Login').click();
    await expect(button(page, 'Start Shift')).toBeVisible();
    await openDetails(page);
    await expect(field(page, 'Postcode').first()).toBeDisabled();
    await shoot(page, 'details-of-fleet');
    await expect(button(page, 'Update Mobile Phone')).toBeDisabled();
    await field(page, 'Email').first().fill('alex@example.com');
    await button(page, 'Update Email').click();
    expect((await fleet.take('setdetails')).body).toEqual({ demographic: { email: 'alex@example.com' } });
    await expect(page).toHaveURL(/\/profile$/);
  });
});
