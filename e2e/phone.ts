import type { Page } from '@playwright/test';

import { installPlugins } from './phone-plugins.ts';
import { installShell, type PhoneAtHand, type PhoneOptions } from './phone-shell.ts';

/**
 * Has the page run as in the app's shell on a phone, from its next start on: behind that shell's own bridge. The
 * websocket, the timers, the storage and the position then go their native ways.
 */
export async function becomePhone(page: Page, options: PhoneOptions = {}): Promise<void> {
  const { platform = 'android', location = 'exact', mayNotify = true, isBusy = false } = options;
  if (platform === 'ios') {
    await becomeIPhone(page);
  }
  await page.addInitScript(installShell, platform);
  await page.addInitScript({
    path: 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  });
  await page.addInitScript(installPlugins, { platform, location, mayNotify, isBusy });
}

/** Has the page look as on an iPhone, where Ionic draws other bars. An old one lacks what iOS 17 has brought. */
export async function becomeIPhone(page: Page): Promise<void> {
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'userAgent', { value: 'Mozilla/5.0 (iPhone; CPU iPhone OS 16_7)' });
    Reflect.deleteProperty(URL, 'canParse');
  });
}

/** Puts another app on the screen, or this one back. */
export async function leaveApp(page: Page, isBehind: boolean): Promise<void> {
  await page.evaluate((value) => window.phone.leave(value), isBehind);
}

export async function setNetwork(page: Page, isThere: boolean): Promise<void> {
  await page.evaluate((value) => window.phone.setNetwork?.(value), isThere);
}

/** The driver presses the meter box: "0" to begin, "1" to end. */
export async function pressBox(page: Page, result: string): Promise<void> {
  await page.evaluate((value) => window.phone.tellBox?.({ result: value }), result);
}

export function phoneAtHand(page: Page): Promise<PhoneAtHand> {
  return page.evaluate(() => {
    const { said, answers, badge, notices, questions, ringing, overlay } = window.phone;
    return { said, answers, badge, notices, questions, ringing, overlay };
  });
}

export async function overlay(page: Page): Promise<PhoneAtHand['overlay']> {
  return (await phoneAtHand(page)).overlay;
}

/** Has the driver say this, one text for each time that the phone listens. */
export async function willSay(page: Page, ...answers: string[]): Promise<void> {
  await page.evaluate((texts) => window.phone.answers.push(...texts), answers);
}

/** Takes from that phone the plugins that come with a fleet's own build: what is left is this project's. */
export async function withoutFleetPlugins(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const { Capacitor } = globalThis as unknown as { Capacitor: { PluginHeaders: { name: string }[] } };
    Capacitor.PluginHeaders = Capacitor.PluginHeaders.filter(({ name }) => !name.endsWith('Plugin'));
  });
}
