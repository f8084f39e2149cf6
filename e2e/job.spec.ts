import type { Page } from '@playwright/test';

import { alert, bookOn, chooseAction, ownQueue, startShift } from './driver.ts';
import {
  enterFare,
  leaveDestinationOpen,
  reports,
  rideOnMeter,
  step,
  takeJob,
  total,
  waitForWork,
} from './job.ts';
import { drive, pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

/** The status bits of a driver on a job, and of one who wants to be on a queue. */
const [onJob, wantsQueue] = [8, 4096];
const toPayment = ['ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE'];

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/** The phone has ended the app. The driver logs in again, and is where the job was. */
async function restart(page: Page): Promise<void> {
  await page.reload();
  await page.getByRole('textbox', { name: 'Password' }).fill('driver1');
  await button(page, 'Login').click();
}

test('takes a driver from the offer of a cash job to the money, home and back on the queue', async ({
  fleet,
  page,
  pageErrors,
}) => {
  await fleet.configure({ SDP: 'Y' });
  await waitForWork(page);
  const { number } = await fleet.offer('cash', { CG: ['1¦Parking¦1¦1¦£¦¦¦¦1¦'] });
  await expect(page.getByRole('dialog', { name: 'Job Offer' })).toBeVisible();
  await expect(page.locator('app-job-offer-detail').getByText('12 Lighthouse Lane')).toBeVisible();
  await shoot(page, 'offer');
  await page.getByRole('button', { name: /START RIDE 00:\d\d/ }).click();
  await fleet.take('AC', { body: { JN: number, DM: 1 } });
  await expect(page).toHaveURL(new RegExp(`/home/job/${number}$`));
  await expect(page.getByRole('heading', { name: '12 Lighthouse Lane' })).toBeVisible();
  await drive(page, 0, 10);
  await pass(page, 60);
  await drive(page, 0);
  await shoot(page, 'job-pickup');

  await button(page, 'ARRIVE').dblclick();
  const { body: arrival } = await fleet.take('AA', { body: { JN: number, JP: 1 } });
  expect(arrival).not.toHaveProperty('MI');
  expect(Number((arrival as { DST: number }).DST) & (onJob + wantsQueue)).toBe(onJob);
  await step(page, 'PASSENGER ON BOARD');
  await fleet.take('PO', { body: { JN: number, JP: 2, IC: 0, OC: 0 } });
  await expect(page.getByRole('heading', { name: '1 High Street' })).toBeVisible();
  await drive(page, 0, 10);
  await pass(page, 100);
  await drive(page, 0);
  await shoot(page, 'job-drop-off');

  await step(page, 'FINISH RIDE');
  await expect(page).toHaveURL(/\/pay$/);
  const parking = page.getByRole('textbox', { name: 'Parking' });
  await parking.fill('12.5');
  await parking.blur();
  await expect(parking).toHaveValue('£12.50');
  await expect(total(page)).toHaveText('£12.50');
  await shoot(page, 'payment');
  await fleet.reply('earnings', { errorCode: 0, earnings: 1234 });
  await fleet.skip();
  await button(page, 'Paid').click();
  const { body: completion } = await fleet.take('PD', { body: { PM: 'CASH', CH: ['Parking'], QY: [12.5] } });
  const { TDDM: empty, TDM: withPassenger } = completion as { TDDM: number; TDM: number };
  expect(Math.round(empty / 100)).toBe(6);
  expect(Math.round(withPassenger / 100)).toBe(10);

  await expect(page.getByText("You've earned")).toBeVisible();
  await expect(page.getByText('£12.34')).toBeVisible();
  await shoot(page, 'earnings');
  const { body: free } = await fleet.take('DS');
  expect(Number((free as { DST: number }).DST) & (onJob + wantsQueue)).toBe(wantsQueue);
  await button(page, 'Ok').click();
  await expect(page).toHaveURL(/\/home$/);
  await expect(ownQueue(page)).toContainText('Your Position');
  expect(await reports(fleet)).toEqual(['AC', 'AA', 'PO', 'PD']);
  expect(pageErrors).toEqual([]);
});

test('shows the fare on the meter, and keeps it over a restart at the payment', async ({ fleet, page }) => {
  await waitForWork(page);
  await rideOnMeter(page, fleet);
  await shoot(page, 'job-meter');
  await drive(page, 0);
  await step(page, 'FINISH RIDE');
  await expect(page).toHaveURL(/\/pay$/);
  const fare = String(await total(page).textContent());

  await restart(page);
  await expect(page).toHaveURL(/\/pay$/);
  await expect(total(page)).toHaveText(fare);
  await button(page, 'Paid').click();
  await fleet.take('PD', { body: { CH: ['Town rate'], QY: [Number(fare.slice(1))] } });
  await expect(ownQueue(page)).toBeVisible();
});

test('charges for the waiting that the driver tells the meter of, and for nothing while it is stopped', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  // Only distance counts, and 10 p for each minute of waiting.
  await takeJob(page, fleet, 'metered', {
    FMT: ['Town rate¦300/1000/120/1;20/200/30/5/@'],
    FMWMT: ['Town rate¦10/60/1'],
  });
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await pass(page, 300);
  await expect(total(page)).toHaveText('£3.00');

  await button(page, 'Waiting').click();
  await pass(page, 150);
  await expect(total(page)).toHaveText('£3.30');
  await shoot(page, 'job-meter-waiting');

  await button(page, 'Pause').click();
  await expect(button(page, 'Waiting')).toBeDisabled();
  await pass(page, 300);
  await shoot(page, 'job-meter-stopped');
  await button(page, 'Resume').click();
  await pass(page, 20);
  await expect(total(page)).toHaveText('£3.30');
  await button(page, 'Waiting').click();
  await pass(page, 300);
  await expect(total(page)).toHaveText('£3.30');
});

