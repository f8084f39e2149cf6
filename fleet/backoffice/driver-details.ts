import type { Driver } from '../data/accounts.ts';
import { Refusal } from '../refusal.ts';
import { asText, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import { ManagementResult } from './management-results.ts';

/** The personal record as the app reads and writes it. */
export function detailsOf(driver: Driver): Fields {
  const { fullname, email, dob, address, postcode, homeTelNo, phone, mugshot, nextOfKin } = driver;
  return { fullname, email, dob, address, postcode, homeTelNo, mobileTelNo: phone, mugshot, nextOfKin };
}

/** Takes over the members that are given. */
export function changeDetails(world: World, driver: Driver, details: Fields): void {
  const { mobileTelNo, ...others } = details;
  const owner = (login: unknown): Driver | undefined => world.accounts.driverByLogin(asText(login));
  if (mobileTelNo !== undefined) {
    if ((owner(mobileTelNo) ?? driver) !== driver) {
      throw new Refusal(ManagementResult.changedPhoneTaken, 'Phone already taken');
    }
    driver.phone = asText(mobileTelNo);
  }
  if (asText(others['email']) !== '' && (owner(others['email']) ?? driver) !== driver) {
    throw new Refusal(ManagementResult.changedEmailTaken, 'E-mail already taken');
  }
  for (const key of ['fullname', 'email', 'dob', 'address', 'postcode', 'homeTelNo', 'mugshot'] as const) {
    if (others[key] !== undefined) {
      driver[key] = asText(others[key]);
    }
  }
  if (others['nextOfKin'] !== undefined) {
    driver.nextOfKin = others['nextOfKin'];
  }
}
