import type { Browser, Page } from '@playwright/test';

import { logIn, startShift } from '../e2e/driver.ts';
import { FleetControl } from '../fleet/control-client.ts';
import { startFleet } from '../fleet/fleet.ts';

const runs = 7;
const slowdown = 4;
/** By then the app has settled after whatever came before, in milliseconds. */
const rest = 2500;

export interface OfferFigures {
  /** From the frame of a shift's first offer to the offer on the screen, in milliseconds. */
  readonly first: number;
  /** The same for the offer after that. */
  readonly next: number;
}

/** Offers jobs to drivers with a slow phone, each in a shift of its own, and gives the median times. */
export async function timeOffers(browser: Browser, app: string): Promise<OfferFigures> {
  const server = await startFleet({ port: 0, app });
  const fleet = new FleetControl(server.url);
  const shifts: number[][] = [];
  for (let run = 0; run < runs; run++) {
    await fleet.reset();
    const context = await browser.newContext({
      baseURL: server.url,
      viewport: { width: 360, height: 740 },
      isMobile: true,
      permissions: ['geolocation'],
      geolocation: { latitude: 51.5, longitude: -0.12 },
    });
    shifts.push(await timeShift(await context.newPage(), fleet));
    await context.close();
  }
  await server.stop();
  const median = (offer: number): number =>
    shifts.map((times) => times[offer]).sort((a, b) => a - b)[(runs - 1) / 2];
  return { first: median(0), next: median(1) };
}

async function timeShift(page: Page, fleet: FleetControl): Promise<number[]> {
  await page.addInitScript(watchOffers);
  await logIn(page);
  await startShift(page);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  for (let offer = 0; offer < 2; offer++) {
    // Nothing looks into the page meanwhile: that would take time from the app.
    await page.waitForTimeout(rest);
    await fleet.offer('account');
    await page.waitForTimeout(rest);
    await page.getByRole('button', { name: 'REJECT' }).click();
  }
  return page.evaluate(() => (globalThis as unknown as { offerTimes: number[] }).offerTimes);
}

/** Runs in the page: notes the time from each offer's frame to the first picture with the button that accepts it. */
function watchOffers(): void {
  const offerTimes: number[] = [];
  let arrival = 0;
  const isShown = (): boolean => {
    let part: Element | null | undefined = document.querySelector('app-job-offer-modal button');
    const isThere = part !== null;
    // Through the shadow of whatever lies around it: a dialog that fades in is not there yet.
    while (part && Number(getComputedStyle(part).opacity) > 0.9) {
      part = part.assignedSlot ?? part.parentElement ?? (part.getRootNode() as ShadowRoot).host;
    }
    return isThere && !part;
  };
  // What is sent while a picture is prepared arrives when that is painted.
  const { port1, port2 } = new MessageChannel();
  const awaitPicture = (): void => void requestAnimationFrame(() => port2.postMessage(null));
  port1.onmessage = () => {
    const time = performance.now() - arrival;
    if (isShown()) {
      offerTimes.push(time);
    } else {
      awaitPicture();
    }
  };
  const Socket = WebSocket;
  Object.assign(globalThis, {
    offerTimes,
    WebSocket: class extends Socket {
      constructor(address: string) {
        super(address);
        this.addEventListener('message', ({ data }) => {
          if (/^\w+=J\{/.test(String(data))) {
            arrival = performance.now();
            awaitPicture();
          }
        });
      }
    },
  });
}
