/*
 * Checks how a tracking message's two settings become a period and a distance: 30 s gives 10 *
 * trunc(35 / 10) - 5 = 25, and 3 s alone gives null.
 */
import { toTrackingParams } from './gps-report-params';

describe('toTrackingParams', () => {
  it.each([
    [30, 0, { gpsUpdateFrequency: 25, gpsUpdateDistance: 0 }],
    [10, 0, { gpsUpdateFrequency: 5, gpsUpdateDistance: 0 }],
    ['15', 50, { gpsUpdateFrequency: 15, gpsUpdateDistance: 50 }],
    [undefined, 200, { gpsUpdateFrequency: -5, gpsUpdateDistance: 200 }],
    [3, 0, null],
    [undefined, undefined, null],
  ])('reads %s s and %s m', (gpsRepFreq, gpsRepDist, params) => {
    expect(toTrackingParams({ gpsRepFreq, gpsRepDist })).toEqual(params);
  });
});
