import { places, roadMetres } from '../data/places.ts';
import { queueSeeds } from '../data/queues.ts';
import { Refusal } from '../refusal.ts';
import { asList, asNumber, type Fields } from '../values.ts';
import { JobError, type Job } from './job-book.ts';
import { fixedFare, ordinalOf, priceOf, stopsOf } from './job-templates.ts';

/** The vias that the driver has put in place of those still ahead. */
export function withVias(job: Job, request: Fields): Fields {
  if (request['JG'] !== job.fields['JG']) {
    throw new Refusal(JobError.outOfSync);
  }
  if (job.isWaitAndReturn) {
    throw new Refusal(JobError.isWaitAndReturn);
  }
  if (job.fields['PM'] === 'CCARD') {
    throw new Refusal(JobError.isPrepaid);
  }
  if (asList(job.fields['DA']).length > 1) {
    throw new Refusal(JobError.general, 'Only a ride to one destination can have its vias changed');
  }
  // What has been passed, the pick-up above all, stays.
  const kept = Math.max(1, job.atStop ? job.stop + 1 : job.stop);
  const merged = Object.fromEntries(
    ['PA', 'PC', 'PLA', 'PLO'].map((key) => [
      key,
      [...asList(job.fields[key]).slice(0, kept), ...asList(request[key])],
    ]),
  );
  const count = asList(merged['PA']).length;
  const queues = [...Array<null>(count - asList(request['QI']).length).fill(null), ...asList(request['QI'])];
  return {
    ...merged,
    ML: Array<number>(count + 1).fill(0),
    PX: [...Array(count).keys(), -1],
    ADDIQ: [...queues.map((queue) => queue !== null), false],
  };
}

/**
 * The job with the destination that the driver has set, at the price of the way there. A meter finds its own, and those
 * who share a ride keep theirs.
 */
export function withDestination(
  { fields }: Job,
  { JN, MI = JN, DA, DC = '', DLA, DLO, TDM }: Fields,
): Fields {
  const journeys = asList(fields['ML']).slice(-asList(fields['DA']).length);
  // -1, which is the last stop, where the job has no list of journeys.
  const stop = journeys.lastIndexOf(ordinalOf(fields, MI));
  const changes = Object.fromEntries(
    Object.entries({ DA, DC, DLA, DLO }).map(([key, value]) => [key, asList(fields[key]).with(stop, value)]),
  );
  const way = stopsOf({ ...fields, ...changes });
  const end = way[way.length - 1];
  const price = priceOf(asNumber(TDM) ?? roadMetres(way[0], end));
  const keepsFare = 'FMT' in fields || 'MI' in fields;
  return {
    ...changes,
    QI: queueOf(end.address),
    ADPD: false,
    CG: keepsFare ? fields['CG'] : [fixedFare(price, fields['PM'] === 'ACCOUNT' ? 'account' : 'passenger')],
  };
}

/** The queue that an address belongs to. The driver may choose a queue itself, too. */
function queueOf(address: string): number | null {
  const queue = queueSeeds.find(({ name }) => name === address)?.id;
  return queue ?? places.find((place) => place.address === address)?.queue ?? null;
}

/** There, a wait, and back to where the journey began. */
export function asWaitAndReturn(job: Job): Fields {
  if (job.isWaitAndReturn) {
    throw new Refusal(JobError.isWaitAndReturn, 'This already is a wait and return job');
  }
  const { PA, PC, PLA, PLO, PQI, DA, DC, DLA, DLO } = job.fields;
  if (asList(PA).length + asList(DA).length !== 2) {
    throw new Refusal(JobError.general, 'Only a ride from one place to another can be converted');
  }
  const pair = (there: unknown, here: unknown): unknown[] => [...asList(here), ...asList(there)];
  job.isWaitAndReturn = true;
  return {
    PA: pair(DA, PA),
    PC: pair(DC, PC),
    PLA: pair(DLA, PLA),
    PLO: pair(DLO, PLO),
    DA: PA,
    DC: PC,
    DLA: PLA,
    DLO: PLO,
    QI: PQI,
    ML: [0, 0, 0],
    PX: [0, 1, -1],
  };
}
