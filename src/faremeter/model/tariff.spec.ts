/*
 * Checks how tariff text becomes bands, including the defaults for odd fields and the marker that
 * turns on waiting mode.
 */
import { parseTariff } from './tariff';

describe('parseTariff', () => {
  const never = 9_900_000_000;
  const endless = 999_999_999;

  // The last band is endless whatever its repeat count, so the 5 is dropped. An extent below 1 or
  // unreadable is never used up, as with 0,5, and a repeat count of -3 becomes 1.
  it.each([
    [
      '300/1000/120/1;;20/200/30/5',
      [
        [300, 1000, 120, 1],
        [20, 200, 30, endless],
      ],
    ],
    [
      ' 50p / 0,5 / 2,5 / -3 ; -10 / x ',
      [
        [50, never, 2.5, 1],
        [-10, never, never, endless],
      ],
    ],
    ['0/0/0/0', [[0, never, never, endless]]],
    [';', []],
  ])('reads the bands %s', (defaultTariff, bands) => {
    const tariff = parseTariff({ defaultTariff, waitingTimeTariff: '30/60/1' });
    // Object.values relies on the order in which a band's properties are created.
    expect(tariff.bands.map((band) => Object.values(band))).toEqual(bands);
    // Without the marker, the waiting time text is ignored.
    expect(tariff).toMatchObject({ canUseWaitingMode: false, waitingTimeBands: [] });
  });

  it('has a waiting mode when its bands say so', () => {
    const tariff = parseTariff({ defaultTariff: '300/1000/120/1/@', waitingTimeTariff: '50/60/1;25/30/1' });
    expect(tariff).toMatchObject({
      canUseWaitingMode: true,
      bands: [{ fareStep: 300, time: 120 }],
      waitingTimeBands: [
        { fareStep: 50, distance: never, time: 60, repeatCount: 1 },
        { fareStep: 25, distance: never, time: 30, repeatCount: endless },
      ],
    });
  });
});
