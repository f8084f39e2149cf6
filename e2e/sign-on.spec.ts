import type { Page } from '@playwright/test';

import { alert, chooseAction, finishShift, logIn, ok, ownQueue, startShift } from './driver.ts';
import { takeJob, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const phone = '07700900001';
/** The status bits of a driver who signs on and wants work, over this kind of app. */
const signingOn = 1 + 1024 + 4096;
const allowed = (...vehicleIDs: number[]) => ({
  fleets: [{ fleetID: 101, membership: 0 as const, lastLogin: '2026-01-05T07:58:00Z', vehicleIDs }],
});
const start = (page: Page) => page.getByRole('button', { name: 'Start Shift' });

test('signs on with the only vehicle, or with the one that the driver chooses', async ({ fleet, page }) => {
  await logIn(page);
  await startShift(page);
  const [first] = await fleet.journal({ kind: 'frame', direction: 'in' });
  expect(first).toMatchObject({ name: 'SON', body: { REG: 'AB12 CDE', DST: signingOn } });
  await finishShift(page);

  await fleet.driver(phone, allowed(201, 202));
  const vehicles = page.getByRole('button', { name: /^[A-Z]{2}\d\d / });
  for (const [registration, onTop] of [
    ['FG34 HJK', 'AB12 CDE'],
    ['AB12 CDE', 'FG34 HJK'],
  ]) {
    await start(page).click();
    await expect(page.getByText('Select a vehicle')).toBeVisible();
    await expect(vehicles).toHaveText([new RegExp(`${onTop}.*Confirm`), new RegExp(registration)]);
    await shoot(page, 'vehicles');
    await vehicles.filter({ hasText: registration }).click();
    await expect(ownQueue(page)).toBeVisible();
    await fleet.take('SON', { body: { REG: registration } });
    await finishShift(page);
  }
});

test('says why a driver cannot sign on, and keeps no link open', async ({ fleet, page }) => {
  await page.clock.install();
  await logIn(page);
  const links = async () => (await fleet.journal({ kind: 'link' })).map(({ name }) => name);
  const expectRefusal = async (text: string): Promise<void> => {
    await expect(alert(page)).toContainText('SIGN ON FAILED');
    await expect(alert(page)).toContainText(text);
    await ok(page).click();
    await expect(alert(page)).toBeHidden();
  };

  await fleet.refuse('SON', 1, 'No shift');
  await start(page).click();
  await expectRefusal('No shift');
  await fleet.take('closed');

  await fleet.lose('SON');
  await start(page).click();
  await fleet.take('SON', { body: { DST: signingOn } });
  await fleet.take('SON');
  await page.clock.runFor(20_000);
  await expect(alert(page)).toBeHidden();
  await page.clock.runFor(10_000);
  await expectRefusal('Connection timed out');
  await fleet.take('closed');

  await fleet.driver(phone, allowed());
  await start(page).click();
  await expectRefusal('The office has not allowed you to drive any active cars');
  expect(await links()).toEqual(['connected', 'closed', 'connected', 'closed']);

  // The link takes the request with it.
  await fleet.driver(phone, allowed(201));
  await fleet.lose('SON');
  await start(page).click();
  await fleet.take('SON');
  await fleet.drop();
  await expect(ownQueue(page)).toBeVisible();
});

test('says that there is no connection, and tries again when the driver likes', async ({ context, page }) => {
  await logIn(page);
  const menu = async (entry: string): Promise<void> => {
    await page.getByRole('button', { name: 'Menu' }).last().click();
    await page.getByRole('button', { name: entry, exact: true }).click();
    await expect(page.locator('ion-menu')).toBeHidden();
  };
  const missing = page.getByText('There is no internet connection');
  const dashboard = page.frameLocator('iframe').getByRole('button', { name: 'Pay your rent' });
  await menu('Dashboard');
  await expect(dashboard).toBeVisible();
  await context.setOffline(true);
  await menu('Dashboard');
  await expect(missing).toBeVisible();
  await shoot(page, 'dashboard-offline');
  await context.setOffline(false);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(dashboard).toBeVisible();
  await menu('Home');

  await context.setOffline(true);
  await start(page).click();
  await expect(alert(page).filter({ has: missing })).toBeVisible();
  await shoot(page, 'start-offline');
  await context.setOffline(false);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(ownQueue(page)).toBeVisible();
});

test('keeps the vehicle while the shift begins, and says nothing to who has logged out by then', async ({
  fleet,
  page,
}) => {
  await logIn(page);
  await fleet.delay('getdrivervehicles', 60_000);
  await start(page).click();
  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(page.getByRole('button', { name: 'Vehicle Control' })).toBeDisabled();
  await page.getByText('Logout').click();
  await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
  await page.waitForTimeout(500);
  await expect(alert(page)).toHaveCount(0);
});

test('ends the shift when the control centre or the driver says so, whatever the link does', async ({
  fleet,
  page,
}) => {
  await logIn(page);
  await startShift(page);
  await chooseAction(page, 'Take a break');
  await expect(page.getByRole('radio')).toHaveCount(2);
  await fleet.signOff({ reason: 'End of day' });
  await expect(alert(page)).toContainText('Signed Off');
  await expect(alert(page)).toContainText('End of day');
  // The next shift would begin with the break.
  await expect(page.getByRole('radio')).toHaveCount(0);
  await ok(page).click();
  await fleet.take('SOF');
  await fleet.take('closed');

  await startShift(page);
  await fleet.drop();
  await fleet.take('closed');
  await fleet.take('CO');
  await finishShift(page);
  const { body } = await fleet.take('SOF');
  expect(Number((body as { DST: number }).DST) & (2 + 4096)).toBe(0);
  await fleet.take('closed');
  expect(await fleet.journal({ name: 'CO' })).toHaveLength(1);

  await startShift(page);
  await fleet.link('down');
  await expect(page.getByText('Attempting to reconnect')).toBeVisible();
  await chooseAction(page, 'Finish Shift');
  await ok(page).click();
  await expect(start(page)).toBeVisible();
  await fleet.link('up');
  await startShift(page);
  await expect(ownQueue(page)).toBeVisible();
  expect(await fleet.journal({ name: 'CO' })).toHaveLength(1);
});

test('leaves a driver the job when the shift is to end, unless the control centre takes that too', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'cash');
  await fleet.signOff({ reason: 'End of day' });
  await pass(page, 5);
  await expect(page.getByRole('button', { name: 'ARRIVE' })).toBeVisible();
  await fleet.expectNone('SOF', 0);

  await fleet.signOff({ reason: 'Vehicle recalled', cancelJob: true });
  await expect(alert(page)).toContainText('Vehicle recalled');
  await ok(page).click();
  await fleet.take('SOF');
  await startShift(page);
  await expect(ownQueue(page)).toBeVisible();
});
