/** What a driver may do on a queue, as the bits that tell the app. */
export const QueueAccess = { none: 0, bookOn: 1, bid: 2, bookOnAndBid: 3 } as const;
/**
 * Shares its name with the constant, so one import brings both. The values are bits: 3 is 1 | 2,
 * so a test for bidding must mask with 2 rather than compare.
 */
export type QueueAccess = (typeof QueueAccess)[keyof typeof QueueAccess];

export interface QueueSeed {
  readonly id: number;
  readonly name: string;
  readonly latitude: number;
  readonly longitude: number;
  readonly access: QueueAccess;
  /** How many simulated vehicles wait there at the start. */
  readonly vehicles: number;
  readonly upcomingJobs: number;
  readonly biddableJobs: number;
}

/**
 * Each id needs at least one entry in `places.ts`. `tripFrom` picks the pickup by `number %
 * starts.length`; with no place for a queue that is a remainder by zero, NaN, and the trip has no
 * pickup.
 */
export const queueSeeds: readonly QueueSeed[] = [
  {
    id: 4,
    name: 'Centre',
    latitude: 51.5,
    longitude: -0.12,
    access: QueueAccess.bookOnAndBid,
    vehicles: 3,
    upcomingJobs: 2,
    biddableJobs: 1,
  },
  {
    id: 5,
    name: 'Station',
    latitude: 51.511,
    longitude: -0.129,
    access: QueueAccess.bookOnAndBid,
    vehicles: 5,
    upcomingJobs: 4,
    biddableJobs: 0,
  },
  {
    id: 6,
    name: 'Hospital',
    latitude: 51.522,
    longitude: -0.11,
    access: QueueAccess.bookOnAndBid,
    vehicles: 0,
    upcomingJobs: 1,
    biddableJobs: 2,
  },
  {
    id: 7,
    name: 'Harbour',
    latitude: 51.488,
    longitude: -0.094,
    access: QueueAccess.bookOn,
    vehicles: 1,
    upcomingJobs: 0,
    biddableJobs: 0,
  },
  {
    id: 8,
    name: 'Airport',
    latitude: 51.47,
    longitude: -0.203,
    access: QueueAccess.bid,
    vehicles: 9,
    upcomingJobs: 6,
    biddableJobs: 3,
  },
];
