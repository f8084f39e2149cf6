import { places, type Place, type Position } from '../data/places.ts';
import { Refusal } from '../refusal.ts';
import { asList, asNumber, asText, type Fields } from '../values.ts';
import { JobError, type Job } from './job-book.ts';
import { fixedFare, priceOf, stops } from './job-templates.ts';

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

/** The job with the destination that the driver has set, at its new price. */
export function withDestination(job: Job, { DA, DC, DLA, DLO }: Fields): Fields {
  const known = asNumber(DLA) !== undefined && asNumber(DLO) !== undefined;
  return {
    DA,
    DC: DC ?? '',
    DLA: DLA ?? null,
    DLO: DLO ?? null,
    DN: known ? '1' : '0',
    DE: known ? '1' : '0',
    ...(known && !isMetered(job) ? { CG: [fixedFare(priceOf(4200))] } : {}),
  };
}

/** The price of a job that ends where the passenger wanted to go, by the metres driven. */
export function pricedByDistance(job: Job, request: Fields, position: Position | undefined): Fields {
  const { latitude, longitude } = position ?? (places[0] as Place);
  const destination = { address: 'Set down', postcode: 'AB1 1AA', latitude, longitude, queue: 0 };
  return {
    ...stops('D', [destination]),
    DN: '1',
    DE: '1',
    ADPD: false,
    ...(isMetered(job) ? {} : { CG: [fixedFare(priceOf(asNumber(request['TDM']) ?? 0))] }),
  };
}

/** There, a wait, and back to where the journey began. */
export function asWaitAndReturn(job: Job): Fields {
  if (job.isWaitAndReturn) {
    throw new Refusal(JobError.isWaitAndReturn, 'This already is a wait and return job');
  }
  const { PA, PC, PLA, PLO, DA, DC, DLA, DLO } = job.fields;
  if (asList(PA).length + asList(DA).length !== 2) {
    throw new Refusal(JobError.general, 'Only a journey without vias can be converted');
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
    ML: [0, 0, 0],
    PX: [0, 1, -1],
  };
}

function isMetered(job: Job): boolean {
  return asText(asList(job.fields['FMT'])[0]) !== '';
}
