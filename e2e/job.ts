import { expect, type Locator, type Page } from '@playwright/test';

import type { Fields, FleetControl, JobKind } from '../fleet/control-client.ts';
import { logIn, ownQueue, startShift } from './driver.ts';
import { beginRide, drive, pass } from './ride.ts';

/** The driver has chosen to see the map behind the job's cards. */
export async function turnMapOn(page: Page): Promise<void> {
  await page.addInitScript(() =>
    localStorage.setItem('DEVICE_PREFERENCES', JSON.stringify({ shouldStartBottomDrawerOpen: false })),
  );
}

/** Has a driver wait for work in a car that `drive` moves. */
export async function waitForWork(page: Page): Promise<void> {
  await beginRide(page);
  await logIn(page);
  await startShift(page);
  await expect(ownQueue(page)).toBeVisible();
}

/** Has the fleet offer a job, and takes it. Gives its number. */
export async function takeJob(
  page: Page,
  fleet: FleetControl,
  kind: JobKind,
  changes?: Fields,
): Promise<number> {
  const { number } = await fleet.offer(kind, changes);
  await page.getByRole('button', { name: 'START RIDE' }).click();
  await expect(page).toHaveURL(new RegExp(`/home/job/${number}$`));
  return number;
}

/** Takes the job a step on. What follows a tap within a second counts as its double. */
export async function step(page: Page, ...names: string[]): Promise<void> {
  for (const name of names) {
    await pass(page, 1);
    await page.getByRole('button', { name, exact: true }).click();
  }
}

/** The app asks for the destination, and the passenger shows the way instead. */
export async function leaveDestinationOpen(page: Page): Promise<void> {
  await expect(page.getByRole('searchbox')).toBeVisible();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();
}

/** A cash job without a price ends only with the one that the driver types in. */
export async function enterFare(page: Page): Promise<void> {
  await page.getByRole('textbox', { name: 'Fare' }).fill('10');
}

/** What the passenger pays, as the meter or the bill has it. */
export function total(page: Page): Locator {
  return page.getByText(/^£\d+\.\d\d$/).first();
}

/** Drives a passenger until the meter shows more than it began with. */
export async function rideOnMeter(page: Page, fleet: FleetControl): Promise<void> {
  await takeJob(page, fleet, 'metered');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await expect(total(page)).toHaveText('£3.00');
  await drive(page, 0, 12);
  await pass(page, 200);
  await expect(total(page)).not.toHaveText('£3.00');
}

/** What the fleet has heard of the driver's jobs, by wire IDs: nothing is to be missing, and nothing to come twice. */
export async function reports(fleet: FleetControl): Promise<string[]> {
  const frames = await fleet.journal({ kind: 'frame', direction: 'in' });
  return frames.map(({ name }) => name).filter((name) => /^(AC|RE|AA|PO|PD|STH|ACJ)$/.test(name));
}
