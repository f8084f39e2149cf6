import type { Page } from '@playwright/test';

import { alert, logIn, startShift } from './driver.ts';
import { becomePhone } from './phone.ts';
import { expect, shoot, test } from './road.ts';

async function openSettings(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Settings' }).click();
  await expect(page.getByRole('heading', { name: 'Sounds And Notifications' })).toBeVisible();
}

/** The row of the settings page; it may be covered by a page that is still sliding away. */
async function openSetting(page: Page, name: string): Promise<void> {
  await page.locator('app-settings').getByRole('button', { name }).click();
}

const isDark = (page: Page) => page.evaluate(() => document.body.classList.contains('dark'));

test('is light by day and dark by night, unless the driver wants it otherwise', async ({ page }) => {
  await page.clock.install({ time: new Date('2024-06-21T12:00:00Z') });
  await page.goto('/');
  await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
  expect(await isDark(page)).toBe(false);
  await page.clock.fastForward('09:00:00');
  await expect.poll(() => isDark(page)).toBe(true);
  await page.reload();
  await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
  expect(await isDark(page)).toBe(true);
});

test('takes the look that the driver chooses, and keeps it', async ({ page }) => {
  await logIn(page);
  await openSettings(page);
  await shoot(page, 'settings');
  await openSetting(page, 'Night Mode');
  await page.getByRole('button', { name: 'Always On' }).click();
  expect(await isDark(page)).toBe(true);
  await shoot(page, 'night-mode');
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('button', { name: 'Night Mode Always On' })).toBeVisible();

  await openSetting(page, 'Font Size');
  const slider = page.getByRole('slider');
  for (const size of ['Large', 'X-Large', 'XX-Large', 'XXX-Large']) {
    await slider.press('ArrowRight');
    await expect(page.getByText(size, { exact: true })).toBeVisible();
  }
  await shoot(page, 'font-size');

  await page.reload();
  await expect(page.getByRole('button', { name: 'Login', exact: true })).toBeVisible();
  expect(await isDark(page)).toBe(true);
  await expect(page.locator('html')).toHaveCSS('font-size', '24px');
});

test('tells the fleet of the home time and the bids that the driver sets', async ({ page, fleet }) => {
  await logIn(page);
  await startShift(page);
  await openSettings(page);
  await openSetting(page, 'Go home mode');
  const save = page.getByRole('button', { name: 'Save' });
  await expect(save).toHaveAttribute('aria-disabled', 'true');
  await page.getByRole('switch', { name: 'Go home mode' }).click();
  await page.getByLabel('Default Home Time').fill('23:59');
  await shoot(page, 'going-home');
  await save.click();
  await expect(page.getByRole('button', { name: 'Go home mode On' })).toBeVisible();

  await openSetting(page, 'Go home mode');
  await expect(page.getByText('Current Home Time:  11:59 PM')).toBeVisible();
  await page.getByRole('switch', { name: 'Go home mode' }).click();
  await save.click();
  await expect(alert(page)).toContainText('Do you also want to clear your Current Home Time?');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByRole('button', { name: 'Go home mode Off' })).toBeVisible();

  await openSetting(page, 'Auto Bid');
  await page.getByRole('switch', { name: 'Auto Bid' }).click();
  const radius = page.getByLabel('Radius');
  await radius.fill('4');
  await expect(page.getByText('4 exceeds the maximum radius of 3.11 Miles')).toBeVisible();
  await shoot(page, 'auto-bid');
  await radius.fill('2.5');
  await save.click();
  await expect(page.getByRole('button', { name: 'Auto Bid On' })).toBeVisible();
  await fleet.take('GRQ', { body: { GHM: '-1' } });
  await fleet.take('RAB', { body: { ABR: 4020 } });
});

test('keeps the choices made on a phone, until a tester clears them', async ({ page }) => {
  await becomePhone(page);
  await logIn(page);
  await openSettings(page);
  await openSetting(page, 'Navigation App');
  await shoot(page, 'navigation-choice');
  await page.getByRole('button', { name: 'Always Ask' }).click();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('button', { name: 'Navigation App Always Ask' })).toBeVisible();

  await openSetting(page, 'Bottom Tray Settings');
  await shoot(page, 'job-layout');
  await page.getByRole('checkbox', { name: 'Closed' }).click();
  await expect(page.getByText('Lock tray in place')).toBeHidden();
  await page.getByRole('button', { name: 'Back' }).click();

  await openSetting(page, 'Developer Options');
  await shoot(page, 'developer');
  await page.getByRole('button', { name: 'Clear Cache' }).click();
  await shoot(page, 'clear-cache');
  await page.getByRole('button', { name: 'Select All' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('button', { name: 'Navigation App None' })).toBeVisible();
});
