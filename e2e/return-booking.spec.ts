import type { Page } from '@playwright/test';

import { chooseAction, ownQueue } from './driver.ts';
import { takeJob, waitForWork } from './job.ts';
import { expect, shoot, test } from './road.ts';

test.use({ timezoneId: 'UTC' });
test.beforeEach(({ fleet }) => fleet.configure({ SBR: 'Y' }));

const sendButton = (page: Page) => page.getByRole('button', { name: 'Send', exact: true });

/** Fills in tomorrow at half past two, and gives it as the fleet gets it. */
async function pickTime(page: Page): Promise<string> {
  await page.getByRole('radio', { name: 'Tomorrow' }).check();
  await page.getByRole('textbox', { name: 'Pick up Time' }).fill('14:30');
  return String(new Date().setUTCHours(24 + 14, 30, 0, 0) / 1000);
}

test('books a way back from here, also when the link was down at first', async ({ fleet, page }) => {
  await waitForWork(page);
  await chooseAction(page, 'Return Booking');
  const PTI = await pickTime(page);
  const name = page.getByRole('textbox', { name: 'Passenger Name' });
  await name.fill('Ann Lee');
  await page.getByRole('textbox', { name: 'Location Hint' }).fill('North gate by the river');
  await shoot(page, 'return-booking');
  await fleet.link('down');
  await sendButton(page).click();
  await expect(page.getByText("That didn't go through")).toBeVisible();
  await shoot(page, 'return-booking-failed');
  await expect(name).toHaveValue('Ann Lee');

  await fleet.link('up');
  await expect(page.getByText(/^Connection Error/)).toBeHidden();
  await sendButton(page).click();
  const { body } = await fleet.take('BRJ', { body: { PTI, PNA: 'Ann Lee', LH: 'North gate by t' } });
  expect(body).not.toHaveProperty('RJN');
  await expect(ownQueue(page)).toBeVisible();
});

test('books the way back of the job at hand', async ({ fleet, page }) => {
  await waitForWork(page);
  const RJN = await takeJob(page, fleet, 'cash');
  await page.getByRole('button', { name: 'Return Booking' }).click();
  await expect(page.getByRole('radio', { name: 'Current Job' })).toBeChecked();
  const PTI = await pickTime(page);
  await shoot(page, 'return-booking-job');
  await sendButton(page).click();
  const { body } = await fleet.take('BRJ', { body: { PTI, PNA: 'Mr Jones', RJN } });
  expect(body).not.toHaveProperty('LH');
  await expect(page).toHaveURL(new RegExp(`/home/job/${RJN}$`));
});
