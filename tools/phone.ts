/**
 * Makes the release build and copies it, with the plugins, into the Android and the iOS project. Takes the settings of
 * a deployment as `npm run build` does: `npm run phone -- settings.json`.
 */
import { spawnSync } from 'node:child_process';

for (const [command, ...args] of [
  ['node', 'tools/build.ts', ...process.argv.slice(2)],
  ['cap', 'sync'],
]) {
  const { status } = spawnSync(command, args, { stdio: 'inherit' });
  if (status !== 0) {
    process.exit(status ?? 1);
  }
}
