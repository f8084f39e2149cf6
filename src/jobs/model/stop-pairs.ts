import { JobStop, PaxRegDetails } from './job-record';

/**
 * For each stop that the driver knows, what it was before: the control centre lists them all anew with each change, and
 * doesn't say which is which. `origins` gives for each journey the place that it had among the journeys before.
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
  const isRegistered = (stop: JobStop, old: JobStop) => !!(stop.isPaxReg || old.isPaxReg);
  pairBy(
    (stop, old) => stop.address === old.address && (!isRegistered(stop, old) || hasSamePassenger(stop, old)),
  );
  pairBy(hasSamePassenger);
  // The address may only have been corrected.
  pairBy((stop, old) => {
    const now = stops.filter((other) => isAlike(other, old));
    const then = before.filter((other) => isAlike(stop, other));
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
