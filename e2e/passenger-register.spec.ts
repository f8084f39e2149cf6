/*
 * Covers what a driver has to do about passengers beyond the plain ride: tick them off in a
 * register, skip a stop, or type in a ticket number. `takeJob` gets a job of the wanted kind,
 * `step` moves the ride on, and the register or the ticket dialog comes in between. The reports
 * are then taken from the fleet: PXRG for the register or TKN for the ticket, and PO for the
 * departure.
 */
import type { Page } from '@playwright/test';

import { alert, ok, ownQueue } from './driver.ts';
import { step, takeJob, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const register = (page: Page) => page.locator('app-pax-register-modal');
/**
 * The passengers share button names such as Absent, so a button is looked for within the group of
 * one of them.
 */
const passenger = (page: Page, name: string) => register(page).getByRole('group', { name });

test('has the driver tick off three passengers at one address, and reports them before they leave', async ({
  fleet,
  page,
  pageErrors,
}) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'register');
  await step(page, 'ARRIVE');
  await fleet.take('AA', { body: { JN: number, JP: 5 } });
  await expect(register(page)).toContainText('Picking Up (1/3)');
  await passenger(page, 'Ann Field').getByRole('button', { name: 'On Board' }).click();
  await shoot(page, 'register');
  await register(page).getByRole('button', { name: 'Next Stop' }).click();
  // Ben has neither been ticked off nor marked absent, so the register stays at this stop and
  // points him out.
  await expect(passenger(page, 'Ben Okoro')).toHaveClass(/missing/);
  await passenger(page, 'Ben Okoro').getByRole('button', { name: 'Absent' }).click();
  await passenger(page, 'Ben Okoro').getByRole('button', { name: 'Ill' }).click();
  await shoot(page, 'register-reasons');
  // The control centre changes the job: the register opens anew, without the sheet that lay over it.
  await fleet.update({ PTI: '10:40' });
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  // The button still shows the reason, so the mark as absent has outlived the reopening. Pressing
  // it opens the sheet again to choose another.
  await passenger(page, 'Ben Okoro').getByRole('button', { name: 'Ill' }).click();
  await page.getByRole('button', { name: 'Nobody at the door' }).click();
  await shoot(page, 'register-absent');

  // The first report gets lost, and the job has gone on when the second is made.
  await fleet.lose('PXRG');
  await register(page).getByRole('button', { name: 'Next Stop' }).click();
  // One reason for each passenger, in order: none for Ann, who is on board, then the one chosen
  // for Ben. The third was not entered in this test, so it comes with the job.
  const report = { JN: number, PRNS: ['', 'Nobody at the door', 'Ill'] };
  const { body: first } = await fleet.take('PXRG', { body: report });
  await pass(page, 10);
  const { body: second } = await fleet.take('PXRG', { body: report });
  // The repeated report has the same content but an id of its own.
  expect((second as { GUID: string }).GUID).not.toBe((first as { GUID: string }).GUID);
  await fleet.take('PO', { body: { JN: number } });

  await step(page, 'PAY');
  await expect(register(page)).toContainText('Dropping Off (2/3)');
  // Ann is the only one to drop off, as the other two never got in.
  await passenger(page, 'Ann Field').getByRole('button', { name: 'Dropped Off' }).click();
  await register(page).getByRole('button', { name: 'FINISH RIDE' }).click();
  await expect(page).toHaveURL(/\/pay$/);
  await page.getByRole('button', { name: 'Paid' }).click();
  await expect(ownQueue(page)).toBeVisible();
  expect(pageErrors).toEqual([]);
});

test('offers to skip a stop where nobody comes', async ({ fleet, page }) => {
  await fleet.configure({ ARA: 200 });
  await waitForWork(page);
  await takeJob(page, fleet, 'register', { ADDINS: [2, 2, 2, 0, 0, 0] });
  await expect(alert(page)).toContainText('Route Change');
  await shoot(page, 'skip-stop');
  await page.getByRole('button', { name: 'View Register' }).click();
  await expect(register(page)).toContainText('Awaiting Arrival');
  await shoot(page, 'register-ahead');
  // Closes the register and leads back to the question, where the stop can be skipped. Both
  // reports then go out without anyone having been ticked off.
  await ok(page).click();
  await page.getByRole('button', { name: 'Skip Stop' }).click();
  await fleet.take('PXRG');
  await fleet.take('PO');
  await expect(register(page)).toBeHidden();
});

test('takes the ticket of a passenger before the ride', async ({ fleet, page }) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'ticket');
  // The right number is read from the job as the fleet holds it: the first run of digits in its
  // first NB text.
  const job = (await fleet.state()).jobs.find((one) => one.number === number);
  const ticket = /\d+/.exec(String((job?.fields.NB as string[])[0]))?.[0] ?? '';
  await step(page, 'ARRIVE');
  // Sent just before the ticket dialog opens, so that the news and the dialog are on the screen
  // together.
  await fleet.update({ DA: 'New Street 5' });
  await step(page, 'PASSENGER ON BOARD');
  const field = page.getByRole('textbox', { name: 'Enter Ticket Number' });
  await field.fill('12');
  // The news of the update keeps off what the driver types.
  await expect(page.getByText('Job has new updates')).toBeVisible();
  await field.click({ trial: true });
  await expect(ok(page)).toBeDisabled();
  // Nor does it lie on a button where there is no room above the dialog. It goes by itself after 10 s.
  const upright = page.viewportSize();
  // Leaves little height. The click is tried near the button's corner, and its 5 s are shorter
  // than the 10 s of the news, so it cannot pass merely by waiting until the news has gone.
  await page.setViewportSize({ width: 568, height: 320 });
  await page
    .getByRole('button', { name: 'Cancel', exact: true })
    .click({ trial: true, position: { x: 20, y: 20 }, timeout: 5000 });
  await page.setViewportSize(upright ?? { width: 360, height: 740 });
  // A 3 looks like an 8.
  await field.fill(ticket.replace('3', '8'));
  await shoot(page, 'ticket');
  await ok(page).click();
  // The number is let through to the check and refused there. This needs a ticket with a 3 in it;
  // without one, `replace` would change nothing and the number would be right.
  await expect(alert(page)).toContainText('Please enter a valid ticket number');
  await alert(page).getByRole('button', { name: 'Ok' }).click();
  await expect(alert(page)).toBeHidden();
  await field.fill(ticket);
  await ok(page).click();
  await fleet.take('TKN', { body: { JN: number, TKT: ticket, TN: 12 } });
  await fleet.take('PO', { body: { JN: number } });
});
