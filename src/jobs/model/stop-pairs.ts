import { JobStop, PaxRegDetails } from './job-record';

/**
 * The control centre lists the stops of a job anew with each change, without saying which of them the driver knows. Gives
 * for each one the stop that it was before, as far as it was there. `origins` gives for each journey the place that it
 * had among the journeys before.
 */
export function pairStops(
  stops: readonly JobStop[],
  before: readonly JobStop[],
  origins: readonly number[],
): Map<JobStop, JobStop> {
  const isAlike = (stop: JobStop, old: JobStop) =>
    origins[stop.movementOrdinal] === old.movementOrdinal &&
    stop.order === old.order &&
    !!stop.isPaxRegDropOff === !!old.isPaxRegDropOff;

  const pairs = new Map<JobStop, JobStop>();
  const left = new Set(before);
  const pairBy = (isSame: (stop: JobStop, old: JobStop) => boolean) => {
    for (const stop of stops) {
      const old = !pairs.has(stop) && [...left].find((other) => isAlike(stop, other) && isSame(stop, other));
      if (old) {
        pairs.set(stop, old);
        left.delete(old);
      }
    }
  };
  pairBy(
    (stop, old) =>
      stop.address === old.address && (!(stop.isPaxReg || old.isPaxReg) || hasSamePassenger(stop, old)),
  );
  pairBy(hasSamePassenger);
  // The address may only have been corrected.
  pairBy((stop, old) => {
    const [now, then] = [
      stops.filter((other) => isAlike(other, old)),
      before.filter((other) => isAlike(stop, other)),
    ];
    return now.length === then.length && now.indexOf(stop) === then.indexOf(old);
  });
  return pairs;
}

/** Whether both are stops of the passenger register, and of the same passenger. */
export function hasSamePassenger(a: JobStop, b: JobStop): boolean {
  return (
    !!(a.isPaxReg && b.isPaxReg && a.paxRegDetails && b.paxRegDetails) &&
    isSamePassenger(a.paxRegDetails, b.paxRegDetails)
  );
}

/** By the account user, or by the name where the passenger has none. */
export function isSamePassenger(a: PaxRegDetails, b: PaxRegDetails): boolean {
  if (a.uid || b.uid) {
    return a.uid === b.uid;
  }
  return !!a.name && a.name.toLowerCase() === b.name?.toLowerCase();
}
