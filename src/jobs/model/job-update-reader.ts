import { Msg, WireValue } from '../../dispatch/messages/msg';
import { WsMessage } from '../../dispatch/messages/ws-msg';
import { ActiveJob } from './active-job';
import type { Charge } from './charge';
import { perMovementFields } from './job-fields';
import { chargeRuns, JobMessageParser, toId } from './job-message-parser';
import { DriverNotes, JobRecord, JobStop } from './job-record';
import { namesWholeWay, placesFromMessage, toQueue } from './job-stops-parser';

type JobMessage = WsMessage<'Job'>;
type JobField = Exclude<keyof JobMessage, keyof Msg>;

/** What a message gives in one record, by its field names, with a value for each journey or passenger. */
type KnownFields = Partial<Record<JobField, readonly WireValue[]>>;

/**
 * What an update says about the driver's job. One that names the whole way describes the whole job. Any other names
 * what is new and nothing else, so a record that it gives only a part of is completed from the job; by the number of one
 * journey, it speaks of that one alone.
 */
export function readJobUpdate(message: JobMessage, job: ActiveJob): JobRecord {
  if (namesWholeWay(message)) {
    const record = JobMessageParser.init(message, true);
    if (message.countIn == null && message.countOut == null) {
      // Not 0, as in an offer: the stops keep what they have.
      record.stops?.forEach((stop) => Object.assign(stop, { countIn: undefined, countOut: undefined }));
    }
    return record;
  }
  const jobNo = toId(message.jobNo);
  const ordinal = job.movements?.findIndex(({ movementJobId }) => movementJobId === jobNo) ?? -1;
  return job.isSharedJob && jobNo !== job.id && ordinal >= 0
    ? readJourneyUpdate(message, job, ordinal)
    : readPartialUpdate(message, job);
}

function readPartialUpdate(message: JobMessage, job: ActiveJob): JobRecord {
  const record = JobMessageParser.init(completed(message, job), true);
  record.movements?.forEach(
    (movement, ordinal) => (movement.isCancelled = job.movements?.[ordinal]?.isCancelled),
  );
  const stops = job.stops && wayFrom(message, job.stops);
  return { ...record, ...(stops && { stops }), ...(job.isSharedJob && chargesFrom(message, record, job)) };
}

/** Reads the update as if the journey were a job by itself, and gives what each list of the shared job becomes by it. */
function readJourneyUpdate(message: JobMessage, job: ActiveJob, ordinal: number): JobRecord {
  const record = job.serialize();
  const listOf = (field: keyof JobRecord) => toValues<unknown>(record[field]);
  const journey = ActiveJob.init({
    ...Object.fromEntries(perMovementFields.map((field) => [field, listOf(field)[ordinal]])),
    ...job.splitSharedJob()[ordinal],
    movements: job.movements?.slice(ordinal, ordinal + 1),
  });
  const changes = readPartialUpdate(message, journey);

  const ownStops = [...(job.stops ?? []).keys()].filter(
    (index) => job.stops?.[index].movementOrdinal === ordinal,
  );
  const laidOver = (
    field: keyof JobRecord,
    places: readonly number[],
    values: readonly unknown[] = [],
    before = listOf(field),
  ) => {
    const list = [...before];
    places.forEach((place, index) => (list[place] = values[index]));
    return field in changes ? [[field, list]] : [];
  };
  /** A single one is for all stops. */
  const notesAt = (stops: readonly unknown[] = [], notes: DriverNotes = []) =>
    notes.length === 1 ? stops.map(() => notes[0]) : notes;
  return Object.fromEntries([
    ['generationId', job.generationId],
    ...perMovementFields.flatMap((field) => laidOver(field, [ordinal], [changes[field]])),
    ...laidOver('movements', [ordinal], changes.movements),
    ...laidOver('stops', ownStops, changes.stops),
    ...laidOver('passengers', ownStops, changes.passengers),
    ...laidOver(
      'driverNotes',
      ownStops,
      notesAt(ownStops, changes.driverNotes),
      notesAt(job.stops, job.driverNotes),
    ),
  ]) as JobRecord;
}

