import { alert, chooseAction, ok, ownQueue, startShift } from './driver.ts';
import { leaveDestinationOpen, reports, rideOnMeter, step, takeJob, total, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, test } from './road.ts';

const isOnDespatchedJob = 8;
const isPOB = 32;

test('begins the next ride with a meter of its own while the last payment is still out', async ({
  fleet,
  page,
}) => {
  await fleet.configure({ APC: 'N' });
  await waitForWork(page);
  await rideOnMeter(page, fleet);
  await step(page, 'FINISH RIDE');
  await fleet.lose('PD');
  await page.getByRole('button', { name: 'Paid', exact: true }).click();
  await fleet.take('PD');

  await takeJob(page, fleet, 'metered');
  await pass(page, 30);
  await expect(total(page)).toBeHidden();
  await step(page, 'ARRIVE');
  const { body } = await fleet.take('AA');
  expect(Number((body as { DST: number }).DST) & (isOnDespatchedJob | isPOB)).toBe(isOnDespatchedJob);
  await step(page, 'PASSENGER ON BOARD');
  await expect(total(page)).toHaveText('£3.00');
});

test('has a ride finished and paid that outlasts the shift', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'metered');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await fleet.send('SOR', { SRE: false, SRT: 'Insurance ended' });
  await expect(alert(page)).toContainText('Insurance ended');
  await ok(page).click();
  await step(page, 'FINISH RIDE');
  await expect(total(page)).toHaveText('£3.00');
  await page.getByRole('button', { name: 'Paid', exact: true }).click();
  await fleet.take('PD');
  await startShift(page);
});

test('keeps no driver waiting for a job that goes with the shift', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'cash');
  await fleet.lose('WARRQ');
  await page.getByRole('button', { name: 'Wait and Return' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await fleet.take('WARRQ');
  await expect(page.getByText('Converting')).toBeVisible();
  await fleet.signOff({ reason: 'Vehicle recalled', cancelJob: true });
  await expect(alert(page)).toContainText('Vehicle recalled');
  await ok(page).click();
  await startShift(page);
});

test('keeps the passenger from the street, whatever is offered meanwhile', async ({ fleet, page }) => {
  await fleet.switches({ acknowledgementLevel: 1 });
  await fleet.delay('STH', 2000);
  await waitForWork(page);
  await chooseAction(page, 'Flag down job');
  await fleet.offer('cash');
  await leaveDestinationOpen(page);
  await step(page, 'FINISH RIDE');
  await page.getByRole('button', { name: 'Paid', exact: true }).click();
  await expect(ownQueue(page)).toBeVisible();
  expect(await reports(fleet)).toEqual(['RE', 'STH', 'ACJ', 'PD']);
});
