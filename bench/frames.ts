import type { Browser } from '@playwright/test';

import { startFleet } from '../fleet/fleet.ts';

/** The microseconds that a frame takes to be read and written, and those of JSON alone with its body. */
export interface FrameTimes {
  readonly message: number;
  readonly json: number;
}

/** Runs in the browser, as the app does, from the same optimised build. */
export async function compareFrames(browser: Browser, frame: string): Promise<FrameTimes> {
  const server = await startFleet({ port: 0, app: 'dist/empty/browser' });
  const page = await browser.newPage();
  await page.goto(server.url);
  const times = await page.evaluate(
    (text) => (globalThis as unknown as { frameTimes(frame: string): Promise<FrameTimes> }).frameTimes(text),
    frame,
  );
  await page.close();
  await server.stop();
  return times;
}
