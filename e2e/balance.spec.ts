import type { Page } from '@playwright/test';

import { alert, logIn, ok } from './driver.ts';
import { takeJob, waitForWork } from './job.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();
const bank = (page: Page) => page.frameLocator('iframe[title="Payment Verification"]');

const amount = (page: Page) => page.getByLabel('Amount to be paid');

async function openBalance(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Payment', { exact: true }).first().click();
}

async function openPayment(page: Page): Promise<void> {
  await openBalance(page);
  await button(page, 'Make Payment').click();
  await expect(amount(page)).toHaveValue('23.40');
}

async function payWithNewCard(page: Page, number: string): Promise<void> {
  await button(page, 'Pay with new').click();
  await page.getByLabel('cardNumber').fill(number);
  await page.getByLabel('cardExpiry').fill('0331');
  await page.getByLabel('Card Holder Name').fill('Alex');
  await shoot(page, 'add-card');
  await button(page, /^Pay$/).click();
}

test('tells who owes whom, and asks before more is paid', async ({ fleet, page }) => {
  const balance = page.locator('app-balance').last();
  const isRed = () =>
    balance.locator('p').evaluate((text) => {
      const [red, ...others] = (getComputedStyle(text).color.match(/\d+/g) ?? []).map(Number);
      return red > 1.5 * Math.max(...others);
    });
  await logIn(page);
  await openBalance(page);
  await expect(balance).toHaveText(/You owe\s*£23\.40/);
  const card = { cardNumber: 'xx42', cardToken: 'a' };
  await fleet.reply('financial', { ...card, balance: 12.34, balanceAbsStr: '£12.34' });
  await fleet.reply('financial', { ...card, balance: -3.2, balanceAbsStr: '£3.20' });

  await button(page, 'Make Payment').click();
  await expect(balance).toHaveText(/You owe\s*£12\.34/);
  expect(await isRed()).toBe(true);
  await expect(amount(page)).toHaveValue('12.34');
  const pay = button(page, 'Pay with card •••• 42');
  for (const unpayable of ['0.09', '1.234']) {
    await amount(page).fill(unpayable);
    await expect(pay).toBeDisabled();
    await expect(button(page, 'Pay with new')).toBeDisabled();
  }
  await amount(page).fill('12.35');
  await pay.click();
  await expect(alert(page)).toContainText('You are about to pay £12.35.');
  await shoot(page, 'payment-of-more');
  await button(page, 'Cancel').click();
  await fleet.expectNone('charge', 300);

  await button(page, 'Back').click();
  await expect(balance).toHaveText(/You are owed\s*£3\.20/);
  expect(await isRed()).toBe(false);
  await expect(page.getByText('No Transactions')).toBeVisible();
});

test('takes one payment, by the stored card and by a new one', async ({ fleet, page }) => {
  await logIn(page);
  await openPayment(page);
  await shoot(page, 'payment');
  await amount(page).fill('19.99');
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
  await payWithNewCard(page, '4000000000000002');
  await fleet.take('charge', { body: { amount: 341 } });
  await expect(alert(page)).toContainText('Your card was declined.');
  await ok(page).click();
  await expect(amount(page)).toHaveValue('3.41');

  // The driver goes back before the card processor has answered.
  await payWithNewCard(page, '4000000000000119');
  await button(page, 'Back').click();
  await expect(page.locator('app-add-card')).toHaveCount(0);
  await fleet.expectNone('charge', 5500);

  await payWithNewCard(page, '4000000000000036');
  const { body } = await fleet.take('charge');
  expect(body).toMatchObject({ card: { pan: '0036', expiry: '03/31' } });
  await expect(page.getByText('Payment of £3.41 successful.')).toBeVisible();
});

test('asks about a payment without an outcome before the next', async ({ fleet, page }) => {
  await page.clock.install();
  await logIn(page);
  await openPayment(page);
  await button(page, /Pay with card/).click();
  await expect(bank(page).getByRole('button', { name: 'Approve' })).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await fleet.take('resolvecharge');
  await page.clock.fastForward(16_000);
  await expect(alert(page)).toContainText('unable to confirm your payment');
  await ok(page).click();

  const openAgain = async (): Promise<void> => {
    await fleet.skip();
    await button(page, 'Make Payment').click();
    await fleet.take('resolvecharge');
    await page.clock.fastForward(16_000);
    await expect(alert(page)).toContainText('you may pay twice');
  };
  await openAgain();
  await shoot(page, 'payment-still-unclear');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(button(page, 'Make Payment')).toBeVisible();
  await openAgain();
  await page.getByRole('button', { name: 'Pay again' }).click();
  await button(page, /Pay with card/).click();
  await bank(page).getByRole('button', { name: 'Approve' }).click();
  await expect(page.getByText('Payment of £23.40 successful.')).toBeVisible();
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
