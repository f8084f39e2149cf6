import type { Locator, Page } from '@playwright/test';

import { logIn, ownQueue, startShift } from './driver.ts';
import { step, takeJob, total, turnMapOn, waitForWork } from './job.ts';
import { expect, shoot, test } from './road.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/** The driver wants the next job, or a break: bits of the status. */
const [wantsJob, wantsBreak] = [64, 256];

async function flickUp(page: Page, handle: Locator): Promise<void> {
  const { x, y } = (await handle.boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x + 100, y + 20);
  await page.mouse.down();
  await page.mouse.move(x + 100, y - 200);
  await page.mouse.up();
}

test('shows all of a job at a glance, and each detail behind one tap', async ({ fleet, page }) => {
  await waitForWork(page);
  await takeJob(page, fleet, 'account');
  await expect(page.getByText('Pickup address')).toBeVisible();
  await expect(button(page, 'Job details')).toBeHidden();
  await expect(page.getByText('Northbridge Council', { exact: true })).toBeVisible();
  await shoot(page, 'card');

  await page.getByRole('button', { name: 'Help the passenger' }).click();
  await expect(page.getByText('Wheelchair ramp')).toBeVisible();
  await expect(button(page, 'ARRIVE')).toBeHidden();
  await shoot(page, 'card-notes');
  await button(page, 'Back').click();

  await step(page, 'ARRIVE');
  await page.getByText('Request a break').scrollIntoViewIfNeeded();
  await step(page, 'PASSENGER ON BOARD');
  await expect(page.getByText('Destination address')).toBeInViewport();
  await button(page, 'See Route Details').click();
  await expect(page.locator('app-route-details').getByText('12 Lighthouse Lane')).toBeVisible();
  await shoot(page, 'card-route');
  await button(page, 'Back').click();

  await fleet.skip();
  for (const [wish, bits] of [
    ['Follow on job', wantsJob],
    ['Request a break', wantsBreak],
    ['Follow on job', wantsJob],
  ] as const) {
    await page.getByText(wish).click();
    await expect
      .poll(async () => {
        const last = (await fleet.journal({ name: 'DS', direction: 'in' })).at(-1);
        return Number((last?.body as { DST?: number } | undefined)?.DST) & (wantsJob | wantsBreak);
      })
      .toBe(bits);
  }
  await shoot(page, 'card-wishes');
});

test('keeps the closed tray small over the map until the driver opens it', async ({ fleet, page }) => {
  await turnMapOn(page);
  await logIn(page);
  await startShift(page);
  await expect(ownQueue(page)).toBeVisible();
  await takeJob(page, fleet, 'account');
  const handle = button(page, 'Job details');
  const passenger = page.getByText('Mr Jones');
  await expect(handle).toHaveAttribute('aria-expanded', 'false');
  await expect(page.getByRole('heading', { name: '12 Lighthouse Lane' })).toBeVisible();
  await expect(passenger).toBeHidden();
  await shoot(page, 'card-docked');
  await button(page, 'Driver Notes').click();
  await expect(page.getByText('Wheelchair ramp')).toBeVisible();
  await shoot(page, 'card-notes-dialog');

  // News finds its place above the dialog, also on a tablet, and then above the address.
  const upright = page.viewportSize();
  await page.setViewportSize({ width: 820, height: 1180 });
  await fleet.update({ NB: ['Ask for the nurse'] });
  const news = page.locator('ion-toast');
  await expect.poll(async () => (await news.boundingBox())?.width).toBe(820);
  await page.setViewportSize(upright ?? { width: 360, height: 740 });
  await button(page, 'Ok').click();
  await expect(page.getByRole('dialog')).toBeHidden();
  const { y: address = 0 } = (await page.getByRole('heading', { level: 1 }).first().boundingBox()) ?? {};
  await expect
    .poll(async () => {
      const { y = NaN, height = 0 } = (await news.boundingBox()) ?? {};
      return y + height;
    })
    .toBeLessThan(address);

  await flickUp(page, handle);
  await expect(passenger).toBeVisible();
  // What follows a flick at once is its end.
  await page.waitForTimeout(400);
  await handle.click({ position: { x: 150, y: 10 } });
  await expect(passenger).toBeHidden();
  await handle.click();
  await expect(passenger).toBeVisible();
  await shoot(page, 'card-open');
});

test('keeps SOS at the end of its row and the address in sight, on small phones too', async ({
  fleet,
  page,
}) => {
  await fleet.configure({ AACN: 'N' });
  await turnMapOn(page);
  await waitForWork(page);
  await takeJob(page, fleet, 'metered');
  await step(page, 'ARRIVE', 'PASSENGER ON BOARD');
  await expect(total(page)).toBeVisible();
  const sos = button(page, 'SOS');
  const notes = button(page, 'Driver Notes');
  /** The news lies between SOS and the address. */
  const expectBetween = async (news: string, address: string) => {
    const toast = page.locator('ion-toast', { hasText: news }).last().locator('.toast-wrapper');
    await expect
      .poll(async () => {
        const parts = [sos, toast, page.getByRole('heading', { name: address })];
        const [above, it, below] = await Promise.all(parts.map((part) => part.boundingBox()));
        return above && it && below
          ? Math.min(it.y - above.y - above.height, below.y - it.y - it.height)
          : NaN;
      })
      .toBeGreaterThan(0);
  };
  for (const [width, height] of [
    [360, 640],
    [375, 667],
  ]) {
    await page.setViewportSize({ width, height });
    await fleet.update({ NB: '', DA: '7 Market Square' });
    await expect(notes).toBeHidden();
    const place = await sos.boundingBox();
    expect(place).toMatchObject({ x: width - 12 - 56, width: 56 });
    const { number } = await fleet.offer('cash', {}, { followOn: true });
    await expect(button(page, 'REJECT')).toBeVisible();
    await fleet.cancel({ job: number });
    await expectBetween('has withdrawn', '7 Market Square');
    const address = 'Flat 12, Saint Bartholomew House, 112 Northumberland Avenue';
    await fleet.update({ NB: ['Ask for the nurse'], DA: address });
    await expect(notes).toBeVisible();
    expect(await sos.boundingBox()).toEqual(place);
    await expectBetween('new updates', address);
  }
});
