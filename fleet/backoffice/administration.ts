/*
 * Serves the administration verbs with which a driver fills in personal details, vehicles and
 * documents until the fleet takes the driver on. The verbs change the shared accounts and then
 * build their reply from them, with the open and finished tasks worked out anew each time. No
 * timer approves anybody: building the driver's reply is what checks the tasks and, after a set
 * delay, makes the membership active. A small registry for looking up vehicles shares the same
 * refusals and result format.
 */
import { documentTypes, type StoredDocument } from './document-seeds.ts';
import { documentLists } from './documents.ts';
import { Membership, type Driver, type FleetMembership, type Vehicle } from '../data/accounts.ts';
import { Refusal } from '../refusal.ts';
import { asNumber, asText, isFields, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { codeAndText, type Service, type Session } from './service.ts';

const common = {
  unknownVerb: new Refusal(1, 'Unknown verb'),
  badRequest: new Refusal(3, 'Bad request'),
  noSession: new Refusal(2, 'No valid session'),
  results: codeAndText,
};
const unknownVehicle = new Refusal(4, 'Unknown vehicle');

/** The fleet's administration, through which a new driver is taken on. */
export function administration(world: World): Service {
  // The documents are kept per driver and fleet; 0 stands in when the session has no fleet.
  const documentsOf = ({ driver, fleet }: Session, vehicleID?: number): Fields =>
    documentLists(world.portal.of(driver.driverUserID, fleet?.fleetID ?? 0).documents, vehicleID);

  const vehicleFields = (session: Session, vehicle: Vehicle): Fields => ({
    VehicleId: vehicle.vehicleID,
    registrationNumber: vehicle.registration,
    make: vehicle.make,
    model: vehicle.model,
    colour: vehicle.colour,
    onboarding: {
      tasks: { make: vehicle.make !== '', model: vehicle.model !== '', colour: vehicle.colour !== '' },
    },
    ...documentsOf(session, vehicle.vehicleID),
  });

  // More than a read: for a driver who is being taken on, it may start, reset or end the wait for
  // approval.
  const driverFields = (session: Session): Fields => {
    const { driver, fleet } = session;
    const { documents } = world.portal.of(driver.driverUserID, fleet?.fleetID ?? 0);
    const vehicles = world.accounts.vehiclesOf(driver, fleet?.fleetID);
    const tasks = tasksOf(driver, fleet?.licenceAuthority, vehicles, documents);
    // Comes before the reply is built, so that the reply which completes the approval already says
    // active.
    if (fleet?.membership === Membership.onboarding) {
      // Besides the tasks, at least one vehicle needs make, model and colour. This condition is
      // not among the tasks the phone is told of.
      takeOn(fleet, [...Object.values(tasks), vehicles.some(isDescribed)].every(Boolean));
    }
    return {
      driverId: driver.driverUserID,
      fullName: driver.fullname,
      email: driver.email,
      dob: driver.dob,
      mugshot: driver.mugshot,
      membership: fleet?.membership ?? Membership.active,
      licenceAuthority: fleet?.licenceAuthority,
      disabilities: driver.disabilities,
      homeAddressObj: {
        address: driver.address,
        postcode: driver.postcode,
        latitude: driver.latitude ?? null,
        longitude: driver.longitude ?? null,
      },
      homeNumber: driver.homeTelNo,
      mobileNumber: driver.phone,
      nextOfKinObj: driver.nextOfKin,
      onboarding: { tasks },
      documentOwnerVehiclesEx: vehicles.map((vehicle) => vehicleFields(session, vehicle)),
      ...documentsOf(session),
    };
  };

  const takeOn = (membership: FleetMembership, isComplete: boolean): void => {
    // Keeps the moment at which everything was first complete. If something goes missing again,
    // the moment is cleared and the wait starts over.
    membership.completeSince = isComplete ? (membership.completeSince ?? Date.now()) : undefined;
    // Without a moment, the time passed comes to minus infinity and never reaches the delay. With
    // a delay of 5 seconds, a request 3 seconds after completion changes nothing, and one after 6
    // seconds approves.
    const { completeSince = Infinity } = membership;
    if (Date.now() - completeSince >= world.switches.approveAfterSeconds * 1000) {
      membership.membership = Membership.active;
    }
  };

  // Searches only the vehicles this driver may use in the session's fleet, so one of another
  // driver is as unknown as one that does not exist. The ID has to be a number, as the comparison
  // is strict.
  const find = (session: Session, vehicleID: unknown): Vehicle => {
    const vehicle = world.accounts
      .vehiclesOf(session.driver, session.fleet?.fleetID)
      .find((candidate) => candidate.vehicleID === vehicleID);
    if (!vehicle) {
      throw unknownVehicle;
    }
    return vehicle;
  };

  return {
    ...common,
    needsFleet: true,
    verbs: {
      getDriver: (_, session) => ({
        googleAddressSearch: false,
        driver: driverFields(session),
      }),
      updateDriver: ({ body }, session) => {
        const changes = isFields(body['driver']) ? body['driver'] : {};
        const address = isFields(changes['homeAddressObj']) ? changes['homeAddressObj'] : {};
        const set = (
          key: 'fullname' | 'email' | 'dob' | 'mugshot' | 'address' | 'postcode' | 'disabilities',
          value: unknown,
        ) => {
          // A field that was left out stays as it is, while empty text is stored and reopens the
          // task that belongs to it.
          if (value !== undefined) {
            session.driver[key] = asText(value);
          }
        };
        set('fullname', changes['fullName']);
        set('email', changes['email']);
        set('dob', changes['dob']);
        set('mugshot', changes['mugshot']);
        set('address', address['address']);
        set('postcode', address['postcode']);
        set('disabilities', changes['disabilities']);
        // The position follows the address object even when that brings no coordinates, so an old
        // position does not stay with a new address.
        if (changes['homeAddressObj'] !== undefined) {
          session.driver.latitude = asNumber(address['latitude']);
          session.driver.longitude = asNumber(address['longitude']);
        }
        if (changes['nextOfKinObj'] !== undefined) {
          session.driver.nextOfKin = changes['nextOfKinObj'];
        }
        if (session.fleet && changes['licenceAuthority'] !== undefined) {
          session.fleet.licenceAuthority = asText(changes['licenceAuthority']);
        }
        return { driver: driverFields(session) };
      },
      vehicleOnboardCreate: ({ body }, session) => {
        if (!session.fleet) {
          throw common.noSession;
        }
        // Only the registration is known yet. The empty fields show as open tasks until
        // `updateVehicle` fills them.
        const vehicle = world.accounts.addVehicle(session.fleet, {
          registration: asText(body['registrationNumber']),
          make: '',
          model: '',
          colour: '',
        });
        return { vehicle: vehicleFields(session, vehicle) };
      },
      updateVehicle: ({ body }, session) => {
        const changes = isFields(body['vehicle']) ? body['vehicle'] : {};
        const vehicle = find(session, changes['VehicleId']);
        // Unlike `updateDriver`, this overwrites all three, so the caller has to send those that
        // did not change as well.
        vehicle.make = asText(changes['make']);
        vehicle.model = asText(changes['model']);
        vehicle.colour = asText(changes['colour']);
        return {};
      },
      getVehicle: ({ body }, session) => ({
        vehicle: vehicleFields(session, find(session, body['VehicleId'])),
      }),
      // The picture goes back at the size it came in.
      driverMugshotRescale: ({ body }) => ({ mugshot: body['mugshot'] }),
      listLicenceAuthority: () => ({
        licenceAuthorities: [
          { shortName: 'NBC', fullName: 'Northbridge Council' },
          { shortName: 'HDC', fullName: 'Harbour District Council' },
        ],
      }),
      listDriverDocumentTemplates: () => ({ templates: templates(false) }),
      listVehicleDocumentTemplates: () => ({ templates: templates(true) }),
    },
  };
}

/** Looks vehicles up by their registration. */
export const vehicleRegistry: Service = {
  ...common,
  verbs: {
    // Any registration finds the same car; only the registration itself is taken from the request,
    // in capitals.
    search: ({ body }) => ({
      reg: asText(body['reg']).toUpperCase(),
      make: 'Skoda',
      model: 'Superb',
      colour: 'Blue',
    }),
  },
};

const isDescribed = ({ make, model, colour }: Vehicle): boolean => !!(make && model && colour);

/** What a driver has given the fleet of all that it asks for. */
function tasksOf(
  driver: Driver,
  licenceAuthority: string | undefined,
  vehicles: readonly Vehicle[],
  documents: readonly StoredDocument[],
): Fields {
  // Every document type of this kind needs a stored document with its name and this vehicle's ID.
  // The driver's own documents are looked up under vehicle 0.
  const hasAll = (isVehicle: boolean, vehicleID: number): boolean =>
    documentTypes
      .filter((type) => type.isVehicle === isVehicle)
      .every(({ name }) =>
        documents.some((document) => document.name === name && document.vehicleID === vehicleID),
      );
  return {
    fullName: driver.fullname !== '',
    dob: driver.dob !== '',
    email: driver.email !== '',
    mugshot: driver.mugshot !== '',
    homeAddress: driver.address !== '',
    licenceAuthority: !!licenceAuthority,
    driverDocs: hasAll(false, 0),
    vehicleDocs: vehicles.length > 0 && vehicles.every(({ vehicleID }) => hasAll(true, vehicleID)),
  };
}

/**
 * Every type is mandatory here; whether a value or an expiry date must be given too depends on the
 * type.
 */
function templates(isVehicle: boolean): Fields[] {
  return documentTypes
    .filter((type) => type.isVehicle === isVehicle)
    .map((type) => ({
      type: type.type,
      docTypeID: type.type,
      name: type.name,
      docMandatory: true,
      docValueMandatory: type.manValue,
      startDateMandatory: false,
      timeInStartDate: false,
      expiryDateMandatory: type.manExpiry,
      trackExpiryDefault: type.manExpiry,
      timeInExpiryDate: false,
    }));
}
