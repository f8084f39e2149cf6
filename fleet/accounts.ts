import {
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
  readonly drivers: Driver[] = structuredClone([...driverSeeds]);
  readonly fleets: readonly FleetRecord[] = fleetSeeds;
  readonly vehicles: Vehicle[] = structuredClone([...vehicleSeeds]);

  driverById(driverUserID: unknown): Driver | undefined {
    return this.drivers.find((driver) => String(driver.driverUserID) === String(driverUserID));
  }

  /** By phone number, however it is written, or by e-mail address. */
  driverByLogin(login: string): Driver | undefined {
    const phone = plainPhone(login);
    const email = login.trim().toLowerCase();
    return this.drivers.find(
      (driver) =>
        (phone !== '' && plainPhone(driver.phone) === phone) ||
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
    const allowed = this.membership(driver, fleetID)?.vehicleIDs ?? [];
    return this.vehicles.filter((vehicle) => allowed.includes(vehicle.vehicleID));
  }

  add(driver: Omit<Driver, 'driverUserID'>): Driver {
    const driverUserID = Math.max(...this.drivers.map((other) => other.driverUserID)) + 1;
    const added = { driverUserID, ...driver };
    this.drivers.push(added);
    return added;
  }

  remove(driver: Driver): void {
    this.drivers.splice(this.drivers.indexOf(driver), 1);
  }
}

/** 07700 900001, +44 7700 900001 and 0044 7700 900001 are one number. */
function plainPhone(phone: string): string {
  return phone.includes('@') ? '' : phone.replace(/\D/g, '').replace(/^(00)?44(?=7)/, '0');
}
