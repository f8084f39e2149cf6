/*
 * Plays a driver's screen and the fleet against each other around the job offer dialog: offers
 * that run out, overlap, change, are withdrawn, or meet other dialogs. `fleet` pushes an offer or
 * some news, `page` is checked or clicked, and `fleet.take` then asks for the report that the app
 * should have sent. Losses and settings have to be arranged before the event they are to affect.
 * Many checks match the job number in a report, since with several offers about, the right kind of
 * report could still be about the wrong job.
 */
import type { Page } from '@playwright/test';

import type { JobSummary } from '../fleet/control-client.ts';
import { alert, ok, ownQueue, startShift } from './driver.ts';
import { reports, step, takeJob, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

/**
 * Matches by name, so it finds all open offers at once. With two of them open, `toBeVisible` would
 * fail as ambiguous; use `toHaveCount`, or `reject`, which picks one.
 */
const offer = (page: Page) => page.getByRole('dialog', { name: 'Job Offer' });

/** Another offer may lie over or under it. */
async function reject(page: Page, { fields }: JobSummary): Promise<void> {
  // The offers share their title and buttons, so the text of the job's own PA tells them apart.
  // Two open offers with the same PA would both match, and the click would fail.
  const dialog = page.locator('ion-modal').filter({ hasText: String(fields['PA']) });
  await dialog.getByRole('button', { name: 'REJECT' }).click();
}

test('answers for a driver who does not, and for one in the sin bin', async ({ fleet, page }) => {
  await waitForWork(page);
  const { number } = await fleet.offer();
  await expect(offer(page)).toBeVisible();
  // The limit is bracketed, not hit exactly: after 12 no RE may have gone out, after 12 + 5 = 17
  // it must have.
  await pass(page, 12);
  await fleet.expectNone('RE', 0);
  await pass(page, 5);
  const { address } = await fleet.take('RE', {
    body: { JN: number, AR: false, ARR: 'Job Offer timed out, no response from Driver' },
  });
  expect(address).toBe(`T${number}`);
  await expect(offer(page)).toBeHidden();

  await fleet.sinBin(10);
  await ok(page).click();
  // Nobody clicks between this offer and its RE. The dialog is looked for after the RE has come,
  // because `toBeHidden` would also pass at once if the offer had not arrived yet.
  await fleet.offer();
  await fleet.take('RE', { body: { AR: true } });
  await expect(offer(page)).toBeHidden();
});

test('takes offers that come together, or end with the shift, one by one', async ({ fleet, page }) => {
  await waitForWork(page);
  await fleet.offer();
  const second = await fleet.offer();
  await reject(page, second);
  await fleet.take('RE', { body: { JN: second.number } });
  // A driver who has seen the first one may still answer that in its time.
  await pass(page, 20);
  // The 20 is beyond the 17 by which an unanswered offer is gone in the test above, so the first
  // offer has ended by itself.
  await expect(offer(page)).toBeHidden();

  await fleet.offer();
  await expect(offer(page)).toBeVisible();
  await pass(page, 15);
  // The third offer is 15 old here and 19 after the next wait, past its time; the fourth is then
  // just 4 old and must still take its rejection.
  const fourth = await fleet.offer();
  await pass(page, 4);
  await reject(page, fourth);
  await fleet.take('RE', { body: { JN: fourth.number } });
  await expect(offer(page)).toBeHidden();

  await fleet.offer();
  await expect(offer(page)).toBeVisible();
  await fleet.signOff({ reason: 'End of day' });
  await expect(offer(page)).toBeHidden();
  await shoot(page, 'signed-off-from-offer');
  await ok(page).click();
  await startShift(page);
  await fleet.skip();
  await fleet.send('DSR');
  await fleet.take('DS');
  // Leaves a list of radio buttons open for the next offer to meet. It must be gone once the job
  // is taken.
  await page.getByRole('button', { name: 'Sort by' }).click();
  await takeJob(page, fleet, 'cash');
  await expect(page.getByRole('radiogroup')).toBeHidden();
  await step(page, 'ARRIVE');
  await fleet.take('AA');
  // The pair has to be the very end of the list: a late answer to the offer that the sign-off cut
  // short would show up here.
  expect((await reports(fleet)).slice(-2)).toEqual(['AC', 'AA']);
});

test('shows what has changed of an offer while the link was down, and leads there', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const { number } = await fleet.offer();
  await expect(offer(page)).toBeVisible();
  // Set before the update, so that the JU with the new address gets lost. The page can then learn
  // of Castle Gate only through what follows the dropped link.
  await fleet.lose('JU');
  await fleet.update({ PA: 'Castle Gate', PC: 'AB9 9XY' }, number);
  await fleet.drop();
  await expect(page.getByText('Castle Gate')).toBeVisible();
  await expect(page.getByText('Job has new updates')).toBeVisible();
  await shoot(page, 'offer-changed');
  await page.getByRole('button', { name: 'START RIDE' }).click();
  await fleet.take('AC', { body: { JN: number } });
  await expect(page).toHaveURL(/\/home\/job/);
  await expect(page.getByText('Castle Gate')).toBeVisible();

  // A follow-on comes while a job is running and has ACCEPT where the first offer had START RIDE.
  // From here on, the update and the cancel name the job, as there are two.
  const { number: next } = await fleet.offer('cash', {}, { followOn: true });
  await expect(page.getByRole('button', { name: 'ACCEPT' })).toBeVisible();
  await fleet.update({ PA: 'Mill Lane' }, next);
  await expect(page.getByText('Mill Lane')).toBeVisible();
  await shoot(page, 'follow-on-changed');
  await fleet.cancel({ job: next });
  await expect(page.getByText('The control centre has withdrawn the job offer')).toBeVisible();
  await shoot(page, 'follow-on-withdrawn');
});

