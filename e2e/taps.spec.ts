import type { Locator, Page } from '@playwright/test';

import { enterFare, step, takeJob, waitForWork } from './job.ts';
import { pass } from './ride.ts';
import { expect, test } from './road.ts';

const paid = (page: Page) => page.getByRole('button', { name: 'Paid', exact: true });

/** As a driver does who is in doubt: on the spot, whatever lies there by then. */
async function tapAgainAndAgain(button: Locator, times: number): Promise<void> {
  await button.click({ trial: true });
  const { x, y, width, height } = (await button.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const finger = { x: x + width / 2, y: y + height / 2 };
  // A busy phone hears of two before it gets to what the first does.
  const phone = await button.page().context().newCDPSession(button.page());
  const touches = [[finger], [], [finger], []].map((touchPoints) =>
    phone.send('Input.dispatchTouchEvent', {
      type: touchPoints.length ? 'touchStart' : 'touchEnd',
      touchPoints,
    }),
  );
  await Promise.all(touches);
  for (let tap = 2; tap < times; tap++) {
    await button.page().touchscreen.tap(finger.x, finger.y);
  }
}

test('takes no money by the second tap on a message that lay over the payment', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'account');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await paid(page).click({ trial: true });
  await fleet.broadcast('Road closed at the bridge');
  await tapAgainAndAgain(page.getByText('Dismiss 00:'), 2);
  await expect(page.getByText('Road closed')).toBeHidden();
  await fleet.expectNone('PD', 500);
  await paid(page).click();
  await fleet.take('PD');
});

test('does not arrive at the next passenger by another tap on "Paid"', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'shared', { ML: [0, 0, 1, 1], PX: [0, -1, 0, -1] });
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'PAY');
  await enterFare(page);
  await pass(page, 1);
  await fleet.skip();
  // A slow one shows the next button for a moment before it holds it back.
  const phone = await page.context().newCDPSession(page);
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await tapAgainAndAgain(paid(page), 10);
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await expect(page.getByRole('button', { name: 'ARRIVE' })).toBeVisible();
  await fleet.expectNone('AA', 500);
});
