import type { Locator, Page } from '@playwright/test';

/** In milliseconds. The app takes what comes sooner, on the same spot, for a second tap. */
const pace = 420;

/**
 * Has a test click at the pace of a finger, which needs a moment to come back to the same spot. `dblclick`, the mouse and
 * the touchscreen stay as fast as a driver in doubt. Gives what ends it.
 */
export async function clickAsAFinger(page: Page): Promise<() => void> {
  await page.addInitScript(() =>
    document.addEventListener(
      'pointerdown',
      ({ clientX: x, clientY: y }) => Object.assign(window, { lastTap: { x, y, time: performance.now() } }),
      true,
    ),
  );
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  const { click } = locators;
  locators.click = async function (this: Locator, options) {
    // By then it is in its place.
    await click.call(this, { ...options, trial: true });
    await this.page().waitForTimeout(await this.evaluate(timeToComeBack, pace));
    await click.call(this, options);
  };
  return () => (locators.click = click);
}

/** Runs in the page, so it can use nothing from outside. */
function timeToComeBack(element: Element, pace: number): number {
  const { lastTap } = window as unknown as { lastTap?: { x: number; y: number; time: number } };
  const { left, top, width, height } = element.getBoundingClientRect();
  const isThere = lastTap && Math.hypot(left + width / 2 - lastTap.x, top + height / 2 - lastTap.y) < 60;
  return isThere ? Math.max(0, lastTap.time + pace - performance.now()) : 0;
}