test('leads a driver back into the job after a restart at any stage', async ({ fleet, page }) => {
  await waitForWork(page);
  await fleet.offer();
  await expect(button(page, 'REJECT')).toBeVisible();
  await restart(page);
  await startShift(page);
  const number = await takeJob(page, fleet, 'metered');

  await fleet.refuse('SON', 1, 'No shift');
  await restart(page);
  await expect(alert(page)).toContainText('No shift');
  await button(page, 'Retry').click();
  for (const [action, place] of [
    ['ARRIVE', 'The Old Mill Hotel'],
    ['PASSENGER ON BOARD', 'The Old Mill Hotel'],
    ['FINISH RIDE', '78 Railway Terrace'],
  ]) {
    await expect(page).toHaveURL(new RegExp(`/home/job/${number}$`));
    await expect(page.getByRole('heading', { name: place })).toBeVisible();
    await expect(button(page, action)).toBeVisible();
    if (action === 'FINISH RIDE') {
      await expect(page.getByText('Please enter the fare yourself')).toBeVisible();
      await shoot(page, 'job-restarted');
    }
    await step(page, action);
    await restart(page);
  }
  await expect(page).toHaveURL(/\/pay$/);
  await expect(page.getByText('The app was restarted')).toBeVisible();
  await page.getByRole('textbox', { name: 'Town rate' }).fill('7.4');
  await shoot(page, 'payment-restarted');
  await button(page, 'Paid').click();
  await fleet.take('PD', { body: { JN: number, CH: ['Town rate'], QY: [7.4] } });
  await expect(ownQueue(page)).toContainText('Your Position');
  await bookOn(page, 'Harbour');
  expect(await reports(fleet)).toEqual(['AC', 'AA', 'PO', 'PD']);
});

test('tells the control centre after a restart, and once, what was done in a dead spot', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'cash');
  await fleet.link('down');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await page.reload();
  await fleet.link('up');
  await restart(page);
  await fleet.take('AA', { body: { JN: number, JP: 1 } });
  await fleet.take('PO', { body: { JN: number, JP: 2, IC: 0, OC: 0 } });
  await expect(button(page, 'FINISH RIDE')).toBeVisible();
  await restart(page);
  await step(page, 'FINISH RIDE');
  expect(await reports(fleet)).toEqual(['AC', 'AA', 'PO']);
});

test('has the card of a booking charged once, though the answer gets lost and the app ends', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'card');
  await step(page, ...toPayment);
  await fleet.lose('CCA');
  await button(page, 'Paid').click();
  await fleet.take('PD');
  await restart(page);
  await button(page, 'Paid').click();
  await expect(page.getByText('Please wait for authorisation')).toBeVisible();
  await fleet.send('CCA', { JN: number, CCAO: true });
  await expect(ownQueue(page)).toBeVisible();
  expect(await reports(fleet)).toEqual(['AC', 'AA', 'PO', 'PD']);
});

