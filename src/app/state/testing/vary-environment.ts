import { Environment } from '../environment';
import type { EnvironmentSettings } from '../environment-settings';

/** For what differs between builds: changes the one record that the app reads its settings from, until the test ends. */
export function varyEnvironment(settings: Partial<EnvironmentSettings>): void {
  const before = { ...Environment };
  Object.assign(Environment, settings);
  onTestFinished(() => void Object.assign(Environment, before));
}
