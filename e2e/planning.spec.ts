import { alert, logIn, ok, startShift } from './driver.ts';
import { stopTime } from './ride.ts';
import { expect, shoot, test } from './road.ts';

test('shows what the day has brought and what comes next, and takes an earnings target', async ({
  fleet,
  page,
}) => {
  await fleet.switches({ offers: false });
  await logIn(page);
  const cards = page.locator('driver-info-cards');
  await expect(cards.getByText("Yesterday's Earnings")).toBeVisible();
  await expect(page.getByText('Upcoming jobs')).toBeVisible();
  await shoot(page, 'home-cards');

  await cards.getByRole('button', { name: 'Set Target' }).click();
  await expect(page.getByRole('heading', { name: 'Earnings Target' })).toBeVisible();
  const evening = new Date(Date.now() + 86_400_000).toISOString().slice(0, 11) + '18:30';
  await page.getByLabel('To earn by').fill(evening);
  await page.getByRole('spinbutton').fill('12.34');
  await shoot(page, 'earnings-target');
  // A tap beside the dialog loses nothing.
  await page.mouse.click(20, 20);
  await page.waitForTimeout(500);
  await ok(page).click();
  const targetDate = evening.replace(/^20|\D/g, '') + '00';
  await fleet.take('setearningstarget', { body: { targetDate, targetAmount: 1234 } });
  await expect(cards.getByText('0%')).toBeVisible();
  await shoot(page, 'home-target');

  await page
    .getByRole('button', { name: /^(Today|Tomorrow) at/ })
    .first()
    .click();
  await expect(page.getByRole('heading', { name: 'Upcoming Job' })).toBeVisible();
  await shoot(page, 'upcoming-job');
  await page.getByRole('button', { name: 'Done' }).click();

  await startShift(page);
  await expect(page.getByText('£0.00 / £12.34')).toBeVisible();
  await shoot(page, 'queues-with-plans');
  await page.getByRole('button', { name: /^(Today|Tomorrow) at/ }).click();
  await expect(page.getByRole('heading', { name: 'Upcoming Job', exact: true }).last()).toBeVisible();
  await fleet.offer('cash');
  await expect(page.getByRole('button', { name: 'START RIDE' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Done' })).toHaveCount(0);
});

test('claims a job once, tells why it could not be had, and finds those of a postcode', async ({
  fleet,
  page,
}) => {
  await fleet.switches({ offers: false });
  await page.clock.install();
  await logIn(page);
  await startShift(page);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page
    .getByRole('button', { name: 'Self Allocated Jobs' })
    .or(page.getByText('Self Allocated Jobs'))
    .first()
    .click();
  const jobs = page.getByRole('listitem').locator('app-self-allocated-job');
  await expect(jobs).toHaveCount(50);
  await shoot(page, 'self-allocation');
  await page.getByRole('button', { name: '2', exact: true }).click();
  await expect(jobs).toHaveCount(4);
  await shoot(page, 'self-allocation-end');

  await fleet.reply('driverAllocatedJob', { allocError: true, responseText: 'Another driver was faster' });
  await jobs.first().click();
  await shoot(page, 'claim');
  await fleet.skip();
  await page.getByRole('button', { name: 'Confirm' }).dblclick();
  await expect(alert(page)).toContainText('Another driver was faster');
  await ok(page).click();
  await fleet.take('selfAllocatedJobs');
  expect(await fleet.journal({ name: 'driverAllocatedJob', direction: 'in' })).toHaveLength(1);

  await fleet.skip();
  // However long the keys take here, the driver types without a pause.
  await stopTime(page);
  await page.getByPlaceholder('Postcode').pressSequentially('ab4');
  await page.clock.resume();
  await fleet.take('selfAllocatedJobs', { body: { pickupPostcode: 'ab4' } });
  await fleet.expectNone('selfAllocatedJobs', 0);
  await expect(jobs.first()).toContainText('AB4');
});
