import type { Page } from '@playwright/test';

import { logIn } from './driver.ts';
import { expect, shoot, test } from './road.ts';

async function openFromMenu(page: Page, entry: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: entry, exact: true }).click();
}

test('shows', async ({ fleet, page, pageErrors }) => {
  await logIn(page);
  await openFromMenu(page, 'History');
  await expect(page.getByText('This week')).toBeVisible();
  await page.getByRole('button', { name: 'Earlier' }).click();
  await expect(page.getByText('#').first()).toBeVisible();
  await shoot(page, 'history');
  await page.getByRole('button', { name: 'Choose payment methods' }).click();
  await page.getByRole('checkbox', { name: 'Card' }).click();
  await shoot(page, 'history-filter');
  await page.reload();
  await page.goto('/statistics');
  expect(pageErrors).toEqual([]);
});
for (const [entry, name] of [['Statistics', 'statistics'], ['Earnings', 'statements'], ['Dashboard', 'dashboard']]) {
  test(name, async ({ page, pageErrors }) => {
    await logIn(page);
    await openFromMenu(page, entry);
    await page.waitForTimeout(1500);
    if (name === 'statistics') await page.getByRole('button', { name: 'Earlier' }).click();
    await page.waitForTimeout(500);
    await shoot(page, name);
    await page.locator('ion-content:visible').last().evaluate((c: any) => c.scrollToBottom(0));
    await shoot(page, name + '-end');
    if (name === 'statistics') {
      await page.locator('ion-content:visible').last().evaluate((c: any) => c.scrollToTop(0));
      await page.locator('ion-segment-button', { hasText: 'Compare' }).click();
      await shoot(page, name + '-compare');
      await page.evaluate(() => { document.documentElement.style.fontSize = '24px'; });
      await shoot(page, name + '-large');
    }
    expect(pageErrors).toEqual([]);
  });
}
