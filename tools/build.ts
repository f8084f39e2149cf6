/**
 * Makes the release build: `npm run build -- settings.json`, or with the file's name in BUILD_SETTINGS. The file
 * holds the deployment's settings, any of those in src/app/state/environment-settings.ts.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';

import { environmentDefaults } from '../src/app/state/environment-settings.ts';

const file = process.argv[2] ?? process.env.BUILD_SETTINGS;
const settings = file ? (JSON.parse(readFileSync(file, 'utf8')) as Record<string, unknown>) : {};

const defaults: Readonly<Record<string, unknown>> = { ...environmentDefaults };
const wrong = Object.entries(settings).filter(([name, value]) => typeof value !== typeof defaults[name]);
if (wrong.length > 0) {
  for (const [name] of wrong) {
    console.error(
      name in defaults
        ? `${file}: ${name} must be a ${typeof defaults[name]}`
        : `${file}: there is no setting ${name}`,
    );
  }
  process.exit(1);
}

const buildSettings = {
  hasAndroidPushes: existsSync('android/app/google-services.json'),
  ...settings,
};
const { status } = spawnSync('ng', ['build', '--define', `BUILD_SETTINGS=${JSON.stringify(buildSettings)}`], {
  stdio: 'inherit',
});
process.exitCode = status ?? 1;
