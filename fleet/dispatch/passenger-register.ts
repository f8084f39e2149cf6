import { Refusal } from '../refusal.ts';
import { asList, asNumber, asText, type Fields } from '../values.ts';
import { JobError } from './job-book.ts';

const [present, absent] = [1, 2];

/**
 * The job with what the driver reports about its passengers, stop by stop from the first one on. Who was not picked up
 * does not get out either.
 */
export function withRegister(fields: Fields, { ADDAUD, PRNS }: Fields): Fields {
  const users = asList(ADDAUD).map(asNumber);
  const reasons = asList(PRNS).map(asText);
  const known = asList(fields['ADDAUD']).map(asNumber);
  if (users.length === 0 || users.length !== reasons.length || users.length > known.length) {
    throw new Refusal(JobError.registerSize);
  }
  if (users.some((user, index) => user !== known[index])) {
    throw new Refusal(JobError.registerUser);
  }
  const missing = new Map(users.flatMap((user, index) => (reasons[index] ? [[user, reasons[index]]] : [])));
  return {
    ...fields,
    ADDINS: known.map((user, index) => (missing.has(user) ? absent : index < users.length ? present : 0)),
    ADDNSR: known.map((user) => missing.get(user) ?? ''),
  };
}
