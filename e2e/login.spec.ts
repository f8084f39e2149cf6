import { logIn, ownQueue, startShift } from './driver.ts';
import { enterFare, step, takeJob, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

test('logs a driver in by the phone number, and says what is wrong', async ({ fleet, page }) => {
  await fleet.driver('07700900001', { phone: '0123456789', password: 'secret1' });
  await page.goto('/');
  const phone = page.getByRole('textbox', { name: 'Phone Number' });
  const password = page.getByRole('textbox', { name: 'Password' });
  const login = page.getByRole('button', { name: 'Login', exact: true });
  const ok = page.getByRole('button', { name: 'Ok', exact: true });

  await phone.fill('1234');
  await password.fill('secret1');
  await expect(login).toBeDisabled();
  await phone.fill('');
  await phone.pressSequentially('0123 456 789');
  await password.fill('secre');
  await expect(login).toBeDisabled();
  await password.press('Enter');
  await expect(page.getByRole('alert')).toBeVisible();

  await password.fill('secret2');
  await page.getByRole('button', { name: 'Show password' }).click();
  await expect(password).toHaveAttribute('type', 'text');
  await page.getByRole('button', { name: 'Hide password' }).click();
  await expect(password).toHaveAttribute('type', 'password');
  await login.click();
  const refusal = page.getByRole('alertdialog');
  await expect(refusal).toContainText('Password is not valid');
  await expect(refusal.getByRole('button', { name: 'Forgot Password?' })).toBeVisible();
  await shoot(page, 'login-refused');
  await ok.click();
  await expect(refusal).toBeHidden();

  await password.fill('secret1');
  await fleet.reply('driverlogin', { errorCode: 45, error: 'x' });
  await login.click();
  await expect(refusal).toHaveText(/^Selected fleet is not recognized/);
  await ok.click();

  await fleet.skip();
  await login.click();
  const { body } = await fleet.take('driverlogin');
  expect(body).toMatchObject({ loginID: '0123456789', device: 'desktop' });
  expect(body).not.toHaveProperty('fleetID');
  await fleet.take('getdetails');
  await expect(page).toHaveURL(/\/home$/);
});

test('logs in to the fleet that the driver chooses, or that a shared phone is locked to', async ({
  fleet,
  page,
}) => {
  // Nothing for the home page to tell the driver about.
  await fleet.reply('listdocuments', { documents: [] }, 9);
  await logIn(page, '07700900002', 'driver2');
  const password = page.getByRole('textbox', { name: 'Password' });
  const login = page.getByRole('button', { name: 'Login', exact: true });

  await page.reload();
  await password.fill('driver2');
  await page.getByRole('button', { name: 'Harbour Taxis' }).click();
  await expect(page.getByRole('dialog')).toHaveText(/^Switch fleet\s*New Fleet\s*City Cars\s*Swift Couriers/);
  await page.getByRole('button', { name: 'Swift Couriers' }).click();
  await login.click();
  await fleet.take('driverlogin', { body: { fleetID: 103 } });
  await expect(page.getByRole('button', { name: 'Start Shift' })).toBeVisible();

  await page.reload();
  await page.getByRole('button', { name: 'Is this a shared device?' }).click();
  const code = page.getByRole('textbox', { name: 'Lock down code' });
  await code.pressSequentially('citycars0001');
  await expect(code).toHaveValue('CITYCARS0001');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await fleet.take('lockdown', { body: { lockDownCode: 'CITYCARS0001' } });
  await expect(page.getByText('City Cars')).toBeVisible();
  await shoot(page, 'login-locked');
  await password.fill('driver2');
  await login.click();
  await fleet.take('driverlogin', { body: { fleetID: 101 } });
  await expect(page.getByRole('button', { name: 'Start Shift' })).toBeVisible();
});

test('asks for the password when the session ends, and goes on with the shift', async ({ fleet, page }) => {
  await fleet.switches({ tokenSeconds: 900 });
  await page.clock.install();
  await logIn(page);
  await startShift(page);
  const { body: first } = await fleet.take('SON');
  await page.clock.runFor(540_000);
  expect(await fleet.journal({ name: 'SOF' })).toEqual([]);
  await fleet.switches({ tokenSeconds: 12 * 3600 });
  await fleet.skip();

  await page.clock.runFor(60_000);
  await fleet.take('SOF');
  const prompt = page.getByRole('alertdialog', { name: 'Session Expired' });
  await shoot(page, 'session-expired');
  await prompt.getByPlaceholder('Password').fill('driver2');
  await prompt.getByRole('button', { name: 'Confirm' }).click();
  await expect(prompt).toContainText('Password is not valid');
  await fleet.take('driverlogin');

  await prompt.getByPlaceholder('Password').fill('driver1');
  await prompt.getByRole('button', { name: 'Confirm' }).dblclick();
  const { body: second } = await fleet.take('SON');
  expect(second).not.toMatchObject({ JWT: (first as { JWT: string }).JWT });
  await expect(ownQueue(page)).toContainText('Station');
  expect(await fleet.journal({ name: 'driverlogin', direction: 'in' })).toHaveLength(3);
});

test('asks for the password after the job during which the session ends, unless another one follows', async ({
  fleet,
  page,
}) => {
  await fleet.switches({ tokenSeconds: 360 });
  await waitForWork(page);
  await takeJob(page, fleet, 'cash');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await fleet.offer('cash', {}, { followOn: true });
  await page.getByRole('button', { name: /^ACCEPT/ }).click();
  await pass(page, 360);
  await step(page, 'FINISH RIDE');
  await enterFare(page);
  await step(page, 'Paid');
  await expect(page.getByRole('button', { name: 'START RIDE' })).toBeVisible();
  expect(await fleet.journal({ name: 'SOF' })).toEqual([]);

  // The driver lets it go.
  await pass(page, 60);
  await fleet.take('SOF');
  await fleet.switches({ tokenSeconds: 12 * 3600 });
  const prompt = page.getByRole('alertdialog', { name: 'Session Expired' });
  await prompt.getByPlaceholder('Password').fill('driver1');
  await prompt.getByRole('button', { name: 'Confirm' }).click();
  await expect(ownQueue(page)).toContainText('Station');
});

test('works without the portal of the fleet, and ends the shift before a logout', async ({ fleet, page }) => {
  await page.clock.install();
  await fleet.disturb({ name: 'credentials', status: 500, times: 4 });
  await logIn(page);
  const menu = page.getByRole('button', { name: 'Menu' });
  const earnings = page.getByText('Earnings', { exact: true });
  await menu.click();
  // It takes no key while it slides in.
  await expect(page.getByRole('navigation')).toBeFocused();
  for (const pause of [0, 1000, 2500, 3000]) {
    await page.clock.runFor(pause);
    await fleet.take('credentials');
  }
  await expect(earnings).toBeHidden();
  await page.keyboard.press('Escape');
  await startShift(page);
  await menu.click();
  await expect(earnings).toBeVisible();

  await page.getByText('Logout').click();
  const question = page.getByRole('alertdialog', { name: 'Are you sure?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(ownQueue(page)).toBeVisible();
  await menu.click();
  await page.getByText('Logout').click();
  await question.getByRole('button', { name: 'Ok' }).click();
  await fleet.take('SOF');
  await expect(page).toHaveURL(/\/login$/);
});
