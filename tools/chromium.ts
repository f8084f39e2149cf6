import { spawnSync } from 'node:child_process';
import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
const packages = ['chromium', 'fonts-liberation'];

/** The browser that the browser tests and the bench use: the one that CHROMIUM names, or else the system's. */
export function findChromium(): string | undefined {
  const named = process.env.CHROMIUM;
  if (named) {
    if (isProgram(named)) {
      return named;
    }
    // Else each browser test would fail by itself, with nothing to tell why.
    console.error(`CHROMIUM names ${named}, which is no program.`);
    process.exit(1);
  }
  const folders = process.env.PATH?.split(delimiter) ?? [];
  return folders.flatMap((folder) => names.map((name) => join(folder, name))).find(isProgram);
}

/** Finds Chromium, and installs it first where that needs nobody's word: as root on a Debian machine. */
export function provideChromium(): string {
  const found = findChromium();
  if (found) {
    return found;
  }
  if (process.getuid?.() === 0) {
    console.log(`Installing ${packages.join(' and ')} …`);
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    const aptGet = (...args: string[]): void => {
      const { status, stdout, stderr } = spawnSync('apt-get', args, { env, encoding: 'utf8' });
      if (status !== 0) {
        console.error(stdout, stderr);
      }
    };
    aptGet('update');
    aptGet('install', '--yes', '--no-install-recommends', ...packages);
  }
  const installed = findChromium();
  if (!installed) {
    console.error('Please install Chromium (Debian: sudo apt install chromium), or name yours in CHROMIUM.');
    process.exit(1);
  }
  return installed;
}

function isProgram(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return statSync(file).isFile();
  } catch {
    return false;
  }
}
