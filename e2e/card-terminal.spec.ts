import type { Page } from '@playwright/test';

import type { Fields, FleetControl } from '../fleet/control-client.ts';
import { endPayment, pairTerminal, setTerminal, terminal } from './card-terminal.ts';
import { alert, ownQueue } from './driver.ts';
import { step, takeJob, waitForWork } from './job.ts';
import { becomePhone } from './phone.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const fare = '0¦Fare¦12.5¦12.5¦£¦¦¦¦0¦';
const dialog = (page: Page) => page.locator('app-chip-pin-payments');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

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

test('takes a card at the kerb, each attempt under a key of its own', async ({ fleet, page }) => {
  await comeToPayment(page, fleet);
  await shoot(page, 'card-button');
  await setTerminal(page, { mood: 'decline' });
  await pass(page, 1);
  await button(page, 'Card').click();
  await expect(dialog(page)).toContainText('Transaction Failed');
  await shoot(page, 'card-failed');
  await button(page, 'Try again').click();
  await expect.poll(async () => (await terminal(page)).asked.length).toBe(2);
  await expect(dialog(page)).toContainText('Transaction Failed');
  await setTerminal(page, { mood: 'accept' });
  await button(page, 'Try again').click();
  await expect(dialog(page)).toContainText('Authorised');
  await expect(dialog(page)).toContainText('PAID £12.50');
  await expect(dialog(page)).toContainText('CODE 204917');
  await shoot(page, 'card-paid');
  const payment = { amount: 12.5, currency: 'GBP' };
  expect((await terminal(page)).asked).toEqual([
    { ...payment, title: 'Job 812', foreignTxId: 'J812' },
    { ...payment, title: 'Job 812 x1', foreignTxId: 'J812x1' },
    { ...payment, title: 'Job 812 x2', foreignTxId: 'J812x2' },
  ]);
  await fleet.take('PD', {
    body: { JN: 812, PM: 'CCARD', CPAO: true, CPAA: '1250', CPAAT: 3, CPAS: 1, CPAMF: 2 },
  });
  await button(page, 'Ok').click();
  await expect(ownQueue(page)).toBeVisible();
});
