/*
 * Translates between the stored driver and the record the app knows, where the phone is called
 * `mobileTelNo` and the date of birth has the month first. `detailsOf` turns 1980-05-17 into
 * 05/17/1980, and `changeDetails` turns it back.
 */
import { AccountStatus, type Driver } from '../data/accounts.ts';
import { Refusal } from '../refusal.ts';
import { asText, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { ManagementResult } from './management-results.ts';

/** The personal record as the app reads and writes it. */
export function detailsOf(driver: Driver): Fields {
  const { fullname, email, address, postcode, homeTelNo, phone, mugshot, nextOfKin } = driver;
  // The administration has the same date as ISO text.
  const dob = driver.dob.replace(/^(\d{4})-(\d\d)-(\d\d).*/, '$2/$3/$1');
  return { fullname, email, dob, address, postcode, homeTelNo, mobileTelNo: phone, mugshot, nextOfKin };
}

/** Takes over the members that are given. */
export function changeDetails(world: World, driver: Driver, details: Fields): void {
  const { mobileTelNo, ...others } = details;
  // A login that nobody has falls back to this driver, so it counts as free, just like the
  // driver's own.
  const isTaken = (login: unknown): boolean =>
    (world.accounts.driverByLogin(asText(login)) ?? driver) !== driver;
  // Both checks come before the first assignment, so a refusal leaves the record unchanged.
  if (isTaken(mobileTelNo)) {
    throw new Refusal(ManagementResult.changedPhoneTaken, 'Phone already taken');
  }
  if (isTaken(others['email'])) {
    throw new Refusal(ManagementResult.changedEmailTaken, 'E-mail already taken');
  }
  if (mobileTelNo !== undefined && mobileTelNo !== driver.phone) {
    // A second change before confirmation finds the status no longer active and so keeps the last
    // confirmed number.
    if (driver.status === AccountStatus.active) {
      driver.confirmedPhone = driver.phone;
    }
    driver.phone = asText(mobileTelNo);
    driver.status = AccountStatus.registered;
  }
  if (others['dob'] !== undefined) {
    // Text in another form is stored unchanged.
    driver.dob = asText(others['dob']).replace(/^(\d\d)\/(\d\d)\/(\d{4})$/, '$3-$1-$2');
  }
  for (const key of ['fullname', 'email', 'address', 'postcode', 'homeTelNo', 'mugshot'] as const) {
    if (others[key] !== undefined) {
      driver[key] = asText(others[key]);
    }
  }
  if (others['nextOfKin'] !== undefined) {
    driver.nextOfKin = others['nextOfKin'];
  }
}
