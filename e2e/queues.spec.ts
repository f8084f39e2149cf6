import type { Page } from '@playwright/test';

import { logIn, ownQueue, startShift } from './driver.ts';
import { beginRide, drive, pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const row = (page: Page, name: string) => page.getByRole('listitem').getByRole('button', { name });

test('tells the fleet where the driver is every 30 s or 200 m, and how things stand when asked', async ({
  fleet,
  page,
}) => {
  const positions = async () =>
    (await fleet.journal({ name: 'GU', direction: 'in' }))
      .map(({ body }) => body as { ECHO?: boolean; LA: number })
      .filter(({ ECHO }) => !ECHO)
      .map(({ LA }) => Math.round(((LA - 51_507_400) / 1e6) * 111_195));
  await beginRide(page);
  await logIn(page);
  await startShift(page);
  await expect.poll(positions).toEqual([0]);
  // That one may be as old as the login. From the next one on it is known how the time runs.
  while ((await positions()).length === 1) {
    await pass(page, 1);
  }
  await pass(page, 25);
  expect(await positions()).toEqual([0, 0]);
  await pass(page, 6);
  await expect.poll(positions).toEqual([0, 0, 0]);
  await drive(page, 150);
  await pass(page, 5);
  await drive(page, 60);
  await pass(page, 5);
  await expect.poll(positions).toEqual([0, 0, 0, 210]);

  await fleet.skip();
  await fleet.send('DSR');
  await fleet.take('DS', { body: { TN: 12, QI: 5 } });
  await fleet.send('GR');
  await fleet.take('GU');
  await fleet.expectNone('DS', 0);
});

test('holds the place on a queue against others who move ahead for a moment, unless the fleet shows it as it is', async ({
  fleet,
  page,
}) => {
  const expectPlaces = async (...shown: string[]): Promise<void> => {
    for (const [index, place] of [3, 5, 2, 4, 1].entries()) {
      await fleet.send('QPR', { QI: [5], QP: [place] });
      await expect(ownQueue(page)).toContainText(new RegExp(`Your Position\\s+${shown[index]}$`));
    }
  };
  await fleet.configure({ SQD: 'Y' });
  await logIn(page);
  await startShift(page);
  await expectPlaces('3', '3\\*', '2', '2\\*', '1');
  await fleet.configure({ OCT: 'Y' }, { push: true });
  await expectPlaces('3', '5', '2', '4', '1');
});

test('sorts the queues as the driver wants, and offers what can be done on each', async ({ fleet, page }) => {
  await beginRide(page);
  // Each count has a tie that the next one breaks, or else the distance.
  for (const [queue, upcomingJobs, biddableJobs] of [
    [4, 2, 1],
    [6, 2, 2],
    [7, 2, 2],
    [8, 6, 1],
  ]) {
    await fleet.queue(queue, { upcomingJobs, biddableJobs });
  }
  // Bids go to the queue as such, and get lost: no offer comes in between.
  await fleet.configure({ ABLR: 'N' });
  await fleet.lose('AB', 2);
  await logIn(page);
  await startShift(page);
  await expect(ownQueue(page)).toContainText('Station');

  for (const [order, ...names] of [
    ['Name', 'Airport', 'Centre', 'Harbour', 'Hospital'],
    ['Available Jobs (Ajb)', 'Airport', 'Hospital', 'Harbour', 'Centre'],
    ['Biddable Jobs (Bjb)', 'Hospital', 'Harbour', 'Centre', 'Airport'],
    ['Most Vehicles (Veh)', 'Airport', 'Centre', 'Harbour', 'Hospital'],
    ['Least Vehicles (Veh)', 'Hospital', 'Harbour', 'Centre', 'Airport'],
    ['Default (distance)', 'Centre', 'Hospital', 'Harbour', 'Airport'],
  ]) {
    await page.getByRole('button', { name: 'Sort by' }).click();
    await page.getByRole('radio', { name: order }).click();
    await expect(page.getByRole('listitem')).toContainText(names);
    await expect(page.getByRole('radio')).toHaveCount(0);
  }

  await row(page, 'Centre').click();
  await expect(page.getByRole('button', { name: /^(Book|List|Bid)/ })).toHaveText([
    'Book On',
    'List Jobs',
    'List Drivers',
    'Bid',
  ]);
  await shoot(page, 'queue-actions');
  await page.getByRole('button', { name: 'Bid', exact: true }).click();
  await fleet.take('AB', { body: { QI: 4 } });
  await pass(page, 5);
  await row(page, 'Bjb 2').first().click();
  await expect(page.getByText(/Please wait 1\d seconds before bidding again/)).toBeVisible();
  await pass(page, 15);
  await row(page, 'Bjb 2').first().click();
  await fleet.take('AB', { body: { QI: 6 } });
});
