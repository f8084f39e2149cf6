import type { Locator, Page } from '@playwright/test';

import { logIn, ownQueue, startShift } from './driver.ts';
import { expect, shoot, test } from './road.ts';

const passwordField = (page: Page) => page.getByRole('textbox', { name: 'Password' });

test('starts with nothing but its own files, as the same device each time, whatever the last end has left', async ({
  baseURL,
  page,
  pageErrors,
}) => {
  // The services are posted to.
  await page.route('**', (route) => {
    const request = route.request();
    const isOwnFile = request.method() === 'GET' && new URL(request.url()).origin === baseURL;
    return isOwnFile ? route.continue() : route.abort();
  });
  await page.goto('/');
  await expect(passwordField(page)).toBeVisible();
  await shoot(page, 'login');
  const deviceId = await page.evaluate(() => localStorage.getItem('DEVICE_ID'));
  expect(deviceId).toMatch(/^"[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"$/);
  expect(pageErrors.filter((error) => !error.includes('Failed to load resource'))).toEqual([]);

  await page.evaluate(() => localStorage.setItem('ACTIVE_JOB', '{"id":7,"stops":[{"addr'));
  await page.reload();
  await expect(passwordField(page)).toBeVisible();
  expect(await page.evaluate(() => localStorage.getItem('DEVICE_ID'))).toBe(deviceId);

  await page.unroute('**');
  await logIn(page);
});

test('has a driver log in first, whatever page the browser shows, and keeps to the shift then', async ({
  page,
}) => {
  for (const address of ['/history', '/home/job/7', '/no-such-page']) {
    await page.goto(address);
    await expect(passwordField(page)).toBeVisible();
    await expect(page).toHaveURL(/\/login$/);
  }
  await logIn(page);
  await startShift(page);
  await page.goBack();
  await expect(ownQueue(page)).toBeVisible();
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Messages', { exact: true }).click();
  await expect(page).toHaveURL(/\/dispatch$/);
});

test('gets over the loss of each of its files on the way', async ({ browser, fleet, page }) => {
  test.skip(parseInt(browser.version()) < 154, 'Older ones ask for a lost file only after a reload.');
  const requests = new Map<string, number>();
  await page.route(/\/(chunk-[^/]*\.js|[^/]*\.mp3)$/, (route) => {
    const url = route.request().url();
    const count = (requests.get(url) ?? 0) + 1;
    requests.set(url, count);
    return count === 1 ? route.abort() : route.continue();
  });
  await page.clock.install();
  await page.goto('/');
  await page.getByRole('textbox', { name: 'Phone Number' }).fill('07700900001');
  await passwordField(page).fill('driver1');

  /** As a driver does who is told that something went wrong. */
  const insist = (button: string, result: Locator): Promise<void> =>
    expect(async () => {
      await page.clock.runFor(5000);
      for (const name of ['Ok', button]) {
        const next = page.getByRole('button', { name, exact: true });
        if (await next.isVisible()) {
          await next.click({ timeout: 1000 });
        }
      }
      await expect(result).toBeVisible({ timeout: 2000 });
    }).toPass();
  await insist('Login', page.getByRole('button', { name: 'Start Shift' }));
  await insist('Start Shift', ownQueue(page));
  await fleet.link('down');
  await expect(page.getByText('Attempting to reconnect')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Menu' })).toBeVisible();
  // A sound is read again after a while.
  await expect(async () => {
    await page.clock.runFor(10_000);
    const sounds = [...requests].filter(([url]) => url.endsWith('.mp3')).map(([, count]) => count);
    expect(new Set(sounds)).toEqual(new Set([2]));
  }).toPass();
});

test('closes the menu also for a driver who taps before it is open', async ({ page }) => {
  await logIn(page);
  const entry = page.locator('ion-menu').getByText('Settings', { exact: true });
  // Within the page: from here, a tap takes longer than the menu.
  await entry.evaluate((element) => {
    const tap = () => element.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    element.closest('ion-menu')?.addEventListener('ionWillOpen', () => requestAnimationFrame(tap));
  });
  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(page).toHaveURL(/\/settings$/);
  await expect(page.locator('ion-menu')).toBeHidden();
});
