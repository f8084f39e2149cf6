import type { Locator, Page } from '@playwright/test';

/** In milliseconds. The app takes what comes sooner, on the same spot or where a dialog has just gone, for a mistake. */
const pace = 340;
/** Where two pages show, one is on its way out. A dialog that goes takes no tap any more. */
const moving = [
  'ion-router-outlet:has(> :not(.ion-page-hidden) ~ :not(.ion-page-hidden)) *',
  '[style*="pointer-events: none"] *',
];

interface Tap {
  readonly x: number;
  readonly y: number;
  readonly time: number;
  readonly on: WeakSet<EventTarget>;
}

interface Finger {
  /** The newest first, and not that one alone: a test gets to other buttons and back within the moment. */
  taps?: readonly Tap[];
  /** When the last dialog began to go. */
  lastGone?: number;
}

/**
 * Has a test click and fill only what a driver can reach by then, and at the pace of a finger: that needs a moment to see
 * what a dialog has uncovered, and to come back to the same spot for another button. `dblclick`, the mouse and the
 * touchscreen stay as fast as a driver in doubt. Gives what ends it.
 */
export async function actAsAFinger(page: Page): Promise<() => void> {
  await page.addInitScript(watch);
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  const { click, fill } = locators;
  const inReach = (locator: Locator): Locator =>
    locator.and(locator.page().locator(`:not(${moving.join()})`));
  locators.click = async function (this: Locator, options) {
    const target = inReach(this);
    if (await this.page().evaluate(isQuick, pace)) {
      await click.call(target, { ...options, trial: true });
      await this.page().waitForTimeout(await target.evaluate(timeToCome, pace));
    }
    await click.call(target, options);
  };
  locators.fill = async function (this: Locator, value, options) {
    const target = inReach(this);
    // Nothing that lies over the page takes the tap that would put the cursor there.
    await click.call(target, { ...options, trial: true });
    await fill.call(target, value, options);
  };
  return () => Object.assign(locators, { click, fill });
}

// These run in the page, so they can use nothing from outside.

function watch(): void {
  const finger = window as Finger;
  const note = (event: MouseEvent): void => {
    const { clientX: x, clientY: y } = event;
    const tap = { x, y, time: performance.now(), on: new WeakSet(event.composedPath()) };
    finger.taps = [tap, ...(finger.taps ?? [])];
  };
  document.addEventListener('click', note, true);
  document.addEventListener('willDismiss', () => (finger.lastGone = performance.now()), true);

  // A clock that the test sets would have a busy phone's taps happen when the page gets to them.
  const { performance: clock } = window;
  const { get: timeOf } = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp') ?? {};
  Object.defineProperty(PointerEvent.prototype, 'timeStamp', {
    get(this: PointerEvent) {
      return performance.now() - (clock.now() - Number(timeOf?.call(this)));
    },
  });
}

function isQuick(pace: number): boolean {
  const { taps = [], lastGone = -Infinity } = window as Finger;
  return Math.max(taps.at(0)?.time ?? -Infinity, lastGone) + pace > performance.now();
}

function timeToCome(element: Element, pace: number): number {
  const { taps = [], lastGone = -Infinity } = window as Finger;
  const { left, top, width, height } = element.getBoundingClientRect();
  const lastThere = taps.find(
    ({ x, y, on }) => !on.has(element) && Math.hypot(left + width / 2 - x, top + height / 2 - y) < 70,
  );
  return Math.max(0, Math.max(lastThere?.time ?? -Infinity, lastGone) + pace - performance.now());
}
