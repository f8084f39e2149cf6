import type { Locator, Page } from '@playwright/test';

import { chooseAction } from './driver.ts';
import { enterFare, step, takeJob, waitForWork } from './job.ts';
import { pass, stopTime } from './ride.ts';
import { expect, test } from './road.ts';

const paid = (page: Page) => page.getByRole('button', { name: 'Paid', exact: true });

async function placeOf(button: Locator): Promise<{ x: number; y: number }> {
  await button.click({ trial: true });
  const { x, y, width, height } = (await button.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  return { x: x + width / 2, y: y + height / 2 };
}

/** As a driver does who is in doubt: on the spot, whatever lies there by then. */
async function tapTwice(button: Locator): Promise<void> {
  const finger = await placeOf(button);
  const phone = await button.page().context().newCDPSession(button.page());
  // A busy phone hears of both before it gets to what the first does.
  const touches = [[finger], [], [finger], []].map((touchPoints) =>
    phone.send('Input.dispatchTouchEvent', {
      type: touchPoints.length ? 'touchStart' : 'touchEnd',
      touchPoints,
    }),
  );
  await Promise.all(touches);
}

test('takes no money by a tap on a message that lay over the payment', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'account');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
  await paid(page).click({ trial: true });
  const dismiss = page.getByText('Dismiss 00:');
  await fleet.broadcast('Road closed at the bridge');
  await tapTwice(dismiss);
  await expect(dismiss).toBeHidden();
  await fleet.expectNone('PD', 500);

  // It closes by itself, as the finger comes down.
  await fleet.broadcast('The bridge is open again');
  const { x, y } = await placeOf(dismiss);
  await stopTime(page);
  await pass(page, 20);
  while (await dismiss.isVisible()) {
    await page.clock.runFor(200);
  }
  await page.touchscreen.tap(x, y);
  await page.clock.resume();
  await fleet.expectNone('PD', 500);
  await paid(page).click();
  await fleet.take('PD');
});

test('makes a choice by a tap that came down just below it', async ({ page }) => {
  await waitForWork(page);
  await chooseAction(page, 'Take a break');
  const choice = page.getByRole('radio', { name: 'Short Break' });
  const label = page.locator('label', { has: choice });
  const { x, y } = await placeOf(label);
  const { height } = (await label.boundingBox()) ?? { height: 0 };
  await page.touchscreen.tap(x, y + height / 2 + 2);
  await expect(choice).toBeChecked();
});

test('does not arrive at the next passenger by another tap on "Paid"', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'shared', { ML: [0, 0, 1, 1], PX: [0, -1, 0, -1] });
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'PAY');
  await enterFare(page);
  await pass(page, 1);
  await fleet.skip();
  const { x, y } = await placeOf(paid(page));
  await stopTime(page);
  const tapAgain = async (): Promise<void> => {
    await page.touchscreen.tap(x, y);
    await page.clock.runFor(100);
  };
  const next = page.getByRole('button', { name: 'ARRIVE' });
  while (!(await next.isVisible())) {
    await tapAgain();
  }
  // For longer than the button itself ignores a second tap.
  for (let taps = 0; taps < 20; taps++) {
    await tapAgain();
  }
  await expect(next).toBeVisible();
  await fleet.expectNone('AA', 500);
});
