import type { Page } from '@playwright/test';

import type { Fields, FleetControl } from '../fleet/control-client.ts';
import { endPayment, pairTerminal, setTerminal, terminal } from './card-terminal.ts';
import { alert, ownQueue } from './driver.ts';
import { step, takeJob, waitForWork } from './job.ts';
import { becomePhone } from './phone.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const fare = '0¦Fare¦12.5¦12.5¦£¦¦¦¦0¦';
const newFare = '0¦Fare¦30¦30¦£¦¦¦¦0¦';
const dialog = (page: Page) => page.locator('app-chip-pin-payments');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** Takes in cash what a card that has paid £12.50 has left of £30. */
async function collectRest(page: Page, fleet: FleetControl): Promise<void> {
  await expect(alert(page)).toContainText('Collect £17.50 in cash');
  await expect(alert(page)).toContainText('already paid £12.50 by card');
  await shoot(page, 'card-rest');
  await alert(page).getByRole('button', { name: 'Paid' }).click();
  await fleet.take('PD', { body: { PM: 'CCARD', CPAO: true, CPAA: '1250', CPAAT: 1 } });
  await expect(ownQueue(page)).toBeVisible();
}

/** Brings a driver with a terminal to the payment of £12.50 for job 812. */
async function comeToPayment(page: Page, fleet: FleetControl, settings: Fields = {}): Promise<void> {
  await fleet.configure({ CPDT: 'SUMUP', ...settings });
  await becomePhone(page);
  await pairTerminal(page);
  await waitForWork(page);
  await takeJob(page, fleet, 'cash', { JN: 812, CG: [fare] });
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await expect(button(page, 'Card')).toBeVisible();
}

test('takes a card at the kerb, each attempt under a key of its own and for the price by then', async ({
  fleet,
  page,
}) => {
  await comeToPayment(page, fleet);
  await shoot(page, 'card-button');
  await setTerminal(page, { mood: 'decline' });
  await pass(page, 1);
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Transaction Failed');
  await shoot(page, 'card-failed');
  await fleet.update({ CG: [newFare] });
  await expect(page.getByText('£30.00').first()).toBeVisible();
  await button(page, 'Try again').click();
  await expect.poll(async () => (await terminal(page)).asked.length).toBe(2);
  await expect(dialog(page)).toContainText('Transaction Failed');
  await setTerminal(page, { mood: 'accept' });
  await button(page, 'Try again').click();
  await expect(dialog(page)).toContainText('Authorised');
  await expect(dialog(page)).toContainText('PAID £30.00');
  await expect(dialog(page)).toContainText('CODE 204917');
  await shoot(page, 'card-paid');
  expect((await terminal(page)).asked).toEqual([
    { amount: 12.5, currency: 'GBP', title: 'Job 812', foreignTxId: 'J812' },
    { amount: 30, currency: 'GBP', title: 'Job 812 x1', foreignTxId: 'J812x1' },
    { amount: 30, currency: 'GBP', title: 'Job 812 x2', foreignTxId: 'J812x2' },
  ]);
  await fleet.take('PD', {
    body: { JN: 812, PM: 'CCARD', CPAO: true, CPAA: '3000', CPAAT: 3, CPAS: 1, CPAMF: 2 },
  });
  await button(page, 'Ok').click();
  await expect(ownQueue(page)).toBeVisible();
});

test('finds the money again that the terminal could not tell of, and charges nothing more', async ({
  fleet,
  page,
}) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { isOffline: true });
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Network connection not available');
  await button(page, 'Try again').click();
  // The same words stand there until the attempt begins.
  await pass(page, 1);
  await expect(dialog(page)).toContainText('Network connection not available');
  await setTerminal(page, { isOffline: false });
  await button(page, 'Try again').click();
  await expect(dialog(page)).toContainText('PAID £12.50');
  await fleet.take('PD', { body: { PM: 'CCARD', CPAO: true, CPAA: '1250', CPAAT: 1 } });
  // The dialog goes by itself.
  await pass(page, 6);
  await expect(ownQueue(page)).toBeVisible();
  expect((await terminal(page)).asked).toHaveLength(1);
});

test('takes no cash over a card that was charged while the app was closed', async ({ fleet, page }) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { mood: 'hang' });
  await button(page, 'Card').click();
  await expect.poll(async () => (await terminal(page)).asked.length).toBe(1);
  await setTerminal(page, { isOffline: true, payments: { J812: { amount: 12.5, status: 'SUCCESSFUL' } } });
  await page.reload();
  await page.getByRole('textbox', { name: 'Password' }).fill('driver1');
  await button(page, 'Login').click();

  await button(page, 'Paid').click();
  await expect(alert(page)).toContainText('may have paid by card already');
  await shoot(page, 'card-unknown');
  await button(page, 'Cancel').click();
  await expect(alert(page)).toBeHidden();
  await setTerminal(page, { isOffline: false });
  await button(page, 'Paid').click();
  await expect(alert(page)).toContainText('already paid £12.50 by card');
  await button(page, 'Ok').click();
  await fleet.take('PD', { body: { PM: 'CCARD', CPAO: true, CPAA: '1250' } });
  await expect(ownQueue(page)).toBeVisible();
});

