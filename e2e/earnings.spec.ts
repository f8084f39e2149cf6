import type { Page } from '@playwright/test';

import { logIn, startShift } from './driver.ts';
import { expect, shoot, test } from './road.ts';

const failure = 'An error occurred, please tap to retry';

async function openFromMenu(page: Page, entry: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).last().click();
  await page.getByRole('button', { name: entry, exact: true }).click();
  // Until it is gone, it lies over the page.
  await expect(page.locator('ion-menu')).toBeHidden();
}

const earlier = (page: Page) => page.getByRole('button', { name: 'Earlier' });
const later = (page: Page) => page.getByRole('button', { name: 'Later' });
const jobs = (page: Page) => page.locator('app-job-history-item');

/** Figures stay on the screen of a small phone too, in the largest text. */
async function expectRoom(page: Page): Promise<void> {
  const usual = page.viewportSize();
  await page.setViewportSize({ width: 320, height: 568 });
  const setRootSize = (size: string): Promise<void> =>
    page.evaluate((value) => void (document.documentElement.style.fontSize = value), size);
  await setRootSize('24px');
  const edges = await page
    .locator('table')
    .evaluateAll((tables) =>
      tables.map((table) => table.getBoundingClientRect()).map(({ left, right }) => [left, right]),
    );
  expect(edges.length).toBeGreaterThan(0);
  expect(edges.flat().filter((edge) => edge < 0 || edge > 320)).toEqual([]);
  await setRootSize('');
  if (usual) {
    await page.setViewportSize(usual);
  }
}

test('lists past jobs as far as the driver scrolls, by week and payment method', async ({ fleet, page }) => {
  await logIn(page);
  await openFromMenu(page, 'History');
  await expect(page.getByText('This week')).toBeVisible();
  await expect(later(page)).toBeDisabled();
  await fleet.take('jobhistory', { body: { lastJob: null } });
  await fleet.expectNone('jobhistory', 500);

  // The driver goes on before the answer has come: only the last week asked for shows.
  await fleet.disturb({ name: 'jobhistory', delayMs: 1500 });
  await earlier(page).click();
  await fleet.take('jobhistory');
  await earlier(page).click();
  await fleet.take('jobhistory');
  await expect(jobs(page)).toHaveCount(15);
  const first = await jobs(page).first().textContent();
  await page.waitForTimeout(1500);
  expect(await jobs(page).first().textContent()).toBe(first);
  await shoot(page, 'history');

  await jobs(page).last().scrollIntoViewIfNeeded();
  const next = await fleet.take('jobhistory');
  expect((next.body as { lastJob: unknown }).lastJob).not.toBeNull();
  await expect(jobs(page)).toHaveCount(30);

  await fleet.disturb({ name: 'jobhistory', status: 500 });
  await jobs(page).last().scrollIntoViewIfNeeded();
  await expect(page.getByText(failure)).toBeVisible();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(jobs(page)).toHaveCount(15);

  await fleet.skip();
  const methods = page.getByRole('button', { name: 'Payment Method' });
  await methods.click();
  await page.getByRole('checkbox', { name: 'Card' }).click();
  await fleet.take('jobhistory', { body: { filter: 2 } });
  await page.getByRole('checkbox', { name: 'Cash' }).click();
  await fleet.take('jobhistory', { body: { filter: 3 } });
  await page.keyboard.press('Escape');
  await expect(page.getByRole('checkbox')).toHaveCount(0);
  // What is chosen lies on the same row.
  await page.getByRole('button', { name: 'Remove Cash' }).click();
  await fleet.take('jobhistory', { body: { filter: 2 } });
  await methods.click({ position: { x: 250, y: 60 } });
  await expect(page.getByRole('checkbox', { name: 'Card' })).toBeChecked();
});

