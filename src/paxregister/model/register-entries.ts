import type { PaxRegDetails } from '../../jobs/model/job-record';
import { isSamePassenger } from '../../jobs/model/stop-pairs';
import { passengersOf, PaxRegStopGroup, StopGroupState } from './stop-groups';

/**
 * Remembers what a cancel brings back. With changes pending, that is still from before the first of them, but for what
 * the control centre has said since.
 */
export function beginChanges(groups: readonly PaxRegStopGroup[], isPending: boolean): void {
  for (const details of groups.flatMap(passengersOf)) {
    if (!isPending || details.isDirty === undefined) {
      details.prevIsPresent = details.isPresent;
      details.prevAbsenceReason = details.absenceReason;
      details.wasDriversWord = details.isDriversWord;
    }
    details.isDirty =
      details.isPresent !== details.prevIsPresent || details.absenceReason !== details.prevAbsenceReason;
  }
}

export function undoChanges(groups: readonly PaxRegStopGroup[]): void {
  for (const details of groups.flatMap(passengersOf)) {
    details.isPresent = details.prevIsPresent;
    details.absenceReason = details.prevAbsenceReason;
    details.isDriversWord = details.wasDriversWord;
    details.isDirty = false;
  }
}

/** Present, absent for a reason, or undecided. What the control centre has decided may only get its reason here. */
export function decide(
  details: PaxRegDetails,
  isPresent?: boolean,
  absenceReason?: string,
  isDriversWord = true,
): void {
  if (details.isPresent !== isPresent || details.absenceReason !== absenceReason) {
    Object.assign(details, { isPresent, absenceReason, isDriversWord, isDirty: true });
  }
}

/** Who was not picked up does not get out either; who was after all, may. */
export function carryToDropoffs(groups: readonly PaxRegStopGroup[]): void {
  groups.forEach((group, index) => {
    for (const { paxRegDetails: pickup } of group.pickupGroup) {
      const later = groups.slice(index).find(({ dropoffGroup }) => dropoffIn(dropoffGroup, pickup));
      const dropoff = later && dropoffIn(later.dropoffGroup, pickup);
      if (!pickup?.isDirty || !dropoff) {
        continue;
      }
      if (pickup.isPresent === false) {
        decide(dropoff, false, pickup.absenceReason, !!pickup.isDriversWord);
      } else if (pickup.isPresent && dropoff.isPresent === false && later.state === StopGroupState.FUTURE) {
        decide(dropoff);
      }
    }
  });
}

function dropoffIn(
  stops: PaxRegStopGroup['dropoffGroup'],
  pickup: PaxRegDetails | undefined,
): PaxRegDetails | undefined {
  return stops.find(({ paxRegDetails }) => pickup && paxRegDetails && isSamePassenger(pickup, paxRegDetails))
    ?.paxRegDetails;
}
