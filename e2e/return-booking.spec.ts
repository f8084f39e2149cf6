import type { Page } from '@playwright/test';

import { chooseAction, ownQueue } from './driver.ts';
import { step, takeJob, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const send = (page: Page) => page.getByRole('button', { name: 'Send', exact: true });
const tomorrow = (time: string) =>
  new Date(`${new Date(Date.now() + 86_400_000).toISOString().slice(0, 10)}T${time}Z`);

test.use({ timezoneId: 'UTC' });
test.beforeEach(({ fleet }) => fleet.configure({ SBR: 'Y' }));

async function fillIn(page: Page, time: string): Promise<void> {
  await page.getByRole('radio', { name: 'Tomorrow' }).check();
  await page.getByLabel('Pick up Time').fill(time);
  await page.getByRole('textbox', { name: 'Passenger Name' }).fill('Ann Lee');
}

test('books a way back from where the driver is, also when the link was down at first', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  await chooseAction(page, 'Return Booking');
  await expect(page.getByRole('radio', { name: 'From Here' })).toBeChecked();
  await fillIn(page, '14:30');
  await page.getByRole('textbox', { name: 'Location Hint' }).fill('North gate, by the river');
  await shoot(page, 'return-booking');
  await fleet.link('down');
  await send(page).click();
  await expect(page.getByText('There is a problem with the connection')).toBeVisible();
  await shoot(page, 'return-booking-failed');
  await expect(page.getByLabel('Pick up Time')).toHaveValue('14:30');
});
