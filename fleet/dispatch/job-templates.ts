import { micro, places, roadMetres, type Place, type Trip } from '../data/places.ts';
import { asList, asText, type Fields } from '../values.ts';
import { clock } from './queue-board.ts';
import { issueTicket } from './tickets.ts';

export const jobKinds = [
  'cash',
  'account',
  'card',
  'metered',
  'shared',
  'courier',
  'via',
  'asDirected',
  'register',
  'ticket',
  'signed',
] as const;
export type JobKind = (typeof jobKinds)[number];

/** It pays for rides from anywhere at any time, as jobs get their journeys by chance. The notes hold anywhere, too. */
const account = { AID: 'A204', AN: 'Northbridge Council', UID: 'Social Services' };
/** The driver types the fare in at the end. */
const fareEntered = '1¦Fare¦1¦1¦£¦¦¦¦1¦';
const tariffs = ['Town rate¦300/1000/120/1;20/200/30/5', 'Country rate¦420/1000/120/1;30/200/30/5'];

/** A charge that is known beforehand, with what it brings the driver and who pays it. */
export function fixedFare(pounds: number, payer: 'passenger' | 'account' = 'passenger'): string {
  const fare = pounds.toFixed(2);
  return `0¦Fare¦${fare}¦${payer === 'passenger' ? fare : '0'}¦£¦¦¦¦${payer === 'account' ? fare : '0'}¦`;
}

export function priceOf(metres: number): number {
  return Math.round((3.2 + (metres / 1000) * 1.9) * 10) / 10;
}

/** The fields of a pick-up place (`P...`) or a destination (`D...`); single values for a single place. */
export function stops(side: 'P' | 'D', list: readonly Omit<Place, 'queue'>[]): Fields {
  const one = <T>(values: T[]): T | T[] => (values.length === 1 ? (values[0] ?? values) : values);
  return {
    [`${side}A`]: one(list.map((place) => place.address)),
    [`${side}C`]: one(list.map((place) => place.postcode)),
    [`${side}LA`]: one(list.map((place) => micro(place.latitude))),
    [`${side}LO`]: one(list.map((place) => micro(place.longitude))),
  };
}

/** The stops that `stops` has written, in the order of the way. */
export function stopsOf(fields: Fields): Omit<Place, 'queue'>[] {
  return ['P', 'D'].flatMap((side) =>
    asList(fields[`${side}A`]).map((address, index) => {
      const [code, latitude, longitude] = ['C', 'LA', 'LO'].map((key) => asList(fields[side + key])[index]);
      return {
        address: asText(address),
        postcode: asText(code),
        latitude: Number(latitude) / 1e6,
        longitude: Number(longitude) / 1e6,
      };
    }),
  );
}

/** The place that a journey has in the lists of a shared ride, by its number. A plain job is one journey. */
export function ordinalOf(fields: Fields, number: unknown): number {
  return Math.max(0, asList(fields['MI']).indexOf(number));
}

/** What is known of a journey; the job's number gives the rest. */
export interface Journey extends Partial<Trip> {
  /** Epoch milliseconds. */
  readonly pickupTime?: number;
}

