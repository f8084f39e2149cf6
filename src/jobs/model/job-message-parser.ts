import { WireValue } from '../../dispatch/messages/msg';
import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { isOn, toList, toNumber, toNumberOr0, toText, toTexts } from '../../dispatch/messages/settings';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import { Charge, ChargeParser } from './charge';
import { splitTariff } from './fare-meter-tariff';
import { JobDisplayHelpers } from './job-display-helpers';
import {
  FareMeterTariff,
  JobAccount,
  JobCardDetails,
  JobMovement,
  JobPassenger,
  JobRecord,
  JobStop,
  PaxRegDetails,
  PaxRegPresence,
  PaymentMethod,
  StopOrder,
} from './job-record';

/** An offer, a follow-on offer or an update: they describe a job with the same fields. */
type JobMessage = WsMessage<'Job'>;

const mostMovements = 100;

export const JobMessageParser = {
  /**
   * What a message says about a job. An update is laid over the job that the driver has, so what the message
   * doesn't give is left out. One that names the whole way describes the whole job: a list or a flag that it doesn't
   * give is empty or off then.
   */
  init(message: JobMessage, isUpdate = false): JobRecord {
    const jobNo = toId(message.jobNo);
    const movements = movementsFromMessage(message);
    const isSharedJob = movements.length > 1 || movements[0].movementJobId !== jobNo;
    const stops = stopsFromMessage(message, isUpdate);
    const isWhole = !isUpdate || isWholeWay(stops);

    const given = <Value>(value: Value, ...fields: WireValue[]) =>
      isWhole || fields.some((field) => field != null) ? value : undefined;
    const flag = (field: WireValue) => given(isOn(field), field);

    /** A list on a shared job, the only movement's value on a plain one. */
    const perMovement = <Value>(values: Value[]) =>
      isSharedJob && values.length > 0 ? values : values.at(0);

    const record: JobRecord = {
      id: jobNo,
      generationId: toId(message.jobGeneration),
      origin: message.address,
      despatchMethod: toId(message.despMethod),
      time: timeFromMessage(message),
      displayTime: toText(message.pTime),
      stops: stops.length > 0 ? stops : undefined,
      movements: given(movements, message.movementJob),
      attributes: message.jobAttribs == null ? undefined : lines(message.jobAttribs),
      passengers: given(passengersFromMessage(message), message.name, message.pTelNo),
      driverNotes: given(driversNotesFromMessage(message), message.driverNotes),
      isSharedJob: given(isSharedJob, message.movementJob),
      repriceOnComplete:
        stops.length > 0
          ? JobDisplayHelpers.hasAnAsDirectedStop(stops.filter((stop) => stop.order === StopOrder.DROPOFF))
          : undefined,
      asDirectedPricedAtPD: flag(message.asDirectedPricedAtPd),
      umbrellaForceFareMeter: flag(message.umbrellaForceFareMeter),
      fmTariffs: given(fareMeterTariffsFromMessage(message), message.fareMeterTariff),
      canFareMeterTariffChangeMidJob: flag(message.fareMeterTariffChangeMidJob),
      waitForAcceptAck: flag(message.jobAcceptAck),
      isPushEnabled: flag(message.jobOfferPushSent),
      isAccOnExpEnabled: flag(message.jobOfferAccOnExp),
      ringbackArriveReq: perMovement(flags(message.aaReq)),
      smsArriveReq: perMovement(flags(message.smsArriveReq)),
      shouldUseStandardCharges:
        perMovement(flags(message.noStdCharges).map((isOff) => !isOff)) ?? given(true),
      paymentMethod: perMovement(paymentMethodFromMessage(message)),
      accountDetails: perMovement(accountsFromMessage(message)),
      cardDetails: perMovement(cardDetailsFromMessage(message)),
      charges: given(
        isSharedJob ? chargesByMovement(message, movements.length) : ChargeParser.init(message.charge),
        message.charge,
      ),
      requiresSignature: perMovement(flags(message.needSign)),
      showFareDuringJob: perMovement(flags(message.showFareDuringJob)),
    };
    return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined));
  },
};

/** Whole seconds on the wire. */
function timeFromMessage({ currentTime }: JobMessage): Date | undefined {
  const time = new Date(parseInt(toText(currentTime) ?? '', 10) * 1000);
  return isNaN(time.getTime()) ? undefined : time;
}

