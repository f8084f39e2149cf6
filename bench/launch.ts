import type { Browser } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';

import { startFleet } from '../fleet/fleet.ts';

const runs = 9;
const slowdown = 4;

interface Launch {
  /** From the start of the navigation until the first page shows its content. */
  readonly milliseconds: number;
  /** The JavaScript and CSS files loaded until then. */
  readonly files: readonly string[];
}

export interface LaunchFigures {
  readonly milliseconds: number;
  /** Of JavaScript and CSS before the first page, compressed as for delivery. */
  readonly kilobytes: number;
}

/**
 * Launches built apps in turns on a slowed processor, each time in a browser that has never seen them, so that
 * whatever else the machine does hits all alike. Gives the figures of the median launch of each.
 */
export async function compareLaunches(
  browser: Browser,
  folders: readonly string[],
): Promise<LaunchFigures[]> {
  const apps = await Promise.all(
    folders.map(async (app) => ({
      app,
      server: await startFleet({ port: 0, app }),
      launches: [] as Launch[],
    })),
  );
  // The first launch only warms up: the server compresses its files then.
  for (let run = 0; run <= runs; run++) {
    for (const { server, launches } of apps) {
      const measured = await launch(browser, server.url);
      if (run > 0) {
        launches.push(measured);
      }
    }
  }
  await Promise.all(apps.map(({ server }) => server.stop()));
  return apps.map(({ app, launches }) => {
    const { milliseconds, files } = launches.sort((a, b) => a.milliseconds - b.milliseconds)[(runs - 1) / 2];
    const sizes = files.map((file) => brotliCompressSync(readFileSync(join(app, file))).length);
    return { milliseconds, kilobytes: sizes.reduce((sum, size) => sum + size, 0) / 1000 };
  });
}

async function launch(browser: Browser, url: string): Promise<Launch> {
  const context = await browser.newContext({ viewport: { width: 360, height: 740 }, isMobile: true });
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  await page.goto(url, { waitUntil: 'commit' });
  const shown = await page.waitForFunction(() => {
    // Not any deeper: the app's frame is such a page, too.
    const content = document.querySelector('.ion-page:not(.ion-page-invisible) > ion-content');
    if (!(content instanceof HTMLElement) || content.innerText.trim() === '') {
      return undefined;
    }
    const milliseconds = performance.now();
    const files = performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname);
    return { milliseconds, files: files.filter((file) => /\.(js|css)$/.test(file)) };
  });
  const result = (await shown.jsonValue()) as Launch;
  await context.close();
  return result;
}
