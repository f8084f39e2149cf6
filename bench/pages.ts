import type { Browser, Page } from '@playwright/test';

import { logIn } from '../e2e/driver.ts';
import { FleetControl, type Fields } from '../fleet/control-client.ts';
import { startFleet } from '../fleet/fleet.ts';

const runs = 5;
const slowdown = 4;
/** By then the app has settled after whatever came before, in milliseconds. */
const rest = 2500;
/** By then the page is open and waits for its data, on this phone too. */
const delayMs = 2000;

/** A page that the menu opens, and what it is there for. */
interface MeasuredPage {
  readonly entry: string;
  /** The requests that bring its data. */
  readonly requests: readonly { readonly name: string; readonly reply?: Fields }[];
  /** What its data is shown by, and how often. */
  readonly selector: string;
  readonly count: number;
}

export const history: MeasuredPage = {
  entry: 'History',
  requests: [
    {
      name: 'jobhistory',
      reply: { curSym: '£', lastJob: 1, history: Array.from({ length: 60 }, pastJob) },
    },
  ],
  selector: 'app-job-history-item',
  count: 60,
};
export const statistics: MeasuredPage = {
  entry: 'Statistics',
  requests: [{ name: 'earnings' }, { name: 'jobstats' }, { name: 'ratings' }],
  // Each widget is covered until it has its figures.
  selector: 'app-widget-overlay > div:not([inert])',
  count: 4,
};

/** The median time from the data of a page to its first picture with them, on a slow phone, in milliseconds. */
export async function timePage(browser: Browser, app: string, measured: MeasuredPage): Promise<number> {
  const server = await startFleet({ port: 0, app });
  const fleet = new FleetControl(server.url);
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    await fleet.reset();
    const context = await browser.newContext({
      baseURL: server.url,
      viewport: { width: 360, height: 740 },
      isMobile: true,
    });
    times.push(await openPage(await context.newPage(), fleet, measured));
    await context.close();
  }
  await server.stop();
  return times.sort((a, b) => a - b)[(runs - 1) / 2];
}

async function openPage(page: Page, fleet: FleetControl, measured: MeasuredPage): Promise<number> {
  await logIn(page);
  await page.getByRole('button', { name: 'Menu' }).click();
  const entry = page.getByRole('button', { name: measured.entry, exact: true });
  await entry.waitFor();
  await page.waitForTimeout(rest);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  for (const { name, reply } of measured.requests) {
    await fleet.disturb({ name, reply, delayMs, times: 2 });
  }
  const time = page.evaluate(untilShown, measured);
  await entry.click();
  return time;
}

/** Runs in the page: gives the time from the last reply to the first picture with all that it is to show. */
function untilShown({ requests, selector, count }: MeasuredPage): Promise<number> {
  // There is room for so many only.
  performance.clearResourceTimings();
  return new Promise((resolve) => {
    // What is sent while a picture is prepared arrives when that is painted.
    const { port1, port2 } = new MessageChannel();
    const awaitPicture = (): void => void requestAnimationFrame(() => port2.postMessage(null));
    port1.onmessage = () => {
      if (document.querySelectorAll(selector).length < count) {
        awaitPicture();
        return;
      }
      const shown = performance.now();
      const replies = performance
        .getEntriesByType('resource')
        .filter(({ name }) => requests.some((request) => name.endsWith(`?${request.name}`)))
        .map((reply) => (reply as PerformanceResourceTiming).responseEnd);
      resolve(shown - Math.max(...replies));
    };
    awaitPicture();
  });
}

function pastJob(_: unknown, index: number) {
  return {
    jobID: 9000 - index,
    pickupTime: new Date(Date.UTC(2026, 2, 1, 20 - index * 2)).toISOString().slice(0, 19),
    pickup: { address: 'Central Station, Platform Road', postcode: 'AB1 1AA' },
    dropoff: { address: '5 Orchard Close', postcode: 'AB3 4TR' },
    status: 'Complete',
    paymentMethod: 2 ** (index % 3),
    earnings: 1250,
  };
}