test("shows the week's figures, and the jobs behind them", async ({ fleet, page, pageErrors }) => {
  await logIn(page);
  await openFromMenu(page, 'Statistics');
  await expect(page.getByRole('term').filter({ hasText: 'Your rating' })).toBeVisible();
  await earlier(page).click();
  await expect(page.getByRole('table', { name: 'My Earnings' }).getByRole('row')).toHaveCount(7);
  await expect(page.getByText('Accepted jobs')).toBeVisible();
  await shoot(page, 'statistics');
  await expectRoom(page);

  // A tap on a day tells what its bar is made of, over the day before; to a screen reader it always does.
  const friday = page.getByRole('row', { name: /^Fri/ });
  const parts = friday.getByRole('list');
  await expect(parts).toHaveText(/Cash\s*£[\d.]+\s*Card\s*£[\d.]+\s*Account\s*£[\d.]+/);
  await expect(parts).toHaveCSS('width', '1px');
  await friday.click();
  await expect(parts).not.toHaveCSS('width', '1px');
  await shoot(page, 'statistics-parts');
  await friday.click();
  await page.locator('ion-segment-button', { hasText: 'Compare' }).click();
  await expect(page.getByRole('table', { name: 'Compare' })).toContainText('Average');
  await shoot(page, 'statistics-compare');
  expect(pageErrors).toEqual([]);

  await fleet.disturb({ name: 'jobstats', status: 500, times: 2 });
  await earlier(page).click();
  await expect(page.getByText(failure)).toHaveCount(2);
  await expect(page.getByRole('table', { name: 'Compare' })).toContainText('£');
  await shoot(page, 'statistics-failed');
  await page.getByRole('button', { name: 'Retry' }).first().click();
  await expect(page.getByText(failure)).toHaveCount(1);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByText(failure)).toBeHidden();

  await fleet.skip();
  await page.getByRole('button', { name: 'Card' }).click();
  await fleet.take('jobhistory', { body: { filter: 2 } });
  await expect(jobs(page).first()).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('term').filter({ hasText: 'Your rating' })).toBeVisible();
});

test('opens each page of the menu anew', async ({ fleet, page }) => {
  await fleet.switches({ offers: false });
  await logIn(page);
  await startShift(page);
  await openFromMenu(page, 'History');
  await fleet.take('jobhistory');
  await openFromMenu(page, 'Statistics');
  await fleet.take('jobstats');
  await page.getByRole('button', { name: 'Card' }).click();
  await fleet.take('jobhistory', { body: { filter: 2 } });
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('term').filter({ hasText: 'Your rating' })).toBeVisible();

  for (const entry of ['Self Allocated Jobs', 'Self Allocated Jobs', 'Statistics', 'Self Allocated Jobs']) {
    await fleet.skip();
    await openFromMenu(page, entry);
    await fleet.take(entry === 'Statistics' ? 'jobstats' : 'selfAllocatedJobs');
  }
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Queue List' })).toBeVisible();
});

test('shows pay statements back to the first', async ({ fleet, page }) => {
  await logIn(page);
  await fleet.disturb({ name: 'run', status: 500 });
  await openFromMenu(page, 'Earnings');
  await expect(page.getByText(failure)).toBeVisible();
  await expect(page.getByText('Take-home')).toBeHidden();
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect(page.getByText('Take-home')).toBeVisible();
  await expect(later(page)).toBeDisabled();
  await expect(page.getByRole('table', { name: 'Earnings' })).toContainText('£');
  await shoot(page, 'statements');
  await expectRoom(page);
  await fleet.skip();
  for (let statement = 0; statement < 27; statement++) {
    await earlier(page).click();
    await expect(page.getByText('Take-home')).toBeVisible();
  }
  await fleet.take('run');
  await fleet.expectNone('run', 300);
});

test("opens the payment page that the fleet's dashboard asks for", async ({ page }) => {
  await logIn(page);
  await openFromMenu(page, 'Dashboard');
  const pay = page.frameLocator('iframe').getByRole('button', { name: 'Pay your rent' });
  const opened: Page[] = [];
  page.context().on('page', (other) => opened.push(other));
  // A tap while the page still slides in is lost.
  await expect(async () => {
    await pay.click();
    await expect.poll(() => opened.length, { timeout: 1000 }).toBe(1);
  }).toPass();
  await expect(opened[0].getByText('Your rent is paid')).toBeVisible();
  await opened[0].close();
  await shoot(page, 'dashboard');

  // Another origin, and then another page on top.
  const tell = (origin: string): Promise<void> =>
    page.evaluate((from) => {
      const data = `driver-dashboard-make-payment:${location.origin}/DriverDashboard/pay`;
      window.dispatchEvent(new MessageEvent('message', { origin: from, data }));
    }, origin);
  await tell('https://elsewhere.example');
  await openFromMenu(page, 'History');
  await expect(page.getByText('This week')).toBeVisible();
  await tell(new URL(page.url()).origin);
  await page.waitForTimeout(500);
  expect(opened).toHaveLength(1);
});
