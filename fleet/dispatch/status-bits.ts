/** The driver's status as every frame from a phone carries it. */
export const StatusBit = {
  signingOn: 1,
  signedOn: 2,
  onStreetHire: 4,
  onJob: 8,
  bookedOn: 16,
  passengerOnBoard: 32,
  wantsFollowOnJob: 64,
  arrived: 128,
  wantsBreak: 256,
  onBreak: 512,
  inBackground: 2048,
  wantsBookingOn: 4096,
  wantsPromotion: 8192,
  wantsQueueStatus: 16384,
} as const;

export function has(status: number, bit: number): boolean {
  return (status & bit) !== 0;
}

/** On a job or a break, which keeps a driver off the queues. */
export function isBusy(status: number): boolean {
  return has(status, StatusBit.onJob | StatusBit.onStreetHire | StatusBit.onBreak);
}

/** The names of the bits that are set, for people who look on. */
export function describeStatus(status: number): string[] {
  return Object.entries(StatusBit)
    .filter(([, bit]) => has(status, bit))
    .map(([name]) => name);
}
