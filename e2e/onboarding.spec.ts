/*
 * Takes drivers through sign-up or login and the onboarding tasks, and checks what is sent, what a
 * failed attempt leaves behind and what must not be kept. `signUp` makes a new account; `beNew`
 * followed by `logIn` uses a driver whom the fleet knows already; `openTask` goes straight to a
 * task. Refusals are set up before the click they are meant for. `fleet.take` uses up the request
 * it finds, so those of a failed attempt are taken first, and what is found later belongs to the
 * retry.
 */
import type { Page } from '@playwright/test';

import type { FleetControl } from '../fleet/control-client.ts';
import { Membership } from '../fleet/data/accounts.ts';
import { button, confirm } from './documents.ts';
import { alert, ok } from './driver.ts';
import { askew, photograph } from './photograph.ts';
import { expect, shoot, test } from './road.ts';

// Puts the fleet's name before the host and keeps the rest of the address, so `goto('/')` opens
// the app of this one fleet. Browsers lead names below localhost to the same machine.
test.use({ baseURL: ({ fleetUrl }, use) => use(fleetUrl.replace('localhost', 'citycars.localhost')) });

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * Not exact, unlike `field`: the button's text also holds its state, such as Completed, and would
 * no longer match.
 */
const card = (page: Page, title: string) => page.getByRole('button', { name: title });

/**
 * Returns once the task list is shown, so callers can open a card at once. The code is typed on
 * the keyboard after a click into the first box, which relies on the page moving the focus along.
 */
async function signUp(page: Page): Promise<void> {
  await page.goto('/');
  await field(page, 'Enter your phone number').fill('07700 900123');
  await field(page, 'Enter your password').fill('secret1');
  await field(page, 'Repeat your password').fill('secret1');
  await button(page, 'Continue').click();
  await page.getByPlaceholder('0').first().click();
  await page.keyboard.type('1234');
  await button(page, 'Continue').click();
  await expect(page.getByRole('heading', { name: 'Your Tasks' })).toBeVisible();
}

/** A driver whom the fleet has not taken on yet, with two vehicles. */
async function beNew(fleet: FleetControl): Promise<void> {
  // Has to run before this driver logs in, because the membership decides where the login leads.
  // Vehicle 203 is the second of the two, for which the documents test stores an insurance.
  await fleet.driver('07700900002', {
    fleets: [{ fleetID: 101, membership: Membership.onboarding, lastLogin: '', vehicleIDs: [202, 203] }],
  });
}

/**
 * Does not wait for the outcome, since callers expect different ones: the start of a shift, a
 * failure or the task list.
 */
async function logIn(page: Page, phone: string, password: string): Promise<void> {
  // The page to sign up has such fields too, and takes a moment to go.
  const login = page.locator('app-login');
  await login.getByLabel('Enter your phone number').fill(phone);
  await login.getByLabel('Enter your password').fill(password);
  await button(page, 'Login').click();
}

