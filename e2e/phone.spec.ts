import { pairTerminal } from './card-terminal.ts';
import { alert, finishShift, logIn, ok, ownQueue, startShift } from './driver.ts';
import { leaveDestinationOpen, step, takeJob, total, waitForWork } from './job.ts';
import {
  becomePhone,
  leaveApp,
  overlay,
  phoneAtHand,
  pressBox,
  setNetwork,
  withoutFleetPlugins,
} from './phone.ts';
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

test('takes a job in a build without the plugins of a fleet', async ({ fleet, page, pageErrors }) => {
  await becomePhone(page);
  await withoutFleetPlugins(page);
  await waitForWork(page);
  await fleet.take('SON', { body: { LA: 51_507_400 } });
  await takeJob(page, fleet, 'cash');
  await pass(page, 60);
  expect(pageErrors).toEqual([]);
});

test('tells a driver who refuses the position how to allow it', async ({ page }) => {
  await becomePhone(page, { location: 'refused' });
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

for (const location of ['rough', 'refused', 'off'] as const) {
  test(`asks a driver no question a second time: position ${location}`, async ({ fleet, page }) => {
    await becomePhone(page, { location, mayNotify: false });
    // At the first start, the driver allowed it all.
    await page.addInitScript(() => localStorage.setItem('HAS_SHOWN_BG_LOC_POPUP', 'true'));
    await page.addLocatorHandler(page.getByText('Using Your Location'), () => ok(page).click());
    await waitForWork(page);
    await leaveApp(page, true);
    await fleet.offer();
    await pass(page, 30);
    await leaveApp(page, false);
    await pass(page, 30);
    const asked = location === 'off' ? ['notifications'] : ['notifications', 'location'];
    expect((await phoneAtHand(page)).questions).toEqual(asked);
    await fleet.send('DSR');
    const { body } = await fleet.take('DS');
    expect(Object.hasOwn(body as object, 'LA')).toBe(location === 'rough');
  });
}

test('rings for each offer on a phone that has better things to do', async ({ fleet, page }) => {
  await fleet.configure({ JCC: 'Y' });
  await becomePhone(page, { isBusy: true });
  await waitForWork(page);
  const reject = page.getByRole('button', { name: 'REJECT' });
  for (let offers = 0; offers < 2; offers++) {
    await fleet.offer();
    await expect(reject).toBeVisible();
    await pass(page, 8);
    await expect.poll(async () => (await phoneAtHand(page)).ringing).toEqual(['jobOfferAlertSound']);
    await reject.click();
    await expect(reject).toBeHidden();
  }
});

test('keeps the driver at the payment while the card is charged', async ({ fleet, page }) => {
  await becomePhone(page);
  await waitForWork(page);
  const paid = await takeJob(page, fleet, 'card');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await fleet.lose('CCA');
  await page.getByRole('button', { name: 'Paid' }).click();
  await expect(page.getByText('Please wait for authorisation')).toBeVisible();
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await pass(page, 2);
  await expect(page).toHaveURL(/\/pay$/);
  await fleet.send('CCA', { JN: paid, CCAO: true });
  await expect(ownQueue(page)).toBeVisible();
});

for (const platform of ['android', 'ios'] as const) {
  test(`takes a driver through a day on a phone: ${platform}`, async ({ fleet, page }) => {
    const isAndroid = platform === 'android';
    const told = async () => Object.values((await phoneAtHand(page)).notices).join();
    const ringing = async () => (await phoneAtHand(page)).ringing;
    await fleet.configure({ JCC: 'Y', MCC: 'Y', CPDT: 'SUMUP' });
    await fleet.switches({ tokenSeconds: 3600 });
    await becomePhone(page, { platform });
    await pairTerminal(page);
    await waitForWork(page);

    // Behind another app, where there is no network for a while.
    await setNetwork(page, false);
    await fleet.link('down');
    await leaveApp(page, true);
    await pass(page, 20);
    await expect.poll(told).toContain('Lost internet connection');
    await setNetwork(page, true);
    await fleet.link('up');
    await pass(page, 60);
    await expect.poll(told).toBe('');

    await fleet.offer('metered');
    await expect.poll(told).toContain('New Job Offer');
    await expect.poll(ringing).toEqual(isAndroid ? ['jobOfferAlertSound'] : []);
    await leaveApp(page, false);
    await page.getByRole('button', { name: 'START RIDE' }).click();
    await expect.poll(ringing).toEqual([]);

    // The navigation app leads to the passenger's destination.
    await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
    await expect(total(page)).toHaveText('£3.00');
    await leaveApp(page, true);
    await pass(page, 8);
    await expect
      .poll(() => overlay(page))
      .toEqual(isAndroid ? expect.objectContaining({ countryCode: 'GBR', farePrice: 3 }) : null);
    await drive(page, 0, 12);
    await pass(page, 200);
    await drive(page, 0, 0);
    if (isAndroid) {
      const fare = Number((await overlay(page))?.['farePrice']);
      expect(fare).toBeGreaterThan(3);
      await expect(total(page)).toHaveText(`£${fare.toFixed(2)}`);
    }
    await leaveApp(page, false);
    await expect.poll(() => overlay(page)).toBeNull();
    await expect(total(page)).not.toHaveText('£3.00');

    await step(page, 'FINISH RIDE');
    await page.getByRole('button', { name: 'Card', exact: true }).click();
    await expect(page.getByText(/PAID £\d/)).toBeVisible();
    await ok(page).click();
    await expect(ownQueue(page)).toBeVisible();

    for (const text of ['Please call the office.', 'No need to call any more.']) {
      await fleet.chat(text);
      await expect(alert(page)).toContainText(text);
      await expect.poll(ringing).toEqual(['chatAlertSound']);
      await page.getByText('Dismiss 00:').click();
      await expect.poll(ringing).toEqual([]);
    }

    // The login runs out overnight, while the app lies behind another one.
    await finishShift(page);
    await leaveApp(page, true);
    await fleet.switches({ tokenSeconds: 12 * 3600 });
    await page.clock.fastForward(3_600_000);
    await expect.poll(told).toContain('Session Expired');
    await leaveApp(page, false);
    await alert(page).getByPlaceholder('Password').fill('driver1');
    await alert(page).getByRole('button', { name: 'Confirm' }).click();
    await expect(alert(page)).toBeHidden();
    await startShift(page);

    // An offer that runs out while the driver looks at another app.
    await fleet.offer();
    await expect.poll(ringing).toEqual(['jobOfferAlertSound']);
    await leaveApp(page, true);
    await pass(page, 20);
    await expect.poll(told).toContain('expired');
    await leaveApp(page, false);
    await expect.poll(ringing).toEqual([]);
    await takeJob(page, fleet, 'cash');
    expect((await phoneAtHand(page)).questions).toEqual([]);
  });
}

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
  await page.getByRole('textbox', { name: 'Town rate' }).fill('7.4');
  await page.getByRole('button', { name: 'Paid' }).click();
  await expect(ownQueue(page)).toBeVisible();

  await takeJob(page, fleet, 'cash');
  await pressBox(page, '1');
  await fleet.take('AA');
  await fleet.take('PO');
  await expect(page).toHaveURL(/\/pay$/);
  await expect(alert(page)).toBeHidden();
});
