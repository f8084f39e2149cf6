import { WireValue } from '../../dispatch/messages/msg';
import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { isOn, toFilledText, toNumber, toNumberOr0, toText } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import { JobStop, PaxRegDetails, PaxRegPresence, StopOrder } from './job-record';

type JobMessage = WsMessage<'Job'>;

const mostMovements = 100;

/** Where a stop is, as far as a message says. A field that it gives as empty is there, and undefined. */
export type JobPlace = Pick<JobStop, 'address' | 'postcode' | 'latitude' | 'longitude'>;

/** The places of the stops before the destinations, and those of the destinations. */
export function placesFromMessage(message: JobMessage): Record<'pickups' | 'destinations', JobPlace[]> {
  return {
    pickups: ParallelFields.align({
      address: message.pAddr,
      postcode: message.pCode,
      latitude: message.pLat,
      longitude: message.pLong,
      easting: message.pNgrE,
      northing: message.pNgrN,
    }).map(toPlace),
    destinations: ParallelFields.align({
      address: message.dAddr,
      postcode: message.dCode,
      latitude: message.dLat,
      longitude: message.dLong,
      easting: message.dNgrE,
      northing: message.dNgrN,
    }).map(toPlace),
  };
}

/** A job's way: the stops before the destinations, then the destinations, and over all of them what each has besides. */
export function stopsFromMessage(message: JobMessage): JobStop[] {
  const { pickups, destinations } = placesFromMessage(message);
  const places = [...pickups, ...destinations];
  const details = ParallelFields.align(
    {
      movementOrdinal: message.movementOrdinal,
      placeIndex: message.placeIndex,
      countIn: message.countIn,
      countOut: message.countOut,
      needProof: message.needProof,
      note: driversNotesFromMessage(message),
      isW3W: message.addrsIsW3w,
      isQueue: message.addrsIsQueue,
      isPaxReg: message.addrsIsPaxreg,
      isPaxRegDropOff: message.addrsIsDropoff,
      paxRegDetails: paxRegDetailsFromMessage(message),
    },
    places.length,
  );
  const stops = places.map((place, index): JobStop => {
    const detail = details[index];
    const isFirst = index === 0;
    const isLast = !isFirst && index === places.length - 1;
    return {
      ...place,
      queue: isFirst ? toQueue(message.pickupQNo) : isLast ? toQueue(message.qNo) : undefined,
      movementOrdinal: toOrdinal(detail.movementOrdinal),
      order: isFirst ? StopOrder.PICKUP : isLast ? StopOrder.DROPOFF : stopOrder(detail.placeIndex),
      requiresSignatureOnPOB: isOn(detail.needProof),
      hasNotesToBeRead: !!detail.note,
      isW3W: isOn(detail.isW3W),
      isQueue: isOn(detail.isQueue),
      isPaxReg: isOn(detail.isPaxReg),
      isPaxRegDropOff: isOn(detail.isPaxRegDropOff),
      countIn: toNumberOr0(detail.countIn),
      countOut: toNumberOr0(detail.countOut),
      paxRegDetails: detail.paxRegDetails,
    };
  });
  if (stops.length === 1) {
    // The passenger says on the way where it ends.
    stops.push({ order: StopOrder.DROPOFF, movementOrdinal: stops[0].movementOrdinal });
  }
  return stops;
}

/** Whether a message names a job's way from its first pickup to its last drop-off, and not one end of it alone. */
export function namesWholeWay({ pAddr, dAddr }: JobMessage): boolean {
  return pAddr != null && dAddr != null;
}

function toPlace(place: Record<keyof JobPlace | 'easting' | 'northing', WireValue>): JobPlace {
  const { address, postcode, latitude, longitude, easting, northing } = place;
  return {
    ...(address != null && { address: toText(address)?.trim() || undefined }),
    ...(postcode != null && { postcode: toText(postcode)?.trim() || undefined }),
    ...(latitude != null && { latitude: degrees(latitude, northing) }),
    ...(longitude != null && { longitude: degrees(longitude, easting) }),
  };
}

/** Millionths of a degree on the wire. A place that has no position has the text "0" on the grid. */
function degrees(value: WireValue, grid: WireValue): number | undefined {
  return typeof value === 'number' && grid !== '0' ? value / 1_000_000 : undefined;
}

export function toQueue(id: WireValue): JobStop['queue'] {
  return typeof id === 'number' || typeof id === 'string' ? { id } : undefined;
}

/** One that no job gets to is none: a list with a place for each movement would take all memory. */
function toOrdinal(value: WireValue): number {
  const ordinal = toNumber(value);
  return Number.isInteger(ordinal) && ordinal > 0 && ordinal < mostMovements ? ordinal : 0;
}

function stopOrder(placeIndex: WireValue): StopOrder {
  const index = toNumber(placeIndex);
  return index < 0 ? StopOrder.DROPOFF : index === 0 ? StopOrder.PICKUP : StopOrder.VIA;
}

function paxRegDetailsFromMessage(message: JobMessage): PaxRegDetails[] {
  return ParallelFields.align({
    uid: message.addrsAccuser,
    name: message.name,
    presence: message.addrsIsNoshow,
    absenceReason: message.addrsNoshowReason,
  }).map(({ uid, name, presence, absenceReason }) => ({
    uid: toNumberOr0(uid),
    name: toFilledText(name),
    isPresent: isPresent(presence),
    absenceReason: toFilledText(absenceReason),
  }));
}

function isPresent(presence: WireValue): boolean | undefined {
  switch (toNumber(presence)) {
    case PaxRegPresence.PRESENT:
      return true;
    case PaxRegPresence.NOSHOW:
      return false;
    default:
      return undefined;
  }
}

/** A note for each stop. */
export function driversNotesFromMessage({ driverNotes }: JobMessage): (string | undefined)[] {
  return ParallelFields.align({ driverNotes }).map((stop) => toFilledText(stop.driverNotes));
}