test('lets a passenger whose card is declined try again, or pay cash once the control centre has agreed', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'card');
  await step(page, ...toPayment);
  await shoot(page, 'payment-card');
  await fleet.refuse('PD', 1, 'Card expired');
  await button(page, 'Paid').click();
  await expect(alert(page)).toContainText('Card expired');
  await shoot(page, 'payment-declined');
  await button(page, 'Pay cash').click();
  await fleet.take('PR', { body: { JN: number, PRD: 'Please Convert This Job to CASH' } });
  await expect(alert(page)).toContainText('Please wait for your Job to be changed to CASH');

  await fleet.update({ PM: 'CASH' });
  await expect(alert(page)).toBeHidden();
  await expect(page.getByText('Collect from Passenger')).toBeVisible();
  await fleet.skip();
  await button(page, 'Paid').click();
  await fleet.take('PD', { body: { JN: number, PM: 'CASH' } });
  await expect(ownQueue(page)).toBeVisible();

  await takeJob(page, fleet, 'card');
  await step(page, ...toPayment);
  await fleet.refuse('PD', 1, 'Try another card');
  await button(page, 'Paid').click();
  await alert(page).getByRole('button', { name: 'Try again' }).click();
  await expect(alert(page)).toBeHidden();
  await fleet.skip();
  await button(page, 'Try again').click();
  await fleet.take('PD', { body: { PM: 'CCARD' } });
  await expect(ownQueue(page)).toBeVisible();
});

test('carries a job through a dead link at every stage', async ({ fleet, page }) => {
  await fleet.configure({ APC: 'N' });
  await waitForWork(page);
  const loseLink = async (): Promise<void> => {
    await fleet.link('down');
    await expect(page.getByText('Attempting to reconnect').last()).toBeVisible();
  };
  const linkIsBack = async (): Promise<void> => {
    await fleet.link('up');
    await pass(page, 2);
    await fleet.take('CO');
  };

  const { number } = await fleet.offer('cash');
  await expect(button(page, 'REJECT')).toBeVisible();
  await loseLink();
  await page.getByRole('button', { name: 'START RIDE' }).click();
  await expect(page.getByText('Accept Message Error')).toBeVisible();
  await linkIsBack();
  await page.getByRole('button', { name: 'START RIDE' }).click();
  await fleet.take('AC');

  for (const [action, report, progress] of [
    ['ARRIVE', 'AA', 1],
    ['PASSENGER ON BOARD', 'PO', 2],
  ] as const) {
    await loseLink();
    await step(page, action);
    await expect(button(page, action)).toBeHidden();
    await linkIsBack();
    await fleet.take(report, { body: { JN: number, JP: progress } });
  }

  await step(page, 'FINISH RIDE');
  await enterFare(page);
  await loseLink();
  await button(page, 'Paid').click();
  await expect(alert(page)).toContainText('Job Complete failed to send.');
  await shoot(page, 'payment-offline');
  await linkIsBack();
  await fleet.lose('PD');
  await button(page, 'Retry').click();
  await fleet.take('PD');
  await pass(page, 20);
  await expect(alert(page)).toBeHidden();
  await pass(page, 10);
  await expect(alert(page)).toContainText('Job Complete failed to send.');
  await button(page, 'Retry').click();
  await fleet.take('PD');
  await expect(ownQueue(page)).toBeVisible();
  expect(await reports(fleet)).toEqual(['AC', 'AA', 'PO', 'PD', 'PD']);
});

