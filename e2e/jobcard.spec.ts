import type { Page } from '@playwright/test';

import { step, takeJob, waitForWork } from './job.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** The tray of the job's page starts closed, over the map. */
async function closeTray(page: Page): Promise<void> {
  await page.addInitScript(() =>
    localStorage.setItem('DEVICE_PREFERENCES', JSON.stringify({ shouldStartBottomDrawerOpen: false })),
  );
}

test('shows all of a job at a glance, and each detail behind one tap', async ({ fleet, page }) => {
  await fleet.configure({ JNU: 'Y', JNA: 'Y', JUS: 'Y', AACN: 'Y', ASD: 'Y' });
  await waitForWork(page);
  await takeJob(page, fleet, 'account', { JA: ['Wheelchair', 'Estate car'] });
  await expect(page.getByText('Pickup address')).toBeVisible();
  await shoot(page, 'card-account');
  await button(page, 'See Route Details').click();
  await shoot(page, 'card-route');
  await button(page, 'Back').click();
  await page.getByRole('button', { name: 'Ask for the porter' }).click();
  await shoot(page, 'card-notes');
  await button(page, 'Back').click();
  await page.getByText('Request a break').click();
  await page.getByText('Request a break').scrollIntoViewIfNeeded();
  await shoot(page, 'card-end');
  await page.evaluate(() => (document.documentElement.style.fontSize = '24px'));
  await shoot(page, 'card-large');
});

test('opens the closed tray by a flick', async ({ fleet, page }) => {
  await closeTray(page);
  await waitForWork(page);
  await takeJob(page, fleet, 'account');
  await shoot(page, 'card-docked');
  await page.getByRole('button', { name: 'Job details' }).click();
  await shoot(page, 'card-undocked');
  await step(page, 'ARRIVE');
});
