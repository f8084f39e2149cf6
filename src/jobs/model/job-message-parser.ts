import { WireValue } from '../../dispatch/messages/msg';
import { ParallelFields } from '../../dispatch/messages/parallel-fields';
import { isOn, toFilledText, toList, toNumber, toText, toTexts } from '../../dispatch/messages/settings';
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
  PaymentMethod,
  StopOrder,
} from './job-record';
import { driversNotesFromMessage, namesWholeWay, stopsFromMessage } from './job-stops-parser';

/** An offer, a follow-on offer or an update: they describe a job with the same fields. */
type JobMessage = WsMessage<'Job'>;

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
    const isWhole = !isUpdate || namesWholeWay(message);
    const stops = isWhole ? stopsFromMessage(message) : [];
    const passengers = passengersFromMessage(message);

    const given = <Value>(value: Value, ...fields: WireValue[]) =>
      isWhole || fields.some((field) => field != null) ? value : undefined;
    const flag = (field: WireValue) => given(isOn(field), field);

    /** A list on a shared job, the only movement's value on a plain one. */
    const perMovement = <Value>(values: Value[]) =>
      isSharedJob && values.length > 0 ? values : values.at(0);

    const record: JobRecord = {
      ...(!isUpdate && offerFromMessage(message)),
      id: jobNo,
      generationId: toId(message.jobGeneration),
      despatchMethod: toId(message.despMethod),
      time: timeFromMessage(message),
      displayTime: toText(message.pTime),
      stops: stops.length > 0 ? stops : undefined,
      movements: given(movements, message.movementJob),
      attributes: message.jobAttribs == null ? undefined : lines(message.jobAttribs),
      passengers: given(
        // On a shared job one for each stop, also where the message names fewer.
        isSharedJob && isWhole ? stops.map((_, index) => passengers[index] ?? {}) : passengers,
        message.name,
        message.pTelNo,
      ),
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
      ringbackArriveReq: perMovement(flags(message.aaReq)),
      smsArriveReq: perMovement(flags(message.smsArriveReq)),
      // The fleet has them wherever nothing is said against it.
      shouldUseStandardCharges: given(
        perMovement(flags(message.noStdCharges, movements.length).map((isOff) => !isOff)),
        message.noStdCharges,
      ),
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

/** How the job is offered and the offer answered, which no update changes. */
function offerFromMessage(message: JobMessage): JobRecord {
  return {
    origin: message.address,
    waitForAcceptAck: isOn(message.jobAcceptAck),
    isPushEnabled: isOn(message.jobOfferPushSent),
    isAccOnExpEnabled: isOn(message.jobOfferAccOnExp),
  };
}

/** Whole seconds on the wire. */
function timeFromMessage({ currentTime }: JobMessage): Date | undefined {
  const time = new Date(parseInt(toText(currentTime) ?? '', 10) * 1000);
  return isNaN(time.getTime()) ? undefined : time;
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
export function chargeRuns({ charge }: JobMessage): WireValue[][] {
  return ParallelFields.split(toList(charge), (text) => text === ' ');
}

function chargesByMovement(message: JobMessage, count: number): Charge[][] {
  const runs = chargeRuns(message);
  return Array.from({ length: Math.max(count, runs.length) }, (_, index) => ChargeParser.init(runs[index]));
}

function paymentMethodFromMessage({ payM }: JobMessage): PaymentMethod[] {
  return ParallelFields.align({ payM }).map(({ payM: method }) =>
    method === '*CASH*' ? PaymentMethod.CASH : (method as PaymentMethod),
  );
}

/** Null for whoever has none, so that an update takes away an account that no longer pays. */
function accountsFromMessage({ accNo, accName, usrNo }: JobMessage): (JobAccount | null)[] {
  return ParallelFields.align({ accNo, accName, usrNo }).map((account) => {
    const accountNumber = toText(account.accNo);
    return accountNumber
      ? { accountNumber, name: toText(account.accName), accountUser: toText(account.usrNo) }
      : null;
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
    name: toFilledText(passenger.name),
    telephoneNumber: toFilledText(passenger.pTelNo),
    rating: toId(passenger.customerStars),
  }));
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

function flags(value: WireValue, count?: number): boolean[] {
  return ParallelFields.align({ value }, count).map((element) => isOn(element.value));
}

/** What is no number is like none: NaN is not even the same as itself, and no later message could be about that job. */
export function toId(value: WireValue): number | undefined {
  const id = value == null ? NaN : toNumber(value);
  return isNaN(id) ? undefined : id;
}
