import { lastStopServed, stopsServed } from '../../paxregister/model/stop-groups';
import type { ActiveJob } from './active-job';
import { JobProgression, JobStop, StopOrder } from './job-record';
import { hasSamePassenger, pairStops } from './stop-pairs';

const { ACCEPTED, ARRIVED, POB, PAY, DONE } = JobProgression;

/**
 * Finds the driver's place on the way as the control centre has changed it, and takes over what was done at the stops.
 * `origins` gives for each journey the place that it had among the journeys before.
 */
export function followWay(job: ActiveJob, local: ActiveJob, origins: readonly number[], now: Date): void {
  const { stops = [], movements } = job;
  const before = local.stops ?? [];
  // Passengers at one address are served together: from the arrival on, the driver is at all their stops.
  const isThere = local.jobProgression === ARRIVED || local.jobProgression === PAY;
  const here = isThere ? stopsServed(local) : [local.currentStop];
  const toCome = before.slice(before.findIndex((stop) => here.includes(stop)));
  const pairs = pairStops(stops, before, origins);
  for (const stop of stops) {
    const old = pairs.get(stop);
    if (old) {
      keepWork(stop, old, before.indexOf(old) - local.currentDestinationIndex);
    }
    // For a new one in an update that says nothing of parcels.
    stop.countIn ??= 0;
    stop.countOut ??= 0;
  }

  const isPaid = ({ movementOrdinal }: JobStop) => !!movements?.[movementOrdinal]?.completedAt;
  const isBehind = (stop: JobStop) => {
    const old = pairs.get(stop);
    const journey = origins[stop.movementOrdinal];
    // Of a journey that is over, it does not matter what is listed.
    return old
      ? !toCome.includes(old)
      : isPaid(stop) && toCome.every((other) => other.movementOrdinal !== journey);
  };
  const [behind, toDrive] = parted(stops, isBehind);
  // Whoever gets out here pays before the driver goes on for anybody else.
  const isPaying = (stop: JobStop) => origins[stop.movementOrdinal] === (local.movementOrdinal ?? 0);
  const lastHere = toDrive.findLastIndex((stop) => here.includes(pairs.get(stop)));
  const ahead =
    local.jobProgression === PAY
      ? parted(toDrive, (stop, index) => index <= lastHere && isPaying(stop)).flat()
      : toDrive;
  reorder(job, [...behind, ...ahead]);
  job.currentDestinationIndex = Math.max(0, Math.min(behind.length, stops.length - 1));
  const nextStops = ahead.slice(0, isThere ? lastStopServed(job) + 1 - behind.length : 1);
  const same = nextStops.findLast((stop) => pairs.has(stop) && here.includes(pairs.get(stop)));

  const onBoard = ahead.filter((stop) =>
    behind.some((other) => other.movementOrdinal === stop.movementOrdinal),
  );
  const next = same ?? ahead.at(0);
  if (!next) {
    job.jobProgression = behind.every(isPaid) ? DONE : local.jobProgression;
  } else if (same && !(local.jobProgression === POB && onBoard.length === 0)) {
    job.currentDestinationIndex = behind.length + ahead.indexOf(same);
    // The driver is still there, and was asked about all who are, whoever has gone or is listed last now.
    same.key = local.currentStop?.key;
  } else {
    const isSameJourney = origins[next.movementOrdinal] === (local.movementOrdinal ?? 0);
    job.jobProgression = onBoard.includes(next) || next.order === StopOrder.DROPOFF ? POB : ACCEPTED;
    if (local.jobProgression === PAY && isSameJourney && next.order !== StopOrder.DROPOFF) {
      // The journey goes on from where it was to end.
      job.jobProgression = ARRIVED;
      next.arrivedTime = now;
    }
  }
}

function parted(
  stops: JobStop[],
  isFirst: (stop: JobStop, index: number) => boolean,
): [JobStop[], JobStop[]] {
  return [stops.filter(isFirst), stops.filter((stop, index) => !isFirst(stop, index))];
}

/** What the driver has done at a stop, and what the phone knows it by, stay with it. */
function keepWork(stop: JobStop, old: JobStop, stopsAhead: number): void {
  const { key, arrivedTime, unsent, isCounted, countIn, countOut } = old;
  Object.assign(stop, { key, arrivedTime, unsent });
  if (isCounted || stop.countIn === undefined) {
    Object.assign(stop, { isCounted, countIn, countOut });
  }
  // Whether a passenger is there: what was decided at a stop behind stays, and else the driver's word.
  const [details, decision] = [stop.paxRegDetails, old.paxRegDetails];
  if (details && decision?.isPresent !== undefined && hasSamePassenger(stop, old)) {
    const isDecidedAnew = details.isPresent !== undefined && stopsAhead > 0;
    if (stopsAhead < 0 || (decision.isDriversWord && !isDecidedAnew)) {
      stop.paxRegDetails = { ...decision, name: details.name };
      if (decision.isDirty && details.isPresent !== undefined) {
        // The driver may take back what the register says so far, but not what the control centre does.
        const { isPresent: prevIsPresent, absenceReason: prevAbsenceReason } = details;
        Object.assign(stop.paxRegDetails, { prevIsPresent, prevAbsenceReason, wasDriversWord: false });
      }
    }
  }
}

/** The control centre may not have known yet where the driver has been, and have put another stop before. */
function reorder(job: ActiveJob, order: JobStop[]): void {
  const { stops = [], passengers, driverNotes } = job;
  if (order.some((stop, index) => stop !== stops[index])) {
    const inOrder = <Item>(list: Item[]) => order.map((stop) => list[stops.indexOf(stop)]);
    job.stops = order;
    job.driverNotes = driverNotes && inOrder(driverNotes);
    job.passengers = job.isSharedJob && passengers ? inOrder(passengers) : passengers;
  }
}
