import type { Driver, Vehicle } from '../data/accounts.ts';
import type { Position } from '../data/places.ts';
import type { Device } from './device.ts';

/** A driver who is signed on: with which vehicle, on which phone, and how things stand. */
export interface Shift {
  readonly driver: Driver;
  readonly fleetID: number;
  readonly vehicle: Vehicle;
  readonly device: Device;
  readonly since: number;
  /** The status bits as the phone sent them last. */
  status: number;
  position?: Position;
  /** The place that the driver gave up for a job or a break. */
  formerPlace?: { readonly queue: number; readonly position: number };
  /** Epoch milliseconds; 0 while not in the sin bin. */
  sinBinUntil: number;
  goingHomeAt?: number;
  /** The control centre has booked the driver off, and the phone does not show it yet. */
  bookedOffByOffice: boolean;
  /** A passenger from the street is on board and the fleet has no job for it yet. */
  onStreetHire: boolean;
}

/** Who is signed on. A driver, a vehicle and a phone are each in one shift at most. */
export class Shifts {
  private shifts: Shift[] = [];
  private readonly started: Shift[] = [];

  get all(): readonly Shift[] {
    return this.shifts;
  }

  onDevice(deviceID: string): Shift | undefined {
    return this.shifts.find((shift) => shift.device.id === deviceID);
  }

  ofDriver(driver: Driver): Shift | undefined {
    return this.shifts.find((shift) => shift.driver === driver);
  }

  withVehicle(vehicle: Vehicle): Shift | undefined {
    return this.shifts.find((shift) => shift.vehicle === vehicle);
  }

  /** When the driver first signed on from a time on, if at all. */
  firstSince(driverUserID: number, time: number): number | undefined {
    return this.started.find(({ driver, since }) => driver.driverUserID === driverUserID && since >= time)
      ?.since;
  }

  start(shift: Shift): void {
    this.shifts.push(shift);
    this.started.push(shift);
  }

  end(shift: Shift): void {
    this.shifts = this.shifts.filter((other) => other !== shift);
  }
}

export function inSinBin(shift: Shift): boolean {
  return shift.sinBinUntil > Date.now();
}
