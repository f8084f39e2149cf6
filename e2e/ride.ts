import type { Page } from '@playwright/test';

/** Between two steps the fleet can answer, for which the app gives it 10 s. In seconds. */
const step = 4;

/** Gives the page a time that `pass` passes, and a place that `drive` changes, from its next start on. */
export async function beginRide(page: Page, time?: number): Promise<void> {
  await page.clock.install({ time });
  await page.addInitScript(tellPositionEachSecond);
}

/** Has only `pass` and `runFor` take the page's time on, until `resume`. */
export async function stopTime(page: Page): Promise<void> {
  // The page's time goes on until it hears of this.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 5000));
}

/** Lets time pass in the page as fast as it can. */
export async function pass(page: Page, seconds: number): Promise<void> {
  for (let left = seconds; left > 0; left -= step) {
    await page.clock.runFor(1000 * Math.min(left, step));
  }
}

/** Moves the car so many metres north, where it stands or goes on at a speed. */
export async function drive(page: Page, metres: number, metresPerSecond = 0): Promise<void> {
  await page.evaluate(
    ([metres, metresPerSecond]) => {
      const { car } = globalThis as unknown as { car: { metres: number; metresPerSecond: number } };
      car.metres += metres;
      car.metresPerSecond = metresPerSecond;
    },
    [metres, metresPerSecond] as const,
  );
}

/** Runs in the page: a phone gets its position from satellites, whether it moves or not. */
function tellPositionEachSecond(): void {
  const car = { metres: 0, metresPerSecond: 0 };
  const watchers = new Map<number, PositionCallback>();
  let lastWatcher = 0;
  const position = (): GeolocationPosition => {
    const latitude = 51.5074 + car.metres / 111_195;
    const coords = { latitude, longitude: -0.1278, accuracy: 5, speed: car.metresPerSecond };
    return { timestamp: Date.now(), coords } as GeolocationPosition;
  };
  setInterval(() => {
    car.metres += car.metresPerSecond;
    watchers.forEach((tell) => tell(position()));
  }, 1000);
  const geolocation: Partial<Geolocation> = {
    getCurrentPosition: (tell) => queueMicrotask(() => tell(position())),
    watchPosition: (tell) => {
      watchers.set(++lastWatcher, tell);
      return lastWatcher;
    },
    clearWatch: (id) => watchers.delete(id),
  };
  Object.defineProperty(navigator, 'geolocation', { value: geolocation });
  Object.assign(globalThis, { car });
}
