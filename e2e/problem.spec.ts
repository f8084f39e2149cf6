import { alert, ok, ownQueue } from './driver.ts';
import { step, takeJob, waitForWork } from './job.ts';
import { drive, pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

/** The status bit of a driver who wants the place on the queue back. */
const wantsPromotion = 8192;

test('tells the control centre what is wrong with a job, and that nobody came', async ({ fleet, page }) => {
  await fleet.configure({ AP: ['Breakdown'], CND: 200, CNAR: 120 });
  await waitForWork(page);
  // The pickup is where the car stands, and was due a minute ago.
  const number = await takeJob(page, fleet, 'cash', {
    PLA: 51_507_400,
    PLO: -127_800,
    CT: String(Math.floor(Date.now() / 1000) - 60),
  });
  const report = page.getByRole('button', { name: 'REPORT PROBLEM' });
  await report.click();
  await shoot(page, 'problem');
  await page.getByRole('button', { name: 'Breakdown' }).click();
  await fleet.take('driverSend', { body: { text: 'Breakdown' } });
  await fleet.take('PR', { body: { JN: number, PRD: 'Breakdown' } });

  await step(page, 'ARRIVE');
  await drive(page, 50);
  await report.click();
  // The driver has only just arrived; the sheet stays, and the choice counts once it is time.
  const noShow = page.getByRole('button', { name: 'No show' });
  await noShow.dispatchEvent('click');
  await shoot(page, 'problem-no-show');
  await fleet.expectNone('ANS', 500);
  await pass(page, 121);
  await noShow.dispatchEvent('click');
  const { body } = await fleet.take('ANS', { body: { JN: number } });
  expect(Number((body as { DST: number }).DST) & wantsPromotion).toBe(wantsPromotion);
  await expect(alert(page)).toContainText('the passenger has not shown up');
  await ok(page).click();
  await expect(ownQueue(page)).toBeVisible();
});

test('reports in full what the driver has written, who goes back to the job at once', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'cash');
  const report = page.getByRole('button', { name: 'REPORT PROBLEM' });
  await report.click();
  await page.getByRole('button', { name: 'Other' }).click();
  await fleet.delay('driverSend', 8000);
  await page.getByRole('textbox', { name: 'Message..' }).fill('The lift is broken');
  await page.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(report).toBeDisabled();
  await shoot(page, 'problem-under-way');
  await fleet.take('PR', { body: { JN: number, PRD: 'The lift is broken' } });
  await expect(report).toBeEnabled();
});

test('makes a wait and return of a job at its end, unless the control centre says no', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'cash');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  // The page that goes has such a button, too.
  await expect(page.getByRole('button', { name: 'Paid' })).toBeVisible();
  const convert = async (): Promise<void> => {
    await page.getByRole('button', { name: 'Wait and Return' }).last().click();
    await page.getByRole('button', { name: 'Confirm' }).click();
  };
  await shoot(page, 'payment-wait');
  await fleet.refuse('WARRQ', 1, 'Too late');
  await convert();
  await expect(alert(page)).toContainText('Conversion Failed');
  await expect(alert(page)).toContainText('Too late');
  await ok(page).click();
  await convert();
  await expect(page.getByRole('button', { name: 'Paid' })).toBeHidden();
  await expect(page.locator('#job-progression-button')).toBeVisible();
});
