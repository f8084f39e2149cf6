import { test as base, type Page } from '@playwright/test';
import { join } from 'node:path';

import { FleetControl } from '../fleet/control-client.ts';
import { startFleet } from '../fleet/fleet.ts';
import { actAsAFinger } from './finger.ts';

export { expect } from '@playwright/test';

interface TestParts {
  /** Steers the fleet; it begins each test as new. */
  readonly fleet: FleetControl;
  /** Errors that the page logged or did not catch, so far. */
  readonly pageErrors: readonly string[];
}

interface WorkerParts {
  readonly fleetUrl: string;
}

/** A test of the road through the app: the phone is at `page`, the fleet behind it at `fleet`. */
export const test = base.extend<TestParts, WorkerParts>({
  fleetUrl: [
    async ({}, use) => {
      const fleet = await startFleet({ port: 0 });
      await use(fleet.url);
      await fleet.stop();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ fleetUrl }, use) => use(fleetUrl),
  page: async ({ page }, use, testInfo) => {
    const end = await actAsAFinger(page);
    await use(page);
    end();
    if (testInfo.status !== testInfo.expectedStatus) {
      // Of a check that ran elsewhere, there is often nothing left but what it printed.
      throw new Error(`On the screen was:\n${await page.locator('body').ariaSnapshot()}`);
    }
  },
  fleet: [
    async ({ fleetUrl }, use) => {
      const fleet = new FleetControl(fleetUrl);
      await fleet.reset();
      await use(fleet);
    },
    { auto: true },
  ],
  pageErrors: [
    async ({ page }, use) => {
      const errors: string[] = [];
      page.on('pageerror', (error) => errors.push(String(error)));
      page.on('console', (message) => {
        if (message.type() === 'error') {
          errors.push(message.text());
        }
      });
      await use(errors);
    },
    { auto: true },
  ],
});

/** The last one is the size that the tests run in. */
const sizes = [
  { width: 320, height: 568 },
  { width: 360, height: 740 },
];

/**
 * Leaves pictures of the screen by day and by night, on a usual and on a small phone, in the folder that SHOTS
 * names: `SHOTS=.local/shots npm run browser`. Without SHOTS it does nothing.
 */
export async function shoot(page: Page, name: string): Promise<void> {
  const folder = process.env.SHOTS;
  if (!folder) {
    return;
  }
  const wasDark = await page.evaluate(() => document.body.classList.contains('dark'));
  const setDark = (dark: boolean): Promise<boolean> =>
    page.evaluate((on) => document.body.classList.toggle('dark', on), dark);
  for (const size of sizes) {
    await page.setViewportSize(size);
    for (const theme of ['light', 'dark']) {
      await setDark(theme === 'dark');
      await page.evaluate(untilAtRest);
      await page.screenshot({ path: join(folder, `${name}-${size.width}-${theme}.png`) });
    }
  }
  await setDark(wasDark);
}

/**
 * Runs in the page, until nothing is on its way to another place or colour. A countdown goes on; and a sheet would go
 * away if the animation that holds it were ended.
 */
async function untilAtRest(): Promise<void> {
  const isPassing = ({ playState, effect }: Animation): boolean =>
    playState === 'running' && Number(effect?.getComputedTiming().endTime) < 1000;
  const roots = [document, ...Array.from(document.querySelectorAll('*'), ({ shadowRoot }) => shadowRoot)];
  const animations = (): Animation[] => roots.flatMap((root) => root?.getAnimations() ?? []);
  for (let passing; (passing = animations().filter(isPassing)).length > 0;) {
    await Promise.allSettled(passing.map(({ finished }) => finished));
  }
}