test('says why there is no way to the terminal, and keeps its secrets', async ({ fleet, page }) => {
  const logged: string[] = [];
  page.on('console', (message) => logged.push(message.text()));
  await comeToPayment(page, fleet, { SUAK: 'affiliate-key' });
  await fleet.refuse('TSARQ', 6, 'No merchant');
  await button(page, 'Card').click();
  await fleet.take('TSARQ');
  await expect(dialog(page)).toContainText('No merchant');
  await setTerminal(page, { isAllowed: false });
  await button(page, 'Try again').click();
  await expect(dialog(page)).toContainText('Permission Denied');

  await fleet.configure({ SUID: 'client-id', SUSC: 'client-secret', SURT: 'refresh' }, { push: true });
  await setTerminal(page, { isAllowed: true, mood: 'decline' });
  await button(page, 'Try again').click();
  await expect(dialog(page)).toContainText('Transaction Failed');
  await fleet.take('TSARQ');
  await fleet.expectNone('TSARQ', 100);
  const stored = await page.evaluate(() => JSON.stringify({ ...localStorage }));
  expect(logged.join()).toContain('CardPaymentService');
  expect(logged.join() + stored).not.toMatch(/affiliate-key|client-id|client-secret|token-of|terminal-token/);
});

test('goes on with the payment when the control centre changes the job under it', async ({ fleet, page }) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { mood: 'hang' });
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Please wait for authorisation');
  await shoot(page, 'card-waiting');
  await fleet.update({ PNA: 'Mrs Brown' });
  await expect(page.getByText('Job has new updates')).toBeVisible();
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await pass(page, 2);
  await expect(dialog(page)).toBeVisible();

  await fleet.update({ PM: 'CCARD', CCN: '************1881', CCE: '12/27' });
  await expect(dialog(page)).toBeHidden();
  await pass(page, 4);
  // The last one may still be on its way out when the next comes.
  await expect(page.getByText('Job has new updates')).toHaveCount(0);
  await button(page, 'Paid').click();
  await expect(page.getByText('Checking previous transaction attempts')).toBeVisible();
  await fleet.update({ PNA: 'Miss Green' });
  await expect(page.getByText('Job has new updates')).toBeVisible();
  await endPayment(page, true);
  await expect(alert(page)).toContainText('already paid £12.50 by card');
  // Nobody has told the control centre yet.
  await fleet.cancel();
  await expect(page.getByText('has taken £12.50 for job 812')).toBeVisible();
  await expect(page.getByText('already paid £12.50 by card')).toBeHidden();
});

test('waits as long as the terminal takes, and lets the driver take cash instead', async ({
  fleet,
  page,
}) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { mood: 'hang' });
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Please wait for authorisation');
  await pass(page, 55);
  await expect(button(page, 'Pay cash')).toBeHidden();
  await pass(page, 240);
  await expect(button(page, 'Try again')).toBeHidden();
  await shoot(page, 'card-slow');
  await button(page, 'Pay cash').click();
  await expect(dialog(page)).toBeHidden();
  expect(await terminal(page)).toMatchObject({ isLoggedIn: false });

  await button(page, 'Paid').click();
  await expect(page.getByText('Checking previous transaction attempts')).toBeVisible();
  await pass(page, 6);
  await fleet.take('PD', { body: { PM: 'CASH', CPAO: false } });
  await expect(ownQueue(page)).toBeVisible();
  // The next passenger's card is another matter.
  await setTerminal(page, { mood: 'accept' });
  await takeJob(page, fleet, 'cash', { JN: 813, CG: [fare] });
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await button(page, 'Card').click();
  while (!(await dialog(page).getByText('PAID £12.50').isVisible())) {
    await pass(page, 1);
  }
  await fleet.take('PD', { body: { JN: 813, PM: 'CCARD', CPAA: '1250' } });
  await endPayment(page, true);
  await expect(alert(page)).toContainText('has taken £12.50 for job 812');
  await shoot(page, 'card-late');
});

test('has the driver collect what the card has left of a new price', async ({ fleet, page }) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { mood: 'hang' });
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Please wait for authorisation');
  await fleet.update({ CG: [newFare] });
  await expect(page.getByText('£30.00').first()).toBeVisible();
  await endPayment(page, true);
  await expect(alert(page)).toContainText('Collect £17.50 in cash');
  await expect(dialog(page)).toBeHidden();
  await button(page, 'Cancel').click();
  await expect(alert(page)).toBeHidden();
  await fleet.expectNone('PD', 100);
  await button(page, 'Card').click();
  await collectRest(page, fleet);
});

test('knows at the end of a ride that went on what the card has paid', async ({ fleet, page }) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { mood: 'hang' });
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Please wait for authorisation');
  // An update that finds it still on its way in closes it later.
  await expect(dialog(page)).toBeVisible();
  await fleet.update({ PA: ['High Street', 'Mill'], ML: [0, 0, 0], PX: [0, 1, -1], CG: [newFare] });
  await expect(dialog(page)).toBeHidden();
  await endPayment(page, true);
  await expect(alert(page)).toContainText('has taken £12.50 for job 812');
  await button(page, 'Ok').click();
  await step(page, 'PASSENGER ON BOARD', 'FINISH RIDE');
  await button(page, 'Paid').click();
  await collectRest(page, fleet);
});

test('tells of money that is taken for a job that is gone', async ({ fleet, page }) => {
  await comeToPayment(page, fleet);
  await setTerminal(page, { mood: 'hang' });
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Please wait for authorisation');
  await fleet.cancel();
  await expect(dialog(page)).toBeHidden();
  await button(page, 'Ok').click();
  await endPayment(page, true);
  await expect(page.getByText('has taken £12.50 for job 812')).toBeVisible();
});
