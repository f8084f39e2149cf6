import { chromium, type Browser, type Page } from '@playwright/test';
import { setTimeout } from 'node:timers/promises';

import { bookOn, chooseAction, logIn, ownQueue, startShift } from '../e2e/driver.ts';
import { actAsAFinger } from '../e2e/finger.ts';
import { becomePhone } from '../e2e/phone.ts';
import { beginRide, drive, pass, stopTime } from '../e2e/ride.ts';
import { FleetControl } from '../fleet/control-client.ts';
import { startFleet } from '../fleet/fleet.ts';

/** In seconds, as all times here. */
const minute = 60;
const hour = 60 * minute;
/** By then the fleet has what the app has sent, in milliseconds. */
const arrival = 200;
/** By then nothing on the page moves any more: what its styles animate takes its own time. In milliseconds. */
const rest = 1000;

interface FastPhone {
  readonly page: Page;
  readonly fleet: FleetControl;
  /** What the browser has counted since the start, by its own names. */
  metrics(): Promise<Record<string, number>>;
  stop(): Promise<void>;
}

/** A phone whose time the benchmark passes, with a driver who has logged in. */
async function startFastPhone(browser: Browser, app: string): Promise<FastPhone> {
  const server = await startFleet({ port: 0, app, tokenSeconds: 24 * hour });
  const context = await browser.newContext({
    baseURL: server.url,
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
    // Else the cards on the page before the shift turn, with which the shift's work is compared.
    reducedMotion: 'reduce',
  });
  const page = await context.newPage();
  const end = await actAsAFinger(page);
  await beginRide(page);
  await becomePhone(page);
  const session = await context.newCDPSession(page);
  await session.send('Performance.enable');
  await logIn(page);
  return {
    page,
    fleet: new FleetControl(server.url),
    async metrics() {
      await session.send('HeapProfiler.collectGarbage');
      const { metrics } = await session.send('Performance.getMetrics');
      return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
    },
    async stop() {
      end();
      await context.close();
      await server.stop();
    },
  };
}

export interface RestFigures {
  /** Sent to the fleet beyond what its settings ask for. */
  readonly messages: number;
  /** How often the page worked out anew how it looks. */
  readonly redraws: number;
  /** What the shift takes of the processor, in seconds. */
  readonly work: number;
}

/** An hour at the rank in which nothing happens. */
export async function measureRest(browser: Browser, app: string): Promise<RestFigures> {
  const { page, fleet, metrics, stop } = await startFastPhone(browser, app);
  const idle = async (): Promise<{ sent: number; redraws: number; work: number }> => {
    await stopTime(page);
    await pass(page, minute);
    await setTimeout(rest);
    const start = (await fleet.journal()).at(-1)?.seq;
    const before = await metrics();
    await pass(page, hour);
    await setTimeout(arrival);
    const after = await metrics();
    const { length: sent } = await fleet.journal({ direction: 'in', after: start });
    await page.clock.resume();
    const grown = (name: string): number => after[name] - before[name];
    return { sent, redraws: grown('LayoutCount') + grown('RecalcStyleCount'), work: grown('TaskDuration') };
  };
  const signedOff = await idle();
  await startShift(page);
  const { sent, redraws, work } = await idle();
  const { config } = await fleet.state();
  await stop();
  const asked = [
    // The counts of the queues, and the position.
    Number(config.QUR),
    Number(config.GRF),
    // Whether the link still answers, and what the control centre has written.
    minute,
    minute,
    // The jobs of the diary.
    minute / 2,
  ].reduce((sum, interval) => sum + hour / interval, 0);
  return { messages: sent - asked, redraws, work: work - signedOff.work };
}

/** How much more memory the app holds after a shift of 12 hours than after the first of them, as a ratio. */
export async function measureMemory(executablePath: string | undefined, app: string): Promise<number> {
  // Without compiled code, of which the browser keeps more and more for as long as there is room.
  const browser = await chromium.launch({ executablePath, args: ['--js-flags=--jitless'] });
  const phone = await startFastPhone(browser, app);
  await startShift(phone.page);
  const memory: number[] = [];
  for (let hours = 1; hours <= 12; hours++) {
    await workAnHour(phone);
    memory.push((await phone.metrics()).JSHeapUsedSize);
  }
  await phone.stop();
  await browser.close();
  return memory[11] / memory[0];
}

/** What a driver meets in an hour, each thing once. */
async function workAnHour({ page, fleet }: FastPhone): Promise<void> {
  const confirm = async (): Promise<void> => {
    const ok = page.getByRole('button', { name: 'Ok', exact: true });
    await ok.click();
    await ok.waitFor({ state: 'detached' });
  };
  await bookOn(page, 'Harbour');
  await drive(page, 0, 10);
  for (let moves = 0; moves < 5; moves++) {
    await fleet.moveUp();
    await pass(page, 5 * minute);
  }
  await drive(page, 0);
  await chooseAction(page, 'Take a break');
  await confirm();
  await pass(page, 10 * minute);
  await page.getByRole('button', { name: 'Return from break' }).click();
  await ownQueue(page).waitFor();
  await fleet.bookOff({ reason: 'The queue is closed' });
  await confirm();
  await fleet.bookOn(6, { reason: 'The hospital needs you' });
  await confirm();
  await fleet.drop();
  await pass(page, hour - 35 * minute);
}
