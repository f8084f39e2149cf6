/*
 * Opens, resumes and closes shifts. signOn checks session, device and vehicle, ends shifts that
 * would clash, starts the new one and then sends the phone its answer, configuration and queue
 * data. reconnect sends less, because the shift still exists and the phone only has to prove that
 * it belongs to it. endShift changes the state of the world while signOffByOffice only tells the
 * phone, so a caller that needs both must call both.
 */
import type { Vehicle } from '../data/accounts.ts';
import { Refusal } from '../refusal.ts';
import { asNumber, asText, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import type { Device } from './device.ts';
import type { Frame } from './frame.ts';
import { follow } from './queue-desk.ts';
import type { Shift } from './shifts.ts';

/** Signs a driver on with a vehicle, or refuses with a text that the driver can act on. */
export function signOn(world: World, device: Device, frame: Frame): void {
  const { body } = frame;
  const claims = world.tokens.read(body['JWT']);
  const driver = world.accounts.driverById(claims?.driverUserID);
  const fleetID = claims?.fleetID;
  // Claims that could not be read end up here too, through the optional chaining above.
  if (!driver || fleetID === undefined) {
    throw new Refusal(1, 'Your session is not valid. Please log in again');
  }
  if (body['SN'] !== device.id) {
    throw new Refusal(1, 'This device is not the one that has connected');
  }
  const vehicle = chooseVehicle(world.accounts.vehiclesOf(driver, fleetID), body);
  const holder = world.shifts.withVehicle(vehicle);
  // The same driver may take the vehicle again; the loop below then ends the older shift. This is
  // the last refusal, so a failed sign-on leaves earlier shifts as they were.
  if (holder && holder.driver !== driver) {
    throw new Refusal(1, `${vehicle.registration} is in use by ${holder.driver.fullname}`);
  }
  // Both lookups are made before the first shift ends. They keep the rule of one shift for each
  // driver and phone, which Shifts.start does not check.
  for (const previous of [world.shifts.ofDriver(driver), world.shifts.onDevice(device.id)]) {
    if (previous) {
      endShift(world, previous);
      // The phone that is signing on gets no sign-off message, since that would contradict the
      // answer it is about to receive.
      if (previous.device !== device) {
        signOffByOffice(previous, 'You have signed on with another phone');
      }
    }
  }
  const shift: Shift = {
    driver,
    fleetID,
    vehicle,
    device,
    since: Date.now(),
    status: 0,
    sinBinUntil: 0,
    bookedOffByOffice: false,
    onStreetHire: false,
  };
  world.shifts.start(shift);
  device.forgetHeld();
  device.answer({
    id: 'SOR',
    body: {
      SRE: true,
      TN: vehicle.taxiNo,
      RVI: vehicle.trackingID,
      BN: driver.fullname,
      OMAV: world.switches.acknowledgementLevel,
    },
  });
  device.identify();
  sendConfig(world, shift);
  device.sendNow(world.queues.access());
  // Needs the shift to be started and its status to be 0. The sign-on frame may already ask for a
  // queue, so the positions are sent below only if no place came of it.
  follow(world, shift, frame);
  if (!world.queues.placeOf(shift)) {
    device.sendNow(world.queues.positions(shift));
  }
}

/** Knows a phone again on a new socket and brings it up to date. */
export function reconnect(world: World, device: Device, { body }: Frame): void {
  const shift = world.shifts.onDevice(device.id);
  // The phone must name both its own device and the taxi number of the shift; a shift on the
  // device alone is not enough.
  const known = shift && body['SN'] === device.id && asNumber(body['TN']) === shift.vehicle.taxiNo;
  if (!known) {
    device.answer({
      id: 'CSO',
      body: { REA: 'The control centre has no shift for this phone. Please sign on again', FJC: false },
    });
    return;
  }
  device.identify();
  device.sendNow(world.queues.access());
  device.sendNow(world.queues.positions(shift));
  world.jobs.remind(shift);
}

/**
 * Sends nothing to the phone.
 */
export function endShift(world: World, shift: Shift): void {
  world.queues.remove(shift);
  world.shifts.end(shift);
}

export function signOffByOffice(shift: Shift, reason: string, cancelJob = false): void {
  shift.device.send({ id: 'CSO', body: { REA: reason, FJC: cancelJob } });
}

export function sendConfig(world: World, shift: Shift): void {
  shift.device.send({ id: 'CFG', body: configOf(world, shift.device) });
}

function configOf({ queues, config }: World, { origin }: Device): Fields {
  const map = asText(config['GGLMPURL']);
  // Later entries win: config overrides the queue definitions, and a map address that starts with
  // a slash is replaced by one with the device's origin in front.
  return {
    ...queues.definitions(),
    ...config,
    ...(map.startsWith('/') ? { GGLMPURL: origin + map } : {}),
  };
}

function chooseVehicle(allowed: Vehicle[], { REG }: Fields): Vehicle {
  const registration = asText(REG);
  const vehicle = allowed.find((candidate) => candidate.registration === registration);
  if (!vehicle) {
    throw new Refusal(
      1,
      registration === ''
        ? 'No vehicle was given'
        : `The office has not allowed you to drive ${registration}`,
    );
  }
  return vehicle;
}