/** What a job of one kind says on the wire. */
export function jobFields(kind: JobKind, number: number, journey: Journey = {}): Fields {
  const { pickup = places[(Math.floor(number / 3) * 5) % places.length] } = journey;
  const start = places.indexOf(pickup);
  const others = [...places.slice(start + 1), ...places.slice(0, start)];
  const { destination = others[2], pickupTime = Date.now() + 10 * 60_000 } = journey;
  const [middle, , , second] = others.filter((place) => place !== destination);
  const price = priceOf(roadMetres(pickup, destination));
  // Nobody has these numbers, so a tap on one calls nobody.
  const phones = [number, number + 1].map((last) => `07700900${500 + (last % 500)}`);
  const plain: Fields = {
    JN: number,
    JG: 1,
    CT: String(Math.floor(pickupTime / 1000)),
    PTI: clock(pickupTime),
    DM: 1,
    PQI: pickup.queue,
    QI: destination.queue,
    ...stops('P', [pickup]),
    ...stops('D', [destination]),
    PNA: ['Mrs Smith', 'Mr Jones', 'Ms Patel', 'Dr Evans'][Math.floor(number / 3) % 4],
    PTE: phones[0],
    PM: 'CASH',
    CG: [fareEntered],
  };
  switch (kind) {
    case 'cash':
      return plain;
    case 'account':
      return {
        ...plain,
        PM: 'ACCOUNT',
        ...account,
        CG: [fixedFare(price, 'account')],
        NB: ['Help the passenger in and out'],
        JA: ['Wheelchair ramp', 'Meet and greet'],
        // The acceptance of these is acknowledged.
        ACACK: true,
      };
    case 'card':
      return { ...plain, PM: 'CCARD', CCN: '************4242', CCE: '12/27', CG: [fixedFare(price)] };
    case 'metered':
      return { ...plain, FMT: tariffs.slice(0, 1), CG: [chargeOf(tariffs[0])] };
    case 'shared':
      return {
        ...plain,
        // Two journeys with numbers of their own: both get in, then both get out.
        MI: [number + 1, number + 2],
        ...stops('P', [pickup, middle]),
        ...stops('D', [second, destination]),
        ML: [0, 1, 0, 1],
        PX: [0, 0, -1, -1],
        PNA: ['Mrs Smith', 'Mr Jones', 'Mrs Smith', 'Mr Jones'],
        PTE: [...phones, ...phones],
        PM: ['CASH', 'ACCOUNT'],
        AID: ['', account.AID],
        AN: ['', account.AN],
        UID: ['', account.UID],
        CG: [fareEntered, ' ', fixedFare(priceOf(roadMetres(middle, destination)), 'account')],
      };
    case 'courier':
      return {
        ...plain,
        PNA: ['Mr Jones', 'Ms Patel'],
        PTE: phones,
        MC: true,
        IC: [2, 0],
        OC: [0, 2],
        NB: ['Two boxes, fragile', 'Hand over in person'],
        CG: [fixedFare(price)],
      };
    case 'via':
      return { ...plain, ...stops('P', [pickup, middle]), ML: [0, 0, 0], PX: [0, 1, -1] };
    case 'asDirected':
      return {
        ...plain,
        QI: null,
        DA: 'As directed',
        DC: '',
        DLA: null,
        DLO: null,
        ADPD: true,
      };
    case 'register': {
      const riders = ['Ann Field', 'Ben Okoro', 'Cleo Martin'];
      const users = [number + 7000, number + 7001, number + 7002];
      const perStop = <T>(getIn: T, getOut: T): T[] => [getIn, getIn, getIn, getOut, getOut, getOut];
      return {
        ...plain,
        // They all get in at one place and out at another. One has called in sick.
        ...stops('P', [pickup, pickup, pickup]),
        ...stops('D', [destination, destination, destination]),
        ML: perStop(0, 0),
        PX: perStop(0, -1),
        PNA: [...riders, ...riders],
        PTE: '',
        MPR: true,
        ADDIR: perStop(true, true),
        ADDID: perStop(false, true),
        ADDAUD: [...users, ...users],
        ADDINS: [0, 0, 2, 0, 0, 2],
        ADDNSR: ['', '', 'Ill', '', '', 'Ill'],
        PM: 'ACCOUNT',
        ...account,
        CG: [fixedFare(price, 'account')],
      };
    }
    case 'ticket':
      return { ...plain, AFT: true, NB: [`Ticket ${issueTicket(String(number))}`], CG: [fixedFare(price)] };
    case 'signed':
      return { ...plain, NP: [true, false], JA: ['Wheelchair', 'Child seat'] };
  }
}

/** The job that the fleet makes of a passenger taken on in the street. */
export function streetHireFields(number: number, where: Place, allTariffs: boolean): Fields {
  const offered = allTariffs ? tariffs : tariffs.slice(0, 1);
  return {
    ...jobFields('asDirected', number, { pickup: where, pickupTime: Date.now() }),
    DM: 4,
    ADPD: false,
    PNA: '',
    PTE: '',
    FMT: offered,
    FMCTMJ: allTariffs,
    CG: offered.map(chargeOf),
  };
}

/** The meter runs on the charge that bears the tariff's name. */
function chargeOf(tariff: string): string {
  return `1¦${tariff.split('¦')[0]}¦1¦1¦£¦¦¦¦1¦`;
}
