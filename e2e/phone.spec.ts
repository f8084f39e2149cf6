import { alert, finishShift, logIn, ownQueue, startShift } from './driver.ts';
import { leaveDestinationOpen, step, takeJob, total, waitForWork } from './job.ts';
import { becomePhone, leaveApp, overlay, pressBox, withoutFleetPlugins } from './phone.ts';
import { drive, pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

test('takes a driver through a shift over the native layer of a phone', async ({
  fleet,
  page,
  pageErrors,
}) => {
  await becomePhone(page);
  await logIn(page);
  await fleet.take('driverlogin', { body: { device: 'android', deviceID: 'phone-1' } });
  await startShift(page);
  await fleet.take('SON', { body: { SN: 'phone-1', LA: 51_507_400 } });
  await expect(ownQueue(page)).toContainText('Station');
  // Where the phone tells that the app is on the screen, the app asks for an offer that it may have missed.
  await fleet.take('DAFG');
  await fleet.drop();
  await fleet.take('CO');
  await finishShift(page);
  await fleet.take('SOF');

  const login = page.getByRole('button', { name: 'Login', exact: true });
  const start = page.getByRole('button', { name: 'Start Shift' });
  await page.reload();
  await page.getByRole('textbox', { name: 'Password' }).fill('driver1');
  await page.getByText('Remember Password').click();
  await login.click();
  await expect(start).toBeVisible();
  await page.reload();
  await login.click();
  await expect(start).toBeVisible();
  expect(pageErrors).toEqual([]);
});

test('takes a job in a build without the plugins of a fleet', async ({ fleet, page }) => {
  await becomePhone(page);
  await withoutFleetPlugins(page);
  await waitForWork(page);
  await fleet.take('SON', { body: { LA: 51_507_400 } });
  await takeJob(page, fleet, 'cash');
});

test('tells a driver who refuses the position how to allow it', async ({ page }) => {
  await becomePhone(page, 'DENIED_ALWAYS');
  const alert = page.getByRole('alertdialog');
  const ok = alert.getByRole('button', { name: 'Ok' });
  await page.goto('/');
  await expect(alert).toContainText('Using Your Location');
  await shoot(page, 'location-disclosure');
  await ok.click();

  await page.getByRole('textbox', { name: 'Phone Number' }).fill('07700900001');
  await page.getByRole('textbox', { name: 'Password' }).fill('driver1');
  await page.getByRole('button', { name: 'Login', exact: true }).click();
  const warning = page.getByRole('button', { name: 'GPS Permissions incorrect' });
  await warning.click();
  await expect(alert).toContainText('set the permission for the Driver App');
  await ok.click();
  await expect(warning).toBeHidden();
});

test('keeps the driver at the payment while the card is charged', async ({ fleet, page }) => {
  await becomePhone(page);
  await waitForWork(page);
  await takeJob(page, fleet, 'card');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await fleet.lose('CCA');
  await page.getByRole('button', { name: 'Paid' }).click();
  await expect(page.getByText('Please wait for authorisation')).toBeVisible();
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await pass(page, 2);
  await expect(page).toHaveURL(/\/pay$/);
  await fleet.send('CCA', { JN: 1001, CCAO: true });
  await expect(ownQueue(page)).toBeVisible();
});

test('shows the running fare over the navigation app', async ({ fleet, page }) => {
  await becomePhone(page);
  await waitForWork(page);
  await takeJob(page, fleet, 'metered');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await leaveApp(page, true);
  await pass(page, 8);
  await expect.poll(() => overlay(page)).toMatchObject({ countryCode: 'GBR', farePrice: 3 });
  await drive(page, 0, 12);
  await pass(page, 200);
  const fare = Number((await overlay(page))?.['farePrice']);
  expect(fare).toBeGreaterThan(3);
  await expect(total(page)).toHaveText(`£${fare.toFixed(2)}`);

  await leaveApp(page, false);
  await pass(page, 8);
  await expect.poll(() => overlay(page)).toBeNull();
});

test('follows the meter box in the car from the street hire to the money', async ({ fleet, page }) => {
  await fleet.configure({ STM: 'Y' });
  await becomePhone(page);
  await waitForWork(page);
  await pressBox(page, 'ERROR');
  await expect(page.getByText('Error in connecting Kelvo Box')).toBeVisible();
  await pressBox(page, '0');
  await fleet.take('STH');
  await expect(page).toHaveURL(/\/home\/job\/streethire$/);
  await leaveDestinationOpen(page);
  await pressBox(page, '1');
  await expect(page).toHaveURL(/\/pay$/);
  // As it stands on the box.
  await page.getByRole('textbox', { name: 'Day rate' }).fill('7.4');
  await page.getByRole('button', { name: 'Paid' }).click();
  await expect(ownQueue(page)).toBeVisible();

  await takeJob(page, fleet, 'cash');
  await pressBox(page, '1');
  await fleet.take('AA');
  await fleet.take('PO');
  await expect(page).toHaveURL(/\/pay$/);
  await expect(alert(page)).toBeHidden();
});