test('follows what the control centre changes, and ends the job when it does', async ({ fleet, page }) => {
  await fleet.configure({ APC: 'N', JCUR: 'Y' });
  await waitForWork(page);
  await takeJob(page, fleet, 'cash');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  const { fields } = await fleet.update({ DA: 'New Street 5' });
  await expect(page.getByRole('heading', { name: 'New Street 5' })).toBeVisible();
  const news = page.getByText('Job has new updates');
  await expect(news).toBeVisible();
  // It leaves the main button free, down to its edge.
  const { height = 0 } = (await button(page, 'FINISH RIDE').boundingBox()) ?? {};
  await button(page, 'FINISH RIDE').click({ trial: true, position: { x: 40, y: height - 8 } });
  // The click has scrolled whatever can be scrolled.
  await expect(page.getByRole('heading', { name: 'New Street 5' })).toBeInViewport();
  await shoot(page, 'job-updated');
  await fleet.send('JU', { ...fields, DA: 'Old Street 5' });

  // The completion gets no answer, and then has none to wait for.
  await fleet.lose('PD');
  await step(page, 'FINISH RIDE');
  await enterFare(page);
  await button(page, 'Paid').click();
  await fleet.take('PD');
  await fleet.cancel();
  await expect(alert(page)).toContainText('The Control Centre has cancelled your current Job');
  await shoot(page, 'job-cancelled');
  // On its way to the job's next step.
  await page.mouse.click(180, 700);
  await page.waitForTimeout(500);
  await button(page, 'Ok').click();
  await expect(ownQueue(page)).toBeVisible();

  await takeJob(page, fleet, 'cash', { CUST: 4 });
  await fleet.update({ DA: 'New Street 5' });
  await fleet.cancel({ completed: true });
  await button(page, 'Skip').click();
  await button(page, 'Ok').click();
  await expect(ownQueue(page)).toBeVisible();

  await takeJob(page, fleet, 'cash', { CG: null });
  await fleet.signOff({ reason: 'End of day' });
  await step(page, ...toPayment);
  await expect(alert(page)).toContainText('Signed Off');
  await fleet.take('SOF');
  expect((await reports(fleet)).slice(-4)).toEqual(['AC', 'AA', 'PO', 'PD']);
  await button(page, 'Ok').click();
  await startShift(page);
});

test('asks each passenger of a shared ride for their own fare, as the control centre changes the others', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  const fare = (pounds: number): string => `0¦Fare¦${pounds}¦${pounds}¦£¦¦¦¦0¦`;
  const number = await takeJob(page, fleet, 'shared', { PM: 'CASH', AID: '', CG: [fare(11), ' ', fare(7)] });
  const [first, second] = [number + 1, number + 2];
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await fleet.send('JU', { JN: second, CG: fare(9) });
  await fleet.send('JC', { JN: second, REA: 'Goes by bus' });
  await expect(alert(page)).toContainText('Goes by bus');
  await button(page, 'Ok').click();

  // The passenger has come after all.
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await page.getByText('Request a break').scrollIntoViewIfNeeded();
  await step(page, 'PAY');
  await expect(total(page)).toHaveText('£11.00');
  await button(page, 'Paid').click();
  await fleet.take('PD', { body: { JN: number, MI: first } });
  // However far the driver had scrolled down.
  await expect(page.getByRole('heading', { name: '1 High Street' })).toBeInViewport({ ratio: 1 });
  await step(page, 'FINISH RIDE');
  await expect(total(page)).toHaveText('£9.00');
  await button(page, 'Paid').click();
  await fleet.take('PD', { body: { JN: number, MI: second } });
  await expect(ownQueue(page)).toBeVisible();
});

test('makes a job of a passenger from the street', async ({ fleet, page }) => {
  await waitForWork(page);
  await chooseAction(page, 'Flag down job');
  await leaveDestinationOpen(page);
  await expect(page).toHaveURL(/\/home\/job\/streethire$/);
  await expect(total(page)).toHaveText('£3.00');
  await shoot(page, 'job-street');
  // On a phone that lies on its side, the news lies beside the button.
  const news = page.locator('ion-toast');
  await expect(news).toBeVisible();
  await button(page, 'Pause').click({ trial: true });
  const upright = page.viewportSize();
  await page.setViewportSize({ width: 568, height: 320 });
  const { x = 0 } = (await button(page, 'FINISH RIDE').boundingBox()) ?? {};
  await expect.poll(async () => (await news.boundingBox())?.width).toBeLessThan(x);
  await page.setViewportSize(upright ?? { width: 360, height: 740 });
  await step(page, 'FINISH RIDE');
  await button(page, 'Paid').click();
  const [{ number }] = (await fleet.state()).jobs;
  await fleet.take('PD', { body: { JN: number, CH: ['Town rate'] } });
  await expect(ownQueue(page)).toBeVisible();
  expect(await reports(fleet)).toEqual(['STH', 'ACJ', 'PD']);
});
