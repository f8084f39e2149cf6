import { chooseAction } from './driver.ts';
import { leaveDestinationOpen, step, total, waitForWork } from './job.ts';
import { drive, pass } from './ride.ts';
import { expect, test } from './road.ts';

test('goes on with the fare of a passenger who wants to go further once at the payment', async ({
  fleet,
  page,
}) => {
  await waitForWork(page);
  await chooseAction(page, 'Flag down job');
  await leaveDestinationOpen(page);
  await expect(total(page)).toHaveText('£3.00');
  await step(page, 'FINISH RIDE');
  await expect(page).toHaveURL(/\/pay$/);
  // Until the page of the job has gone behind it, which a busy machine may not have drawn in a second.
  await expect(async () => {
    await pass(page, 1);
    await expect(page.getByRole('button', { name: 'FINISH RIDE' })).toBeHidden({ timeout: 1 });
  }).toPass();

  const [latitude, longitude] = [51_507_400, -127_800];
  await fleet.update({
    PA: ['Street hire', 'Mill Lane 3'],
    PC: ['', 'AB1 1AA'],
    PLA: [latitude, latitude],
    PLO: [longitude, longitude],
    ML: [0, 0, 0],
    PX: [0, 1, -1],
  });
  await expect(page.getByRole('heading', { name: 'Mill Lane 3' })).toBeVisible();
  await step(page, 'PASSENGER ON BOARD');
  await leaveDestinationOpen(page);
  await drive(page, 0, 12);
  await pass(page, 200);
  await drive(page, 0);
  // Else the meter goes on while the test reads it.
  await page.getByRole('button', { name: 'Pause' }).click();
  await pass(page, 2);
  await expect(total(page)).not.toHaveText('£3.00');
  const fare = String(await total(page).textContent());
  await step(page, 'FINISH RIDE');
  await expect(page).toHaveURL(/\/pay$/);
  await expect(total(page)).toHaveText(fare);
  await page.getByRole('button', { name: 'Paid', exact: true }).click();
  await fleet.take('PD', { body: { CH: ['Town rate'], QY: [Number(fare.slice(1))] } });
});
