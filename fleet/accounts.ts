/*
 * Keeps the drivers, fleets and vehicles of the demo in memory and answers who may work for which
 * fleet with which vehicle. A driver holds a list of memberships, and each membership holds the
 * IDs of the vehicles allowed there, so a vehicle is reached through the membership and not
 * through the driver. Lookups hand out the stored objects themselves, and a change made to one is
 * seen by the next lookup.
 */
import {
  Membership,
  driverSeeds,
  fleetSeeds,
  vehicleSeeds,
  type Driver,
  type FleetMembership,
  type FleetRecord,
  type Vehicle,
} from './data/accounts.ts';

/** Who drives what for whom. */
export class Accounts {
  /**
   * Deep copies, so that changes to drivers and their memberships stay within this instance and a
   * new one starts from the seeds again. Fleets are shared, as they are only read here.
   */
  readonly drivers: Driver[] = structuredClone([...driverSeeds]);
  readonly fleets: readonly FleetRecord[] = fleetSeeds;
  readonly vehicles: Vehicle[] = structuredClone([...vehicleSeeds]);

  driverById(driverUserID: unknown): Driver | undefined {
    // Compared as text, so 2 and "2" find the same driver.
    return this.drivers.find((driver) => String(driver.driverUserID) === String(driverUserID));
  }

  /** By phone number, however it is written, or by e-mail address. */
  driverByLogin(login: string): Driver | undefined {
    const phone = plainPhone(login);
    const email = login.trim().toLowerCase();
    // The checks for empty text matter: an e-mail address gives an empty phone, which would
    // otherwise match any driver without a confirmed number.
    return this.drivers.find(
      (driver) =>
        (phone !== '' && [driver.phone, driver.confirmedPhone ?? ''].map(plainPhone).includes(phone)) ||
        (email !== '' && driver.email.toLowerCase() === email),
    );
  }

  fleet(fleetID: unknown): FleetRecord | undefined {
    return this.fleets.find((fleet) => String(fleet.fleetID) === String(fleetID));
  }

  membership(driver: Driver, fleetID: number | undefined): FleetMembership | undefined {
    return driver.fleets.find((membership) => membership.fleetID === fleetID);
  }

  vehiclesOf(driver: Driver, fleetID: number | undefined): Vehicle[] {
    // Without a membership in this fleet the list is empty, even if the driver has vehicles in
    // another.
    const allowed = this.membership(driver, fleetID)?.vehicleIDs ?? [];
    return this.vehicles.filter((vehicle) => allowed.includes(vehicle.vehicleID));
  }

  /** Whoever is invited can work at once, with a vehicle of the fleet; others are taken on step by step. */
  join(driver: Driver, fleetID: number, isInvited: boolean): FleetMembership {
    const membership: FleetMembership = {
      fleetID,
      membership: isInvited ? Membership.active : Membership.onboarding,
      lastLogin: new Date().toISOString(),
      vehicleIDs: [],
    };
    driver.fleets.push(membership);
    if (isInvited) {
      // With 6 drivers this gives JN26 CAB.
      const registration = `JN${this.drivers.length + 20} CAB`;
      this.addVehicle(membership, { registration, make: 'Kia', model: 'Niro', colour: 'White' });
    }
    return membership;
  }

  /** A vehicle for this driver alone. */
  addVehicle(
    membership: FleetMembership,
    details: Pick<Vehicle, 'registration' | 'make' | 'model' | 'colour'>,
  ): Vehicle {
    const vehicleID = Math.max(...this.vehicles.map((vehicle) => vehicle.vehicleID)) + 1;
    const { fleetID } = membership;
    // For fleet 101 and vehicle 12 this gives despatch group 1, taxi number 12 and tracking ID
    // 7012.
    const numbers = { despatchGroupID: fleetID - 100, taxiNo: vehicleID, trackingID: 7000 + vehicleID };
    const vehicle = { vehicleID, fleetID, ...details, ...numbers };
    this.vehicles.push(vehicle);
    membership.vehicleIDs.push(vehicleID);
    return vehicle;
  }

  add(driver: Omit<Driver, 'driverUserID'>): Driver {
    // One above the highest ID and not the length of the list, which falls short of it once a
    // driver has been removed.
    const driverUserID = Math.max(...this.drivers.map((other) => other.driverUserID)) + 1;
    const added = { driverUserID, ...driver };
    this.drivers.push(added);
    return added;
  }

  remove(driver: Driver): void {
    // Goes by identity: the driver must be the object from the list, not a copy.
    this.drivers.splice(this.drivers.indexOf(driver), 1);
  }
}

/** 07700 900001, +44 7700 900001 and 0044 7700 900001 are one number. */
function plainPhone(phone: string): string {
  // "+44 7700 900001" becomes 447700900001 and then 07700900001. The lookahead leaves the 7 in
  // place, and an e-mail address gives empty text, whatever digits it has.
  return phone.includes('@') ? '' : phone.replace(/\D/g, '').replace(/^(00)?44(?=7)/, '0');
}