/** The stops before the destinations, then the destinations, and over all of them what each stop has besides. */
function stopsFromMessage(message: JobMessage, isUpdate: boolean): JobStop[] {
  const pickups = ParallelFields.align({
    address: message.pAddr,
    postcode: message.pCode,
    latitude: message.pLat,
    longitude: message.pLong,
    easting: message.pNgrE,
    northing: message.pNgrN,
  });
  const destinations = ParallelFields.align({
    address: message.dAddr,
    postcode: message.dCode,
    latitude: message.dLat,
    longitude: message.dLong,
    easting: message.dNgrE,
    northing: message.dNgrN,
  });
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
    // An update may name only one end of the way.
    const isFirst = index === 0 && (!isUpdate || pickups.length > 0);
    const isLast = !isFirst && index === places.length - 1 && (!isUpdate || destinations.length > 0);
    return {
      address: toText(place.address)?.trim() || undefined,
      postcode: toText(place.postcode)?.trim() || undefined,
      latitude: degrees(place.latitude, place.northing),
      longitude: degrees(place.longitude, place.easting),
      queue: isFirst ? queue(message.pickupQNo) : isLast ? queue(message.qNo) : undefined,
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
  if (stops.length === 1 && !isUpdate) {
    // The passenger says on the way where it ends.
    stops.push({ order: StopOrder.DROPOFF, movementOrdinal: stops[0].movementOrdinal });
  }
  return stops;
}

/** Whether these stops are a job's way from its first pickup to its last drop-off, and not one end of it alone. */
export function isWholeWay(stops: readonly JobStop[]): boolean {
  return stops.at(0)?.order === StopOrder.PICKUP && stops.at(-1)?.order === StopOrder.DROPOFF;
}

/** Millionths of a degree on the wire. A place that has no position has the text "0" on the grid. */
function degrees(value: WireValue, grid: WireValue): number | undefined {
  return typeof value === 'number' && grid !== '0' ? value / 1_000_000 : undefined;
}

function queue(id: WireValue): JobStop['queue'] {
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

/** A message that tells nothing about movements is about one, which has the job's own number. */
function movementsFromMessage(message: JobMessage): JobMovement[] {
  const movements = ParallelFields.align({
    id: message.movementJob,
    needsTicketNum: message.askForTicket,
    isCourier: message.movementIsCourier,
    isPaxReg: message.movementIsPaxreg,
  }).map(({ id, needsTicketNum, isCourier, isPaxReg }) => ({
    movementJobId: toId(id),
    needsTicketNum: isOn(needsTicketNum),
    isCourier: isOn(isCourier),
    isPaxReg: isOn(isPaxReg),
  }));
  if (movements.length > 1) {
    return movements;
  }
  const movement = movements.at(0) ?? onlyMovement();
  return [{ ...movement, movementJobId: movement.movementJobId ?? toId(message.jobNo) }];
}

/** The journey of a plain job, of which there is nothing more to say. */
export function onlyMovement(movementJobId?: number): JobMovement {
  return { movementJobId, needsTicketNum: false, isCourier: false, isPaxReg: false };
}

/** The movements' charges follow one another, with a space between two movements. */
function chargesByMovement(message: JobMessage, count: number): Charge[][] {
  const runs = ParallelFields.split(toList(message.charge), (text) => text === ' ');
  return Array.from({ length: Math.max(count, runs.length) }, (_, index) => ChargeParser.init(runs[index]));
}

function paymentMethodFromMessage({ payM }: JobMessage): PaymentMethod[] {
  return ParallelFields.align({ payM }).map(({ payM: method }) =>
    method === '*CASH*' ? PaymentMethod.CASH : (method as PaymentMethod),
  );
}

function accountsFromMessage({ accNo, accName, usrNo }: JobMessage): (JobAccount | undefined)[] {
  return ParallelFields.align({ accNo, accName, usrNo }).map((account) => {
    const accountNumber = toText(account.accNo);
    return accountNumber
      ? { accountNumber, name: toText(account.accName), accountUser: toText(account.usrNo) }
      : undefined;
  });
}

/** Null for whoever doesn't pay by card, so that an update takes away a card that no longer applies. */
function cardDetailsFromMessage({ payM, ccNo, ccExp }: JobMessage): (JobCardDetails | null)[] {
  return ParallelFields.align({ payM, ccNo, ccExp }).map((card) =>
    card.payM === PaymentMethod.CARD
      ? { cardNumber: toText(card.ccNo), expiryDate: toText(card.ccExp) }
      : null,
  );
}

function passengersFromMessage({ name, pTelNo, customerStars }: JobMessage): JobPassenger[] {
  return ParallelFields.align({ name, pTelNo, customerStars }).map((passenger) => ({
    name: removeEmpty(passenger.name),
    telephoneNumber: removeEmpty(passenger.pTelNo),
    rating: toId(passenger.customerStars),
  }));
}

function paxRegDetailsFromMessage(message: JobMessage): PaxRegDetails[] {
  return ParallelFields.align({
    uid: message.addrsAccuser,
    name: message.name,
    presence: message.addrsIsNoshow,
    absenceReason: message.addrsNoshowReason,
  }).map(({ uid, name, presence, absenceReason }) => ({
    uid: toNumberOr0(uid),
    name: removeEmpty(name),
    isPresent: isPresent(presence),
    absenceReason: removeEmpty(absenceReason),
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

function driversNotesFromMessage({ driverNotes }: JobMessage): (string | undefined)[] {
  return ParallelFields.align({ driverNotes }).map((stop) => removeEmpty(stop.driverNotes));
}

/** A tariff's waiting time has an entry of its own, under the same name. */
function fareMeterTariffsFromMessage(message: JobMessage): FareMeterTariff[] {
  const waitingTimeTariffs = lines(message.fareMeterWaitingModeTariff);
  return lines(message.fareMeterTariff).map((defaultTariff) => {
    const name = splitTariff(defaultTariff)?.name;
    const waitingTimeTariff = waitingTimeTariffs.find((text) => name && splitTariff(text)?.name === name);
    return { defaultTariff, waitingTimeTariff: waitingTimeTariff ?? null };
  });
}

/** A list, or a text with a line for each element. */
function lines(value: WireValue): string[] {
  return typeof value === 'string' ? value.split('\n').filter((line) => line) : toTexts(value);
}

function flags(value: WireValue): boolean[] {
  return ParallelFields.align({ value }).map((element) => isOn(element.value));
}

/** What is no number is like none: NaN is not even the same as itself, and no later message could be about that job. */
function toId(value: WireValue): number | undefined {
  const id = value == null ? NaN : toNumber(value);
  return isNaN(id) ? undefined : id;
}

function removeEmpty(value: WireValue): string | undefined {
  const text = toText(value);
  return text?.trim() ? text : undefined;
}
