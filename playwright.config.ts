import { defineConfig } from '@playwright/test';
import { availableParallelism } from 'node:os';

import { findChromium } from './tools/chromium.ts';

const timezoneId = 'Europe/London';
// The fleet, which runs with the tests, is where its drivers are.
process.env.TZ = timezoneId;

/** A driver's phone: small, touched, and allowed to tell where it is. */
export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  // A test waits for most of its time: for the app, as a driver does.
  workers: availableParallelism(),
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  // Leaves a trace of what failed, which costs a third of the processor's time. A test that passes only then has failed.
  retries: 1,
  failOnFlakyTests: true,
  // Each test is a whole road: 10 s on a machine that has nothing else to do.
  timeout: 180_000,
  expect: { timeout: 15_000 },
  use: {
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
    locale: 'en-GB',
    timezoneId,
    permissions: ['geolocation', 'notifications'],
    geolocation: { latitude: 51.5074, longitude: -0.1278 },
    trace: 'on-first-retry',
    launchOptions: { executablePath: findChromium() },
  },
});
