/** One record for each driver, by user id, and fleet, by fleet id. */
export type PerDriverAndFleet<T> = Readonly<Record<string, Readonly<Record<string, T>>>>;

/** By their ids. */
export type DriverAndFleet = readonly [driver: number, fleet: number];

/** Whether a record is this driver's. One from a phone without a login may have no owner. */
export function isOwn(
  { owner }: { readonly owner?: readonly number[] },
  driver: DriverAndFleet | null,
): boolean {
  return !owner || owner.every((id, index) => id === driver?.[index]);
}

/** Null also without an owner, and for what is no record, such as a text. */
export function recordOf<T extends object>(
  all: PerDriverAndFleet<T> | null,
  owner: DriverAndFleet | null,
): T | null {
  const record: unknown = owner && all?.[owner[0]]?.[owner[1]];
  return typeof record === 'object' ? (record as T | null) : null;
}

/** Null takes the record away, and leaves nothing of a driver who has no other. */
export function withRecord<T extends object>(
  all: PerDriverAndFleet<T> | null,
  [driver, fleet]: DriverAndFleet,
  record: T | null,
): PerDriverAndFleet<T> {
  const drivers: Record<string, PerDriverAndFleet<T>[string]> = { ...all };
  const own: Record<string, T> = { ...all?.[driver] };
  if (record) {
    own[fleet] = record;
  } else {
    delete own[fleet];
  }
  if (Object.keys(own).length > 0) {
    drivers[driver] = own;
  } else {
    delete drivers[driver];
  }
  return drivers;
}
