import { environmentDefaults, EnvironmentSettings } from './environment-settings';

/** What `--define BUILD_SETTINGS={...}` gives a build: the deployment's addresses and secrets. */
declare const BUILD_SETTINGS: Partial<EnvironmentSettings>;

/** The build's settings, fixed for the life of the app. */
export const Environment: EnvironmentSettings = { ...environmentDefaults, ...BUILD_SETTINGS };
