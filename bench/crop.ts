import type { Browser, Page } from '@playwright/test';
import { execFileSync } from 'node:child_process';

import { addFile, button, confirm, findPage, openDocuments } from '../e2e/documents.ts';
import { photograph } from '../e2e/photograph.ts';
import { startFleet } from '../fleet/fleet.ts';

const slowdown = 4;

export interface CropFigures {
  /** The longest that the screen stood still, in milliseconds. */
  readonly frame: number;
  /** From the driver's word to the page without its table, in seconds. */
  readonly time: number;
  /** What the phone needs more while the picture is worked on, and still when that is over, in megabytes. */
  readonly memory: number;
  readonly memoryAfter: number;
}

/** A driver with a slow phone turns and crops a photograph of 12 megapixels. */
export async function measureCrop(browser: Browser, app: string): Promise<CropFigures> {
  const server = await startFleet({ port: 0, app });
  const context = await browser.newContext({
    baseURL: server.url,
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
  });
  const page = await context.newPage();
  await openDocuments(page);
  const buffer = await photograph(page, {
    width: 4000,
    height: 3000,
    corners: [
      [1100, 400],
      [2830, 630],
      [2670, 2670],
      [830, 2300],
    ],
  });
  await button(page, 'Add New Document').click();
  await page.getByLabel('Document Type').selectOption('Knowledge Test');

  await collectGarbage(page);
  const before = await memoryOf(browser);
  await browser.startTracing(page, { categories: ['toplevel', '__metadata'] });
  await addFile(page, 'Select from Gallery', { name: 'photo.jpg', mimeType: 'image/jpeg', buffer });
  await button(page, 'Turn right').click();
  await findPage(page);
  await button(page, 'Crop').click();
  const start = performance.now();
  await confirm(page, 'Have you selected the whole document?');
  await button(page, 'Find page').waitFor({ state: 'hidden' });
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  const time = (performance.now() - start) / 1000;
  const during = await memoryOf(browser);
  await button(page, 'Confirm').click();
  await confirm(page, 'Are you sure the image clearly shows the document?');
  await page.locator('app-document-files img').waitFor();
  const frame = longestTask((await browser.stopTracing()).toString()) * slowdown;
  await page.locator('app-customise-document').waitFor({ state: 'detached' });
  await collectGarbage(page);
  const after = await memoryOf(browser);
  await context.close();
  await server.stop();
  return { frame, time, memory: during - before, memoryAfter: after - before };
}

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly ts: number;
  readonly dur?: number;
  /** What it took of the processor, in microseconds, however busy the machine was with other things. */
  readonly tdur?: number;
  readonly args: { readonly name?: string; readonly chrome_mojo_event_info?: object };
}

/** How long the thread that draws the page was busy without a break, in milliseconds. */
function longestTask(trace: string): number {
  const { traceEvents } = JSON.parse(trace) as { traceEvents: readonly TraceEvent[] };
  const threadOf = ({ pid, tid }: TraceEvent): string => `${pid}/${tid}`;
  const drawing = traceEvents.filter(({ args }) => args.name === 'CrRendererMain').map(threadOf);
  const events = traceEvents.filter((event) => drawing.includes(threadOf(event)));
  // No driver's phone has to answer these.
  const questions = events.filter(({ args }) =>
    JSON.stringify(args.chrome_mojo_event_info ?? '').includes('DevToolsSession'),
  );
  return events
    .filter(({ ts, dur = 0 }) => !questions.some((question) => question.ts >= ts && question.ts <= ts + dur))
    .reduce((longest, { tdur = 0 }) => Math.max(longest, tdur / 1000), 0);
}

/** All that the page's process holds of the machine's memory, workers and pictures included, in megabytes. */
async function memoryOf(browser: Browser): Promise<number> {
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const sizes = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => Number(execFileSync('ps', ['-o', 'rss=', '-p', String(id)], { encoding: 'utf8' })));
  return sizes.reduce((sum, size) => sum + size, 0) / 1024;
}

async function collectGarbage(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  await page.waitForTimeout(1000);
}