test('asks about each rejection, also when the next offer comes in between', async ({ fleet, page }) => {
  await fleet.configure({ JOCR: 'Y', JOT: 60 });
  await waitForWork(page);
  const confirm = page.getByRole('button', { name: 'Confirm' });
  const first = await fleet.offer();
  await reject(page, first);
  await expect(confirm).toBeVisible();
  // The second offer takes away the open question about the first, whose rejection was never
  // confirmed. Both dialogs stay, so the loop has to reject the first one again.
  const second = await fleet.offer();
  await expect(offer(page)).toHaveCount(2);
  await expect(confirm).toBeHidden();
  for (const job of [second, first]) {
    await reject(page, job);
    await confirm.click();
    await fleet.take('RE', { body: { JN: job.number } });
  }
  await expect(offer(page)).toBeHidden();
});

test('lies over news and a wait that were there before', async ({ fleet, page }) => {
  await waitForWork(page);
  // With the answer lost, the request for the list stays open, and its wait is still there when
  // the news and the offer arrive.
  await fleet.lose('BJL');
  await page.getByRole('button', { name: 'Bjb 1' }).click();
  await fleet.take('BJLR');
  await fleet.bookOn(4);
  await expect(alert(page)).toContainText('Booked On');
  await takeJob(page, fleet, 'cash');
  // The news can wait; the list is not wanted any more.
  await ok(page).click();
  await step(page, 'ARRIVE');
});

test('hides a payment that waits for its card, and is not hidden by the news of a cancel', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const paid = await takeJob(page, fleet, 'card');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await fleet.lose('CCA');
  await page.getByRole('button', { name: 'Paid' }).click();
  const wait = page.getByText('Please wait for authorisation');
  await expect(wait).toBeVisible();
  await fleet.offer();
  await page.getByRole('button', { name: 'REJECT' }).click();
  await expect(offer(page)).toBeHidden();
  // A trial click checks that the text could be clicked, without clicking. It fails if something
  // lies over the wait, which `toBeVisible` would not notice.
  await wait.click({ trial: true });
  await shoot(page, 'waiting-after-offer');
  // Makes up for the lost CCA, so that the payment can end.
  await fleet.send('CCA', { JN: paid, CCAO: true });
  await expect(ownQueue(page)).toBeVisible();

  const cancelled = await takeJob(page, fleet, 'cash', { SAF: true });
  await expect(page.getByText('This is a Text-Back Job')).toBeVisible();
  // Cancel and offer follow each other without a check between them, so the news meets the new
  // offer. START RIDE must be within reach first, and the news of the old job must still come
  // after it.
  await fleet.cancel();
  await fleet.offer();
  await page.getByRole('button', { name: 'START RIDE' }).click();
  await expect(alert(page)).toContainText(`The Control Centre has cancelled Job #${cancelled}`);
  await shoot(page, 'cancelled-before-offer');
  await ok(page).click();
  await expect(page.getByText('This is a Text-Back Job')).toBeHidden();
  await step(page, 'ARRIVE');
});

test('takes the next job while the last one still tells its earnings', async ({
  fleet,
  page,
  pageErrors,
}) => {
  await fleet.configure({ SDP: 'Y' });
  await waitForWork(page);
  await takeJob(page, fleet, 'card');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');

  const { number: next } = await fleet.offer('cash', {}, { followOn: true });
  // The next job is accepted before the first is finished, so its START RIDE comes up right after
  // the payment.
  await page.getByRole('button', { name: 'ACCEPT' }).click();
  await step(page, 'FINISH RIDE');
  await page.getByRole('button', { name: 'Paid' }).click();
  await page.getByRole('button', { name: 'START RIDE' }).click();
  await fleet.take('AC', { body: { JN: next } });
  expect(pageErrors).toEqual([]);
});
