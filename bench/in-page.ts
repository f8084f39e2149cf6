import type { Browser } from '@playwright/test';

import { startFleet } from '../fleet/fleet.ts';

interface PageFunction {
  /** As `empty/main.ts` offers it. */
  readonly name: string;
  readonly argument?: string;
  /** How much slower than this machine's the phone's processor is. */
  readonly slowdown?: number;
}

/** Measures in the browser, where the app's code runs from the same optimised build. */
export async function runInPage<T>(
  browser: Browser,
  { name, argument, slowdown = 1 }: PageFunction,
): Promise<T> {
  const server = await startFleet({ port: 0, app: 'dist/empty/browser' });
  const page = await browser.newPage();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  await page.goto(server.url);
  const result = await page.evaluate(
    ([name, argument]) =>
      (globalThis as unknown as Record<string, (argument?: string) => Promise<T>>)[name](argument),
    [name, argument] as const,
  );
  await page.close();
  await server.stop();
  return result;
}
