import { defineConfig } from '@playwright/test';

import { findChromium } from './tools/chromium.ts';

/** A driver's phone: small, touched, and allowed to tell where it is. */
export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  // Each test is a whole road: 10 s on a machine that has nothing else to do.
  timeout: 180_000,
  expect: { timeout: 15_000 },
  use: {
    viewport: { width: 360, height: 740 },
    isMobile: true,
    hasTouch: true,
    locale: 'en-GB',
    timezoneId: 'Europe/London',
    permissions: ['geolocation', 'notifications'],
    geolocation: { latitude: 51.5074, longitude: -0.1278 },
    trace: 'retain-on-failure',
    launchOptions: { executablePath: findChromium() },
  },
});
