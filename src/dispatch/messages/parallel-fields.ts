import { WireValue } from './msg';
import { toNumber } from './settings';

type Element<Value> = Value extends readonly (infer Item)[] ? Item : Value;

type Records = readonly object[] | null | undefined;

/** Of each field the value that belongs to one element. */
type Aligned<Fields> = { [Name in keyof Fields]: NonNullable<Element<Fields[Name]>> | undefined };

/**
 * A message about several things (queues, stops, movements, passengers) has one list for each field, and what
 * stands at one index belongs together. A single value stands for every index. Only undefined and null count as
 * absent: 0, false and the empty text are values.
 */
export const ParallelFields = {
  /** One record for each index; as many as the longest list has elements, unless a length is given. */
  align<Fields extends object>(fields: Fields, length?: number): Aligned<Fields>[] {
    const entries: [string, unknown][] = Object.entries(fields);
    const count = length ?? Math.max(0, ...entries.map(([, value]) => lengthOf(value)));
    return Array.from(
      { length: count },
      (_, index) =>
        Object.fromEntries(
          entries.map(([name, value]) => [name, (Array.isArray(value) ? value[index] : value) ?? undefined]),
        ) as Aligned<Fields>,
    );
  },

  /** Reads numbers that may have come as texts, in a list or alone; a text that is no number gives NaN. */
  forceNumeric(value: WireValue): number | undefined | readonly (number | undefined)[] {
    return Array.isArray(value) ? (value as readonly WireValue[]).map(numberIn) : numberIn(value);
  },

  /**
   * The runs between the separators. A run can be empty, so that each keeps its place: the second movement's
   * charges are the second run even when the first movement has none.
   */
  split<Item>(list: readonly Item[], isSeparator: (item: Item) => boolean): Item[][] {
    if (list.length === 0) {
      return [];
    }
    const runs: Item[][] = [[]];
    for (const item of list) {
      if (isSeparator(item)) {
        runs.push([]);
      } else {
        runs[runs.length - 1].push(item);
      }
    }
    return runs;
  },

  /** Whether two lists hold the same records: each field of each record identical. */
  shallowCompare(a: Records, b: Records): boolean {
    return (
      a === b || (!!a && !!b && a.length === b.length && a.every((item, index) => isSame(item, b[index])))
    );
  },
};

function lengthOf(value: unknown): number {
  return Array.isArray(value) ? value.length : value == null ? 0 : 1;
}

function numberIn(value: WireValue): number | undefined {
  return value == null ? undefined : toNumber(value);
}

function isSame(a: object, b: object): boolean {
  const fields = Object.entries(a);
  const others = b as Record<string, unknown>;
  return (
    fields.length === Object.keys(b).length &&
    fields.every(([name, value]) => Object.hasOwn(b, name) && Object.is(value, others[name]))
  );
}
