import { DistanceLog } from '../../src/faremeter/model/distance-log';
import { parseTariff } from '../../src/faremeter/model/tariff';
import { Taximeter } from '../../src/faremeter/model/taximeter';

const start = 1_700_000_000_000;
const seconds = 3600;
const metresPerSecond = 15;

/**
 * The milliseconds in which the meter goes through an hour that the phone gave to another app. Taken once, as the
 * driver has it: nothing is warm then, and the screen waits.
 */
export function meterCatchUp(): number {
  const tariff = parseTariff({ defaultTariff: '300/1000/120/1;20/200/30/5' });
  const meter = new Taximeter(tariff, { name: 'Day', passengerRate: 1 }, 0, start / 1000);
  const log = new DistanceLog(start, 0);
  for (let second = 1; second <= seconds; second++) {
    log.add(start + second * 1000, second * metresPerSecond);
  }
  const begin = performance.now();
  log.replay(meter, start + seconds * 1000);
  while (meter.read(seconds * metresPerSecond, start / 1000 + seconds));
  const taken = performance.now() - begin;
  if (meter.fare.currentFare < 4000) {
    throw new Error('The meter has not caught up');
  }
  return taken;
}
