/*
 * Plays a driver's shift in the browser against a demo fleet and checks both the screens and the
 * messages the app sends. Each test waits for work, takes a job of a named kind and moves it on by
 * pressing the buttons of the ride in order. The fleet fixture answers for the other side: the
 * tests take the expected messages from it by name and body, or have it refuse one. Screenshots
 * are taken along the way, so the order of the presses also decides what the pictures show.
 */
import type { Page } from '@playwright/test';

import { alert } from './driver.ts';
import { step, takeJob, turnMapOn, waitForWork } from './job.ts';
import { becomeIPhone } from './phone.ts';
import { drive, pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const address = (page: Page) => page.getByRole('searchbox');

for (const phone of ['Android', 'iPhone']) {
  test(`shows the way on the map, and hands it to a navigation app: ${phone}`, async ({
    fleet,
    page,
    pageErrors,
  }) => {
    // The phone has to be changed before the map setting and the job, as all later steps and
    // pictures depend on it.
    if (phone === 'iPhone') {
      await becomeIPhone(page);
    }
    await turnMapOn(page);
    await waitForWork(page);
    const number = await takeJob(page, fleet, 'via');
    await fleet.take('ROQ', { body: { JN: number, QI: 5, HOW: 'Q', NA: true } });
    await fleet.take('ROQ');
    await expect(page.frameLocator('iframe').getByRole('img', { name: 'Map' })).toBeVisible();
    await pass(page, 2);
    await shoot(page, `map-${phone}`);
    await drive(page, 0, 10);
    await pass(page, 30);
    // The drive after the first route must not make the app ask for another one, so no further ROQ
    // may come.
    await fleet.expectNone('ROQ', 200);

    // Set on the context and not on the page, because the navigation app opens as a popup, a page
    // of its own. The fixed answer keeps the test off the network.
    await page.context().route(/google|waze/, (route) => route.fulfill({ body: 'There' }));
    await button(page, 'NAV').click();
    await shoot(page, `map-apps-${phone}`);
    // Listening starts before the click and is awaited only after the alert is answered, or a
    // popup that opens quickly could be missed.
    const opened = page.waitForEvent('popup');
    await button(page, 'Waze').click();
    await expect(alert(page)).toContainText('Remember this choice?');
    await alert(page).getByRole('button', { name: 'Yes' }).click();
    expect((await opened).url()).toContain('navigate=yes');
    // The choice was remembered, so NAV alone now opens a popup, with no app to pick.
    const again = page.waitForEvent('popup');
    await button(page, 'NAV').click();
    await again;

    await step(page, 'ARRIVE', 'PASSENGER ON BOARD', 'ARRIVE', 'PASSENGER ON BOARD', 'FINISH RIDE');
    await expect(page).toHaveURL(/\/pay$/);
    await expect(page.locator('iframe')).toHaveCount(0);
    // A button that is not visible has no box. The zeros then fail the check for 48 pixels instead
    // of throwing.
    const { width = 0, height = 0 } = (await button(page, 'Back').boundingBox()) ?? {};
    expect(Math.min(width, height)).toBeGreaterThanOrEqual(48);
    expect(pageErrors).toEqual([]);
  });
}

test('has the stops changed: a new via, another destination, a queue', async ({ fleet, page }) => {
  await waitForWork(page);
  const number = await takeJob(page, fleet, 'cash');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await button(page, 'Edit').click();
  await shoot(page, 'stops');
  await button(page, 'Add via').click();
  await shoot(page, 'stops-queues');
  await address(page).fill('orchard');
  await pass(page, 1);
  await shoot(page, 'stops-addresses');
  await button(page, '5 Orchard Close').click();
  await shoot(page, 'stops-changed');
  // The refusal must leave the edited stops in place: after the alert, Done is pressed again
  // without entering the address anew.
  await fleet.refuse('VIARQ', 22);
  await button(page, 'Done').click();
  await expect(alert(page)).toContainText('Updating Stops Failed');
  await expect(alert(page)).toContainText('Job is out of sync');
  await alert(page).getByRole('button', { name: 'Ok' }).click();
  await button(page, 'Done').click();
  // PA and QI run in parallel: a via given by address has null in the place of its queue.
  await fleet.take('VIARQ', { body: { JN: number, PA: ['5 Orchard Close'], QI: [null] } });
  await fleet.take('VIARQ');
  await expect(page.getByRole('heading', { name: '5 Orchard Close' })).toBeVisible();
  await expect(page.getByText('Job has new updates')).toBeHidden();

  await button(page, 'Edit').click();
  await button(page, 'Destination address').click();
  await address(page).fill('hospital');
  await pass(page, 1);
  await page.locator('ion-segment-button', { hasText: 'Addresses (1)' }).click();
  await button(page, 'Northbridge Hospital').click();
  await button(page, 'Done').click();
  // A destination by address goes out as PCR with its postcode, while the queue chosen below goes
  // out as SD with a queue number.
  await fleet.take('PCR', { body: { JN: number, DC: 'AB3 8NH' } });
  await expect(button(page, 'Edit')).toBeVisible();

  await button(page, 'Edit').click();
  await button(page, 'Destination address').click();
  await button(page, 'Harbour').click();
  await button(page, 'Done').click();
  await fleet.take('SD', { body: { JN: number, QI: 7 } });
  await expect(button(page, 'Edit')).toBeVisible();
});

test('asks for the destination once the passenger who knows it is on board', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'asDirected');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  // Nobody pressed Edit here: the address field has to come up by itself once the passenger is on
  // board.
  await expect(address(page)).toBeVisible();
  await shoot(page, 'stops-forced');
});
