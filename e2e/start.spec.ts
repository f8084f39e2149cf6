import type { Page } from '@playwright/test';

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
