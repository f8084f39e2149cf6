/**
 * Measures what a driver with a slow phone would feel, beside the last committed run in `last.json`:
 * `npm run bench`, or `npm run bench -- --save` to keep the new figures. Ratios hold on any machine; times only
 * compare with a run on the same one.
 */
import { chromium } from '@playwright/test';
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

import { jobFields } from '../fleet/dispatch/job-templates.ts';
import { provideChromium } from '../tools/chromium.ts';
import { measureCrop } from './crop.ts';
import { runInPage } from './in-page.ts';
import { compareLaunches } from './launch.ts';
import { timeOffers } from './offer.ts';
import { history, statistics, timePage } from './pages.ts';
import { measureMemory, measureRest } from './shift.ts';

interface Figure {
  readonly name: string;
  readonly value: number;
  readonly unit: string;
  readonly aim?: string;
}

const executablePath = provideChromium();
for (const configuration of ['demo', 'empty']) {
  console.log(`Building the ${configuration} app …`);
  execFileSync('ng', ['build', '--configuration', configuration], { stdio: ['ignore', 'ignore', 'inherit'] });
}

console.log('Measuring …\n');
const browser = await chromium.launch({ executablePath });
const [app, empty] = await compareLaunches(browser, ['dist/demo/browser', 'dist/empty/browser']);
const job = await runInPage<{ message: number; json: number }>(browser, {
  name: 'frameTimes',
  argument: `A1=J${JSON.stringify(jobFields('shared', 1234))}`,
});
const catchUp = await runInPage<number>(browser, { name: 'meterCatchUp', slowdown: 4 });
const offer = await timeOffers(browser, 'dist/demo/browser');
const historyTime = await timePage(browser, 'dist/demo/browser', history);
const statisticsTime = await timePage(browser, 'dist/demo/browser', statistics);
const crop = await measureCrop(browser, 'dist/demo/browser');
const rest = await measureRest(browser, 'dist/demo/browser');
await browser.close();
const memory = await measureMemory(executablePath, 'dist/demo/browser');

const figures: readonly Figure[] = [
  { name: 'JavaScript and CSS before the first page', value: app.kilobytes, unit: 'kB', aim: 'under 250' },
  { name: 'Launch to the first page, processor slowed 4 times', value: app.milliseconds, unit: 'ms' },
  { name: 'Launch of an empty page', value: empty.milliseconds, unit: 'ms' },
  { name: 'Launch, ratio', value: app.milliseconds / empty.milliseconds, unit: '', aim: 'at most 1.3' },
  {
    name: 'Offer frame to offer on screen, slowed 4 times',
    value: offer.first,
    unit: 'ms',
    aim: 'under 100',
  },
  { name: 'The next offer', value: offer.next, unit: 'ms', aim: 'under 100' },
  {
    name: 'The history after its 60 jobs came, slowed 4 times',
    value: historyTime,
    unit: 'ms',
    aim: 'under 300',
  },
  {
    name: 'The statistics after their data, slowed 4 times',
    value: statisticsTime,
    unit: 'ms',
    aim: 'under 300',
  },
  { name: 'Reading and writing a job', value: job.message, unit: 'µs' },
  { name: 'JSON.parse and JSON.stringify of its body', value: job.json, unit: 'µs' },
  { name: 'Reading and writing, ratio', value: job.message / job.json, unit: '', aim: 'at most 1.5' },
  { name: 'Fare meter after an hour away, slowed 4 times', value: catchUp, unit: 'ms', aim: 'under 50' },
  {
    name: 'A 12-megapixel page cropped: longest frame, slowed 4×',
    value: crop.frame,
    unit: 'ms',
    aim: 'under 200',
  },
  { name: 'The same: straightening', value: crop.time, unit: 's' },
  { name: 'The same: memory meanwhile', value: crop.memory, unit: 'MB' },
  { name: 'The same: memory afterwards', value: crop.memoryAfter, unit: 'MB' },
  { name: 'An hour without work: messages not asked for', value: rest.messages, unit: '', aim: 'none' },
  { name: 'An hour without work: redraws', value: rest.redraws, unit: '', aim: 'none' },
  { name: 'An hour without work: processor time', value: rest.work, unit: 's', aim: 'under 4' },
  { name: 'Memory after 12 hours to that after 1, ratio', value: memory, unit: '', aim: 'at most 1.05' },
];

const lastRun = join(import.meta.dirname, 'last.json');
const last = existsSync(lastRun) ? (JSON.parse(readFileSync(lastRun, 'utf8')) as Record<string, number>) : {};
const row = (name: string, now: string, before: string, unit: string, aim: string): string =>
  `${name.padEnd(52)}${now.padStart(8)}${before.padStart(8)}  ${unit.padEnd(4)}${aim}`;
/** To three digits. In the text that `toPrecision` gives, thousands would have an exponent. */
const round = (value: number): number => Number(value.toPrecision(3));

console.log(row('', 'now', 'last', '', 'aim'));
for (const { name, value, unit, aim = '' } of figures) {
  console.log(row(name, String(round(value)), String(last[name] ?? '–'), unit, aim));
}
if (process.argv.includes('--save')) {
  const rounded = figures.map(({ name, value }) => [name, round(value)]);
  writeFileSync(lastRun, `${JSON.stringify(Object.fromEntries(rounded), null, 2)}\n`);
}