/** The list goes through the journeys one by one. Those that it doesn't reach keep their charges. */
function chargesFrom(
  message: JobMessage,
  { charges }: JobRecord,
  job: ActiveJob,
): Pick<JobRecord, 'charges'> {
  const reached = chargeRuns(message).length;
  const kept = job.splitSharedJob().slice(reached);
  return reached > 0 && charges
    ? { charges: [...(charges as Charge[][]).slice(0, reached), ...kept.map((journey) => journey.charges)] }
    : {};
}

function completed(message: JobMessage, job: ActiveJob): JobMessage {
  const complete = message.copy();
  for (const known of knownFields(job)) {
    const fields = Object.entries(known) as [JobField, readonly WireValue[]][];
    // The journeys of a shared job tell that there is a value for each.
    const isNeeded = job.isSharedJob && 'movementJob' in known;
    if (isNeeded || fields.some(([field]) => message[field] != null)) {
      const values = fields.map(([field, before]) => [field, overlaid(message[field], before)]);
      Object.assign(complete, Object.fromEntries(values));
    }
  }
  return complete;
}

/** The job's records as a message would give them. */
function knownFields(job: ActiveJob): KnownFields[] {
  const record = job.serialize();
  const { passengers = [], movements = [] } = job;
  const cards = toValues(record.cardDetails);
  const accounts = toValues(record.accountDetails);
  return [
    {
      movementJob: movements.map(({ movementJobId }) => movementJobId),
      askForTicket: movements.map(({ needsTicketNum }) => needsTicketNum),
      movementIsCourier: movements.map(({ isCourier }) => isCourier),
      movementIsPaxreg: movements.map(({ isPaxReg }) => isPaxReg),
    },
    {
      payM: toValues(record.paymentMethod),
      ccNo: cards.map((card) => card?.cardNumber),
      ccExp: cards.map((card) => card?.expiryDate),
    },
    {
      accNo: accounts.map((account) => account?.accountNumber),
      accName: accounts.map((account) => account?.name),
      usrNo: accounts.map((account) => account?.accountUser),
    },
    {
      name: passengers.map(({ name }) => name),
      pTelNo: passengers.map(({ telephoneNumber }) => telephoneNumber),
      customerStars: passengers.map(({ rating }) => rating),
    },
    { aaReq: toValues(record.ringbackArriveReq) },
    { smsArriveReq: toValues(record.smsArriveReq) },
    { needSign: toValues(record.requiresSignature) },
    { showFareDuringJob: toValues(record.showFareDuringJob) },
    { noStdCharges: toValues(record.shouldUseStandardCharges).map((isUsed) => isUsed === false) },
  ];
}

function toValues<Value>(slot: Value | Value[]): Value[] {
  return Array.isArray(slot) ? slot : [slot];
}

/** A single value stands for every index, and one that is missing for what was there. */
function overlaid(value: WireValue, before: readonly WireValue[]): WireValue {
  const length = Math.max(1, before.length);
  const values = Array.isArray(value) ? (value as WireValue[]) : Array.from({ length }, () => value);
  return Array.from(
    { length: Math.max(values.length, before.length) },
    (_, index) => values[index] ?? before[index],
  );
}

/** With another address, what is not given is unknown: the old position would lead the driver to the old place. */
const nowhere = { postcode: undefined, latitude: undefined, longitude: undefined, queue: undefined };

/** The way as it was, with the places at either end that the update names. Gives nothing when it names none. */
function wayFrom(message: JobMessage, before: readonly JobStop[]): JobStop[] | undefined {
  const { pickups, destinations } = placesFromMessage(message);
  const last = before.length - 1;
  const firstDestination = before.length - Math.max(1, destinations.length);
  if (pickups.length + destinations.length === 0) {
    return undefined;
  }
  return before.map((stop, index) => {
    const place = index < firstDestination ? pickups.at(index) : destinations.at(index - firstDestination);
    const queue = index === 0 ? message.pickupQNo : index === last ? message.qNo : undefined;
    return place
      ? {
          ...stop,
          ...('address' in place && nowhere),
          ...place,
          ...(queue != null && { queue: toQueue(queue) }),
        }
      : stop;
  });
}