/** Of a page that nothing on the screen leads to. */
async function openTask(page: Page, id: number): Promise<void> {
  // `pushState` changes the address without telling the page, so the event that its router listens
  // for is sent by hand. A `goto` would load the app anew and wipe its memory, and with it
  // anything left over from the driver before. Id 0 opens the personal details, id 2 the billing.
  await page.evaluate((address) => {
    history.pushState(null, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  }, `/new/onboarding/tasks/${id}`);
}

/** Taken with the phone's camera. */
async function takePhoto(page: Page): Promise<void> {
  // The picture is made first, and the wait for the chooser starts before the click. Started after
  // it, the wait could miss the event and hang.
  const buffer = await photograph(page, askew);
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Take Photo').click();
  await (await chooser).setFiles({ name: 'me.jpg', mimeType: 'image/jpeg', buffer });
}

test('takes a newcomer from the first task into the fleet', async ({ fleet, page }) => {
  // Installed before the page loads, so that the app's timers run on this clock and `runFor` can
  // move them later.
  await page.clock.install();
  await signUp(page);
  await expect(page.getByText('You have 3 tasks outstanding, complete your onboarding')).toBeVisible();
  await shoot(page, 'onboarding-tasks');

  // The vehicle is stored, its details are not: the next attempt sends only these.
  await card(page, 'Your vehicle details').click();
  // Typed key by key, as the field turns what is typed into capitals.
  await field(page, 'Vehicle Registration').pressSequentially('ab12 xyz');
  await expect(field(page, 'Vehicle Registration')).toHaveValue('AB12 XYZ');
  await button(page, 'Search').click();
  await expect(field(page, 'Make')).toHaveValue('Skoda');
  await shoot(page, 'onboarding-vehicle');
  // Hits the second of the two requests that Complete sends; the vehicle itself is created.
  await fleet.refuse('updateVehicle', 4);
  await button(page, 'Complete').click();
  await confirm(page, 'Something went wrong');
  await fleet.take('vehicleOnboardCreate', { body: { registrationNumber: 'AB12 XYZ' } });
  await fleet.take('updateVehicle');
  await button(page, 'Complete').click();
  await fleet.take('updateVehicle', { body: { vehicle: { make: 'Skoda', colour: 'Blue' } } });
  await expect(card(page, 'Your vehicle details')).toContainText('Completed');
  // The create of the first attempt has been taken above, so one found here would come from the
  // retry and store the vehicle twice.
  await fleet.expectNone('vehicleOnboardCreate', 200);

  await card(page, 'Your personal details').click();
  // More than one field on this page bears the name, hence `first`.
  await field(page, 'Full Name').first().fill('Jo Smith');
  await field(page, 'Email').fill('jo@example.com');
  await page.getByLabel('Date of birth').fill('1990-05-17');
  // A look at the list costs nothing of what was typed.
  await button(page, 'Close').click();
  await card(page, 'Your personal details').click();
  await expect(field(page, 'Email')).toHaveValue('jo@example.com');
  await button(page, 'Upload Image').click();
  await takePhoto(page);
  await expect(button(page, 'Change Image')).toBeVisible();
  await field(page, 'House Number').fill('12');
  await field(page, 'Postcode').fill('AB4 2LL');
  await button(page, 'Lookup address').click();
  await page.getByLabel('Use lookup above').selectOption('12 Lighthouse Lane, AB4 2LL');
  await shoot(page, 'onboarding-personal');
  await button(page, 'Complete').click();
  // The latitude was never typed; it can come only from the address picked in the lookup. The date
  // of birth must be midnight in UTC: midnight in British summer time would be sent as 23:00 on 16
  // May, a day early.
  await fleet.take('updateDriver', {
    body: {
      driver: { dob: '1990-05-17T00:00:00.000Z', homeAddressObj: { postcode: 'AB4 2LL', latitude: 51.4861 } },
    },
  });
  // The email travels in a request of its own, apart from the rest of the form.
  await fleet.take('setdetails', { body: { demographic: { email: 'jo@example.com' } } });
  await expect(card(page, 'Your personal details')).toContainText('Completed');
  await expect(page.getByText('You have 1 tasks outstanding')).toBeVisible();
  await shoot(page, 'onboarding-tasks-one-left');

  await card(page, 'Upload your documents').click();
  await page.getByLabel('Set licence authority').selectOption('Harbour District Council');
  // The choice is sent as soon as it is made; there is no button to press.
  await fleet.take('updateDriver', { body: { driver: { licenceAuthority: 'HDC' } } });
  await shoot(page, 'onboarding-documents');
  const badge = page.getByRole('button', { name: /^Badge/ });
  await badge.click();
  await field(page, 'Document Reference').fill('B-77');
  await page.getByLabel('Expiry Date').fill('2027-03-31');
  await button(page, 'Add more files').click();
  await takePhoto(page);
  await expect(page.locator('app-document-files img')).toBeVisible();
  await shoot(page, 'onboarding-document');
  // The list beneath has a Close as well; the last one belongs to the document on top. The
  // document is left unsaved here, and its picture must still be there when it is opened again.
  await button(page, 'Close').last().click();
  await expect(badge).toContainText('Not sent yet');
  await badge.click();
  await expect(page.locator('app-document-files img')).toBeVisible();

  // Saving sends the details first and the file second. Refusing the file leaves a document that
  // is stored without its picture.
  await fleet.refuse('uploaddocument', 3);
  await button(page, 'Save').click();
  await confirm(page, 'Something went wrong');
  // The docID 0 stands for a document that the fleet does not have yet. The retry must send docID
  // 1, or the same badge would be stored a second time.
  await fleet.take('updatedocument', { body: { docID: 0, name: 'Badge', value: 'B-77' } });
  await fleet.take('uploaddocument');
  await button(page, 'Save').click();
  // Months count from 0, so 2 is March. 22:59:59 UTC is 23:59:59 in British summer time, which has
  // begun by then: the document is valid to the end of the chosen day. Divided by 1000, it gives
  // seconds, 1806533999.
  const expiry = Date.UTC(2027, 2, 31, 22, 59, 59) / 1000;
  await fleet.take('updatedocument', { body: { docID: 1, expiry } });
  await fleet.take('uploaddocument', { body: { docID: 1, pageCount: 1 } });
  await expect(badge).toContainText('Needs Approval');
  await shoot(page, 'onboarding-documents-one');

  await badge.click();
  // The way back: the stored second has to give the day that was picked, not one beside it.
  await expect(page.getByLabel('Expiry Date')).toHaveValue('2027-03-31');
  await button(page, 'Replace Document').click();
  await button(page, 'Close').last().click();

  // These are sent without a file, so a reference and a date are enough. Waiting for the state of
  // one before opening the next keeps the saves from overlapping.
  for (const name of ['Driving Licence', 'Medical', 'Knowledge', 'MOT', 'Insurance', 'Meter']) {
    await page.getByRole('button', { name: new RegExp(`^${name}`) }).click();
    await field(page, 'Document Reference').fill('1');
    await page.getByLabel('Expiry Date').fill('2030-01-31');
    await button(page, 'Save').click();
    await expect(page.getByRole('button', { name: new RegExp(`^${name}`) })).toContainText('Needs Approval');
  }
  await button(page, 'Close').click();
  await expect(page.getByText('All done.')).toBeVisible();
  await shoot(page, 'onboarding-tasks-done');

  await fleet.switches({ approveAfterSeconds: 0 });
  // The app asks for the driver about once a minute; 61 seconds are just enough for it to hear of
  // the approval.
  await page.clock.runFor(61_000);
  await expect(button(page, 'Start Shift')).toBeVisible();
});

test('tells once that the fleet does not answer', async ({ fleet, page }) => {
  await page.clock.install();
  await signUp(page);
  await fleet.refuse('getDriver', 4, '', 20);
  await fleet.skip();
  // Three polls fail, and yet one alert is expected below. If each failure were told, there would
  // be three.
  for (let poll = 0; poll < 3; poll++) {
    // The minute until the next one begins with the answer to the last.
    await expect(async () => {
      // If the timer was not set yet when the clock moved, nothing is sent, `take` gives up after
      // 500 ms, and `toPass` moves the clock another 61 seconds.
      await page.clock.runFor(61_000);
      await fleet.take('getDriver', { timeoutMs: 500 });
    }).toPass();
  }
  await expect(alert(page)).toHaveCount(1);
  await ok(page).click();
  // Looks for a further alert that might have waited behind the closed one.
  await expect(alert(page)).toHaveCount(0);
});

test('shows nothing of one driver to the next, whatever the fleet answers', async ({ fleet, page }) => {
  await beNew(fleet);
  await page.goto('/');
  await page.getByRole('button', { name: /^Already have an account/ }).click();
  await logIn(page, '07700900001', 'driver1');
  await expect(button(page, 'Start Shift')).toBeVisible();
  // Loads the details of the first driver into the app, so that there is something that could show
  // up for the second.
  await openTask(page, 0);
  await expect(field(page, 'Full Name').first()).toHaveValue('Alex Morgan');
  // The next job may begin there.
  const details = page.locator('app-personal-details');
  await expect(details.getByText('5 Orchard Close')).toBeVisible();
  // The fleet has taken this one on.
  await button(page, 'Close').click();
  await button(page, 'Menu').click();
  await page.getByText('Logout').click();

  await page.getByRole('button', { name: /Switch/ }).click();
  // The login asks twice, and the answers tell no more than where it leads.
  const refusal = { errorCode: 4, driver: { driverId: 2, membership: Membership.onboarding } };
  // Has to be in place before the login, which is the first to ask.
  await fleet.reply('getDriver', refusal, 20);
  await logIn(page, '07700900002', 'driver2');
  const failure = 'Something went wrong when getting your onboarding details';
  await confirm(page, failure);
  await expect(page.getByText('You have 3 tasks outstanding')).toBeVisible();
  await card(page, 'Your vehicle details').click();
  await expect(field(page, 'Vehicle Registration')).toHaveValue('');
  await button(page, 'Close').click();
  // The failure is told again after the return to the list, and has to be closed before the next
  // card can be clicked.
  await confirm(page, failure);
  await card(page, 'Your personal details').click();
  await expect(field(page, 'Full Name').first()).toHaveValue('');
  await expect(details.getByText('Orchard Close')).toBeHidden();
});

test('asks for the documents of each vehicle, and stores each once', async ({ fleet, page }) => {
  await beNew(fleet);
  await page.goto('/');
  await page.getByRole('button', { name: /^Already have an account/ }).click();
  await logIn(page, '07700900002', 'driver2');
  await card(page, 'Upload your documents').click();
  // A list given to `toHaveText` must match in number and order: one heading for each vehicle, and
  // no more.
  await expect(page.getByRole('heading', { level: 2 })).toHaveText([
    'FG34 HJK documents',
    'LM56 NPR documents',
  ]);
  const insurances = page.getByRole('button', { name: /^Insurance/ });
  // The first vehicle has an insurance that has run out. The pattern for the second allows nothing
  // but the name, so nothing may be stored for it yet.
  await expect(insurances).toHaveText([/POL-88-1204.*Expired/, /^\s*Insurance\s*$/]);
  await shoot(page, 'onboarding-two-vehicles');

  await insurances.last().click();
  await field(page, 'Document Reference').fill('POL-2');
  await page.getByLabel('Expiry Date').fill('2030-01-31');
  // Lets the request reach the fleet, then breaks off the answer: the document is stored, but the
  // app sees a failure. With `times: 1` the retry passes untouched.
  await page.route(
    /\?updatedocument$/,
    async (route) => {
      // Node.js knows no hosts below this one.
      await route.fetch({ url: route.request().url().replace('citycars.', '') });
      await route.abort();
    },
    { times: 1 },
  );
  await button(page, 'Save').click();
  await confirm(page, 'Something went wrong');
  await button(page, 'Save').click();
  await expect(insurances).toHaveText([/Expired/, /POL-2.*Needs Approval/]);
  await fleet.take('updatedocument', { body: { docID: 0, vehicleID: 203 } });
  // The app never got the answer that bore this id, so it must have learned by another way that
  // the document exists. A second docID 0 would store it twice.
  await fleet.take('updatedocument', { body: { docID: 6, vehicleID: 203 } });
});

test('neither sends nor keeps what it is told of cards and accounts', async ({ fleet, page }) => {
  await signUp(page);
  await openTask(page, 2);
  const fields = page.locator('app-billing-information').getByRole('textbox');
  await expect(fields).toHaveCount(10);
  await shoot(page, 'onboarding-billing');
  // The ten fields get 4929-0 to 4929-9, so that one search for the common beginning finds any of
  // them.
  for (const [index, input] of (await fields.all()).entries()) {
    await input.fill(`4929-${index}`);
  }
  await fleet.refuse('updateDriver', 4);
  await button(page, 'Complete').click();
  await confirm(page, 'Something went wrong');
  // A refusal must not cost the driver what was typed; the last field stands for the rest.
  await expect(fields.last()).toHaveValue('4929-9');
  await fleet.take('updateDriver');
  await button(page, 'Complete').click();
  await expect(page.getByText('You have 3 tasks outstanding')).toBeVisible();
  // `toEqual` wants an empty driver, so a single field sent along would fail the test. The count
  // of tasks has stayed at 3, so this page is not one of them.
  expect((await fleet.take('updateDriver')).body).toEqual({ version: '1.0', driver: {} });
  // Copies both storages into one text. The search also finds values inside stored JSON, since
  // quoting leaves digits and hyphens alone.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))).not.toContain(
    '4929-',
  );
});
