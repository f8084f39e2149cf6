/** The state of a driver's account. */
export const AccountStatus = { registered: 1, active: 2, locked: 3, blacklisted: 4 } as const;
export type AccountStatus = (typeof AccountStatus)[keyof typeof AccountStatus];

/** A driver's standing with a fleet. */
export const Membership = { active: 0, suspended: 1, left: 2, onboarding: 3 } as const;
export type Membership = (typeof Membership)[keyof typeof Membership];

export interface FleetRecord {
  readonly fleetID: number;
  readonly fleetName: string;
  readonly fleetSystemID: string;
  /** Ten letters with which a driver joins. */
  readonly inviteCode: string;
  /** Twelve characters that lock a shared phone to the fleet and its first vehicle. */
  readonly lockDownCode: string;
}

export interface Vehicle {
  readonly vehicleID: number;
  readonly fleetID: number;
  registration: string;
  make: string;
  model: string;
  colour: string;
  readonly despatchGroupID: number;
  /** The number by which the control centre calls it. */
  taxiNo: number;
  readonly trackingID: number;
}

export interface FleetMembership {
  readonly fleetID: number;
  membership: Membership;
  lastLogin: string;
  /** The vehicles that the fleet lets this driver drive. */
  vehicleIDs: number[];
  /** Short name of the authority that licenses the driver. */
  licenceAuthority?: string;
  /** Since when a new driver waits to be taken on, with everything handed in. */
  completeSince?: number;
}

export interface Driver {
  readonly driverUserID: number;
  phone: string;
  /** The number before a change that is not confirmed yet: until then it logs in, too. */
  confirmedPhone?: string;
  password: string;
  status: AccountStatus;
  fullname: string;
  email: string;
  dob: string;
  address: string;
  postcode: string;
  homeTelNo: string;
  mugshot: string;
  nextOfKin?: unknown;
  disabilities?: string;
  latitude?: number;
  longitude?: number;
  fleets: FleetMembership[];
}

export const fleetSeeds: readonly FleetRecord[] = [
  {
    fleetID: 101,
    fleetName: 'City Cars',
    fleetSystemID: 'CITY',
    inviteCode: 'JOINCITYCA',
    lockDownCode: 'CITYCARS0001',
  },
  {
    fleetID: 102,
    fleetName: 'Harbour Taxis',
    fleetSystemID: 'HARB',
    inviteCode: 'JOINHARBOU',
    lockDownCode: 'HARBOUR00001',
  },
  {
    fleetID: 103,
    fleetName: 'Swift Couriers',
    fleetSystemID: 'SWFT',
    inviteCode: 'JOINSWIFTC',
    lockDownCode: 'SWIFTVAN0001',
  },
];

const vehicle = (
  vehicleID: number,
  fleetID: number,
  registration: string,
  make: string,
  model: string,
  colour: string,
  taxiNo: number,
): Vehicle => ({
  vehicleID,
  fleetID,
  registration,
  make,
  model,
  colour,
  despatchGroupID: fleetID - 100,
  taxiNo,
  trackingID: 7000 + taxiNo,
});

export const vehicleSeeds: readonly Vehicle[] = [
  vehicle(201, 101, 'AB12 CDE', 'Skoda', 'Octavia', 'Silver', 12),
  vehicle(202, 101, 'FG34 HJK', 'Toyota', 'Prius', 'Black', 34),
  vehicle(203, 101, 'LM56 NPR', 'Ford', 'Tourneo', 'White', 56),
  vehicle(204, 102, 'ST78 UVW', 'Mercedes-Benz', 'E-Class', 'Black', 78),
  vehicle(205, 103, 'XY90 ZAB', 'Volkswagen', 'Caddy', 'Yellow', 90),
];

const driver = (
  driverUserID: number,
  phone: string,
  password: string,
  fullname: string,
  fleets: FleetMembership[],
): Driver => ({
  driverUserID,
  phone,
  password,
  status: AccountStatus.active,
  fullname,
  email: `${fullname.toLowerCase().replace(' ', '.')}@example.com`,
  dob: '1986-04-12',
  address: '5 Orchard Close',
  postcode: 'AB3 4TR',
  homeTelNo: '01632 960001',
  mugshot: '',
  fleets,
});

const member = (fleetID: number, lastLogin: string, ...vehicleIDs: number[]): FleetMembership => ({
  fleetID,
  membership: Membership.active,
  lastLogin,
  vehicleIDs,
});

/** The drivers that anybody may log in as: one fleet and one vehicle, three fleets, no fleet. */
export const driverSeeds: readonly Driver[] = [
  driver(1, '07700900001', 'driver1', 'Alex Morgan', [member(101, '2026-01-05T07:58:00Z', 201)]),
  driver(2, '07700900002', 'driver2', 'Robin Taylor', [
    member(101, '2026-01-04T16:20:00Z', 202, 203),
    member(102, '2026-01-05T06:31:00Z', 204),
    member(103, '2025-12-19T09:02:00Z', 205),
  ]),
  driver(3, '07700900003', 'driver3', 'Sam Price', []),
];

/** Whether a driver has a past with the fleet: whoever signs up in the demo has none. */
export function isEstablished(driverUserID: number): boolean {
  return driverSeeds.some((driver) => driver.driverUserID === driverUserID && driver.fleets.length > 0);
}
