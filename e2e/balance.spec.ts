import type { Page } from '@playwright/test';

import { alert, logIn, ok } from './driver.ts';
import { takeJob, waitForWork } from './job.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const bank = (page: Page) => page.frameLocator('iframe[title="Payment Verification"]');

async function openPayment(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Payment', { exact: true }).first().click();
  await button(page, 'Make Payment').click();
  await expect(page.getByLabel('Amount to be paid')).toHaveValue('23.40');
}

test('takes one payment, by the stored card and by a new one', async ({ fleet, page }) => {
  await logIn(page);
  await openPayment(page);
  await shoot(page, 'payment');
  await page.getByLabel('Amount to be paid').fill('19.99');
  await button(page, /Pay with card/).dblclick();
  await fleet.take('charge', { body: { amount: 1999 } });
  await bank(page).getByRole('button', { name: 'Approve' }).click();
  await expect(page.getByText('Payment of £19.99 successful.')).toBeVisible();
  await fleet.expectNone('charge', 300);
  await shoot(page, 'receipt');
  await button(page, 'Done').click();
  await expect(page.getByText('£3.41').first()).toBeVisible();
  await shoot(page, 'balance');

  await button(page, 'Make Payment').click();
  await button(page, 'Pay with new').click();
  await page.getByLabel('cardNumber').fill('4000000000000002');
  await page.getByLabel('cardExpiry').fill('0331');
  await page.getByLabel('Card Holder Name').fill('Alex');
  await shoot(page, 'add-card');
  await button(page, /^Pay$/).click();
  await fleet.take('charge', { body: { amount: 341 } });
  await expect(alert(page)).toContainText('Your card was declined.');
  await ok(page).click();
  await expect(page.getByLabel('Amount to be paid')).toHaveValue('3.41');
});

test('leaves the page of a job alone', async ({ fleet, page }) => {
  await waitForWork(page);
  await openPayment(page);
  await button(page, /Pay with card/).click();
  await expect(bank(page).getByRole('button', { name: 'Approve' })).toBeVisible();
  await takeJob(page, fleet, 'cash');
  await expect(page.locator('iframe[title="Payment Verification"]')).toHaveCount(0);
  await fleet.take('resolvecharge');
  await button(page, 'ARRIVE').click();
});
