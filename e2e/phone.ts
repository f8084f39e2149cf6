import type { Page } from '@playwright/test';

import { installShell } from './phone-shell.ts';

export interface PhoneOptions {
  readonly platform?: 'android' | 'ios';
  /** What the driver lets the app know of the position. */
  readonly location?: 'exact' | 'rough' | 'refused';
  /** The driver lets the app show notices. */
  readonly mayNotify?: boolean;
}

/** What the driver hears and says, and sees outside the app. */
interface PhoneAtHand {
  readonly said: string[];
  /** What the driver will say, each when the microphone next opens. */
  readonly answers: string[];
  /** On the app's icon. */
  badge: number;
  /** By their ids. */
  readonly notices: Record<number, string>;
  /** What the phone has asked the driver for, each in a window of its own. */
  readonly questions: string[];
  /** The sounds that go on until somebody stops them. */
  readonly ringing: readonly string[];
  /** What lies over other apps; null while nothing does. */
  overlay: Readonly<Record<string, unknown>> | null;
}

/** The phone beside the page. */
export interface Phone extends PhoneAtHand {
  /** Another app is on the screen. */
  isBehind: boolean;
  hasNetwork: boolean;
  leave(isBehind: boolean): void;
  setNetwork(hasNetwork: boolean): void;
  /** Has the meter box in the car say something; absent while it is not connected. */
  tellBox?: (event: { readonly result: string }) => void;
}

/**
 * Has the page run as in the app's shell on a phone, from its next start on: behind that shell's own bridge, with
 * plugins that answer as theirs do. The websocket, the timers, the storage and the position then go their native ways.
 */
export async function becomePhone(page: Page, options: PhoneOptions = {}): Promise<void> {
  await page.addInitScript(installShell, {
    platform: 'android' as const,
    location: 'exact' as const,
    mayNotify: true,
    ...options,
  });
  await page.addInitScript({
    path: 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  });
}

/** Puts another app on the screen, or this one back. */
export async function leaveApp(page: Page, isBehind: boolean): Promise<void> {
  await page.evaluate((value) => (Reflect.get(window, 'phone') as Phone).leave(value), isBehind);
}

export async function setNetwork(page: Page, hasNetwork: boolean): Promise<void> {
  await page.evaluate((value) => (Reflect.get(window, 'phone') as Phone).setNetwork(value), hasNetwork);
}

/** The driver presses the meter box: "0" to begin, "1" to end. */
export async function pressBox(page: Page, result: string): Promise<void> {
  await page.evaluate(
    (value) => (Reflect.get(window, 'phone') as Phone).tellBox?.({ result: value }),
    result,
  );
}

export function phoneAtHand(page: Page): Promise<PhoneAtHand> {
  return page.evaluate(() => {
    const { said, answers, badge, notices, questions, ringing, overlay } = Reflect.get(
      window,
      'phone',
    ) as Phone;
    return { said, answers, badge, notices, questions, ringing, overlay };
  });
}

export async function overlay(page: Page): Promise<PhoneAtHand['overlay']> {
  return (await phoneAtHand(page)).overlay;
}

/** Has the driver say this, one text for each time that the phone listens. */
export async function willSay(page: Page, ...answers: string[]): Promise<void> {
  await page.evaluate((texts) => (Reflect.get(window, 'phone') as Phone).answers.push(...texts), answers);
}

/** Takes from that phone the plugins that come with a fleet's own build: what is left is this project's. */
export async function withoutFleetPlugins(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const { Capacitor } = globalThis as unknown as { Capacitor: { PluginHeaders: { name: string }[] } };
    Capacitor.PluginHeaders = Capacitor.PluginHeaders.filter(({ name }) => !/Plugin$|^KeepAwake$/.test(name));
  });
}
