import type { Locator, Page } from '@playwright/test';

/** In milliseconds. The app takes what comes sooner, on the same spot, for a second tap. */
const pace = 420;

interface Finger {
  lastTap?: { readonly x: number; readonly y: number; readonly time: number; readonly on: EventTarget[] };
}

/**
 * Has a test click at the pace of a finger, which needs a moment to come back to the same spot for another button.
 * `dblclick`, the mouse and the touchscreen stay as fast as a driver in doubt. Gives what ends it.
 */
export async function clickAsAFinger(page: Page): Promise<() => void> {
  await page.addInitScript(noteTaps);
  const locators = Object.getPrototypeOf(page.locator('html')) as Locator;
  const { click } = locators;
  locators.click = async function (this: Locator, options) {
    if ((await this.page().evaluate(timeToComeBack, pace)) > 0) {
      // After that, it is in its place.
      await click.call(this, { ...options, trial: true });
      if (await this.evaluate(isOnLastTap)) {
        await this.page().waitForTimeout(await this.page().evaluate(timeToComeBack, pace));
      }
    }
    await click.call(this, options);
  };
  return () => (locators.click = click);
}

// These run in the page, so they can use nothing from outside.

function noteTaps(): void {
  const note = (event: PointerEvent): void => {
    const { clientX: x, clientY: y } = event;
    (window as Finger).lastTap = { x, y, time: performance.now(), on: event.composedPath() };
  };
  document.addEventListener('pointerdown', note, true);
}

function timeToComeBack(pace: number): number {
  const { lastTap } = window as Finger;
  return lastTap ? Math.max(0, lastTap.time + pace - performance.now()) : 0;
}

function isOnLastTap(element: Element): boolean {
  const { lastTap } = window as Finger;
  const { left, top, width, height } = element.getBoundingClientRect();
  return (
    !!lastTap &&
    !lastTap.on.includes(element) &&
    Math.hypot(left + width / 2 - lastTap.x, top + height / 2 - lastTap.y) < 60
  );
}
