/**
 * Gives the record those of its own fields for which the other one has a value; fields that it does not know are
 * left out, so that a reply from outside can bring nothing else in.
 */
export function takeFields<T extends object>(record: T, from: { [Field in keyof T]?: T[Field] | null }): T {
  for (const field of Object.keys(record) as (keyof T)[]) {
    record[field] = from[field] ?? record[field];
  }
  return record;
}
