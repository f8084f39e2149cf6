import type { Page } from '@playwright/test';

import { alert, logIn, ok, startShift } from './driver.ts';
import { step, takeJob, total, waitForWork } from './job.ts';
import { becomePhone, leaveApp, overlay } from './phone.ts';
import { pass } from './ride.ts';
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

test.describe('by a clock that the test sets', () => {
  test.use({ timezoneId: 'UTC' });

  test('tells the fleet by when the driver is to be home, and the shift that is on', async ({
    page,
    fleet,
  }) => {
    const morning = new Date().setUTCHours(10, 0, 30, 0);
    await page.clock.install({ time: morning });
    const mode = page.getByRole('switch', { name: 'Go home mode' });
    const time = page.getByLabel('Default Home Time');
    /** Changes the setting, and reads what the app asks about the shift. */
    const change = async (step: () => Promise<void>, question?: string): Promise<void> => {
      await openSetting(page, 'Go home mode');
      const save = page.getByRole('button', { name: 'Save' });
      await expect(save).toHaveAttribute('aria-disabled', 'true');
      await step();
      await page.clock.setSystemTime(morning);
      await save.click();
      if (question) {
        await expect(alert(page)).toContainText(question);
        await page.getByRole('button', { name: 'Yes' }).click();
      }
      await expect(page.getByRole('button', { name: /^Go home mode O/ })).toBeVisible();
    };

    await logIn(page);
    await openSettings(page);
    await change(() => mode.click());
    await fleet.take('setdriverproperties', { body: { goingHome: { isActive: true, defaultTime: 1080 } } });

    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('button', { name: 'Home', exact: true }).click();
    await startShift(page);
    await fleet.take('GRQ');
    await openSettings(page);
    await change(async () => {
      await expect(page.getByText('Current Home Time:  06:00 PM')).toBeVisible();
      await time.fill('17:00');
      await shoot(page, 'going-home');
    }, "change your 'Default' Home Time to 05:00 PM");
    await fleet.take('GRQ', { body: { GHM: '419' } });
    await change(() => mode.click(), 'Do you also want to clear your Current Home Time?');
    await fleet.take('GRQ', { body: { GHM: '-1' } });
    await change(() => mode.click());
    await fleet.take('GRQ', { body: { GHM: '419' } });
  });
});

test('tells the fleet how far the driver bids and whether offers are accepted, and what it refuses', async ({
  page,
  fleet,
}) => {
  await logIn(page);
  await startShift(page);
  await openSettings(page);
  await openSetting(page, 'Auto Bid');
  await page.getByRole('switch', { name: 'Auto Bid' }).click();
  const radius = page.getByLabel('Radius');
  await radius.fill('4');
  await expect(page.getByText('4 exceeds the maximum radius of 3.11 Miles')).toBeVisible();
  await shoot(page, 'auto-bid');
  await radius.fill('2.5');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Auto Bid On' })).toBeVisible();
  await fleet.take('setdriverproperties', { body: { autoBid: { isActive: true, radius: 4020 } } });
  await fleet.take('RAB', { body: { ABR: 4020 } });

  const accept = page.getByRole('switch', { name: 'Auto accept job offers' });
  await fleet.refuse('setdriverproperties', 9);
  await accept.click();
  await expect(alert(page)).toContainText('The value is not valid');
  await ok(page).click();
  await expect(accept).not.toBeChecked();
  await accept.click();
  await fleet.take('setdriverproperties', { body: { autoAccept: { isActive: true } } });
  await expect(accept).toBeChecked();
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

test('forgets a remembered password for good', async ({ page }) => {
  const isStored = () =>
    page.evaluate(() => Object.values(localStorage).some((value) => String(value).includes('driver1')));
  const clear = page.getByRole('button', { name: 'Clear Stored Password' });
  await becomePhone(page);
  await logIn(page);
  await page.reload();
  await page.getByRole('textbox', { name: 'Password' }).fill('driver1');
  await page.getByText('Remember Password').click();
  await page.getByRole('button', { name: 'Login', exact: true }).click();
  await openSettings(page);
  expect(await isStored()).toBe(true);
  await shoot(page, 'settings-password');
  await clear.click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(clear).toBeHidden();
  await expect.poll(isStored).toBe(false);

  // The next login keeps none either.
  await logIn(page);
  await openSettings(page);
  await expect(clear).toBeHidden();
  expect(await isStored()).toBe(false);
});

test('leaves nothing of a metered job that a tester clears', async ({ page, fleet }) => {
  await becomePhone(page);
  await waitForWork(page);
  await openSettings(page);
  await openSetting(page, 'Developer Options');
  const clear = page.getByRole('button', { name: 'Clear Cache' });
  await expect(clear).toBeVisible();
  await takeJob(page, fleet, 'metered');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await expect(total(page)).toHaveText('£3.00');
  // The menu does not lead here during a job, but a browser does.
  await page.goBack();
  const keptOfJobs = () =>
    page.evaluate(() => Object.keys(localStorage).filter((key) => key.endsWith('_JOB')));
  expect(await keptOfJobs()).toEqual(['ACTIVE_JOB']);
  await clear.click();
  await page.getByRole('button', { name: 'Select All' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(keptOfJobs).toEqual([]);

  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('button', { name: 'Font Size' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Return To Job' })).toBeHidden();
  await leaveApp(page, true);
  await pass(page, 8);
  expect(await overlay(page)).toBeNull();
});
