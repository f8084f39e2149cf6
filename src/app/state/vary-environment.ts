import { Environment } from './environment';
import type { EnvironmentSettings } from './environment-settings';

/**
 * For tests of what differs between builds: changes the one record that the app reads its settings from, and gives
 * the function that puts it back, as in `onTestFinished(varyEnvironment({ siteId: '12' }))`.
 */
export function varyEnvironment(settings: Partial<EnvironmentSettings>): () => void {
  const before = { ...Environment };
  Object.assign(Environment, settings);
  return () => Object.assign(Environment, before);
}
