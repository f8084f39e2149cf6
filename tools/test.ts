/**
 * Runs every check of the project, or only those named: `npm test -- lint unit`. Each is an npm script of its own.
 * A check that passes prints one line, one that fails all it had to say.
 */
import { spawn } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';

import { provideChromium } from './chromium.ts';

interface Check {
  /** The npm script that runs it. */
  readonly script: string;
  /** Its runner ends with a count of tests, and has run at least one of them. */
  readonly hasTests?: boolean;
}

const checks: readonly Check[] = [
  { script: 'format:check' },
  { script: 'lint' },
  { script: 'types' },
  { script: 'phone:check' },
  { script: 'unit', hasTests: true },
  { script: 'fleet', hasTests: true },
  { script: 'build:demo' },
];
/** It needs the demo build, and a machine that is not busy with the other checks. */
const browserCheck: Check = { script: 'browser', hasTests: true };

const total = { passed: 0, failed: 0, skipped: 0 };

/** The last figure that a runner gave: "12 passed" or, from Node's own, "pass 12". */
function lastCount(output: string, word: 'pass' | 'fail' | 'flaky' | 'skipped'): number {
  const figures = Array.from(output.matchAll(new RegExp(`(\\d+) ${word}(?:ed)?\\b|\\b${word} (\\d+)`, 'g')));
  const [, before, after] = figures.at(-1) ?? [];
  return Number(before ?? after ?? 0);
}

async function run({ script, hasTests }: Check): Promise<void> {
  const start = performance.now();
  const child = spawn('node', ['--run', script], {
    env: { ...process.env, NO_COLOR: '1' },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const chunks: Buffer[] = [];
  child.stdout.on('data', (chunk: Buffer) => chunks.push(chunk));
  child.stderr.on('data', (chunk: Buffer) => chunks.push(chunk));
  const code = await new Promise<number | null>((resolve) => child.on('close', resolve));
  const output = stripVTControlCharacters(Buffer.concat(chunks).toString());

  const passed = hasTests ? lastCount(output, 'pass') : 0;
  // A test that fails and then passes has found a fault, too.
  const failed = hasTests ? lastCount(output, 'fail') + lastCount(output, 'flaky') : 0;
  const isGood = code === 0 && failed === 0 && (!hasTests || passed > 0);
  total.passed += passed;
  // A check that fails without a failed test, such as lint, counts as one failure.
  total.failed += isGood ? 0 : Math.max(failed, 1);
  total.skipped += hasTests ? lastCount(output, 'skipped') : 0;

  const seconds = ((performance.now() - start) / 1000).toFixed(1).padStart(5);
  const tests = hasTests ? `  ${passed} passed${failed > 0 ? `, ${failed} failed` : ''}` : '';
  console.log(`${isGood ? 'ok    ' : 'FAILED'}  ${script.padEnd(12)} ${seconds} s${tests}`);
  if (!isGood) {
    console.log(`\n${output.trim() || 'It said nothing.'}\n`);
  }
}

const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => ![...checks, browserCheck].some(({ script }) => script === name));
if (unknown.length > 0) {
  console.error(`There is no check ${unknown.join(', ')}.`);
  process.exit(1);
}
const isWanted = ({ script }: Check): boolean => wanted.length === 0 || wanted.includes(script);

if (isWanted(browserCheck)) {
  provideChromium();
}
await Promise.all(checks.filter(isWanted).map(run));
if (isWanted(browserCheck)) {
  await run(browserCheck);
}

const skipped = total.skipped > 0 ? `, ${total.skipped} skipped` : '';
console.log(`\n${total.passed} passed, ${total.failed} failed${skipped}`);
process.exitCode = total.failed > 0 ? 1 : 0;
