import { Decimal } from 'decimal.js';

import { ChargeRounding, ChargeRoundingRule } from '../../jobs/model/charge';

/** A stretch of quantity and what it costs. */
interface FormulaSegment {
  /** Amount for each time that the segment applies. */
  readonly delta: number;
  /** Quantity that one time covers; 0 covers any quantity. */
  readonly range: number;
  /** Amount for each unit of quantity. */
  readonly gradient: number;
  /** How often the segment applies at most. */
  readonly repeat: number;
}

/** How the fleet's country writes numbers, and what it puts between them. */
export interface FormulaFormat {
  readonly decimalSeparator: '.' | ',';
  readonly fieldSeparator: ',' | ')';
}

/** What a segment without a range covers. */
const UNBOUNDED = 1_000_000_000;

const roundingModes: Partial<Record<ChargeRounding, Decimal.Rounding>> = {
  [ChargeRounding.ROUND]: Decimal.ROUND_HALF_UP,
  [ChargeRounding.CEILING]: Decimal.ROUND_CEIL,
  [ChargeRounding.FLOOR]: Decimal.ROUND_FLOOR,
};

/** Rounds to a multiple of the interval; half an interval goes away from zero. */
export function round(value: Decimal.Value, rule: ChargeRoundingRule | undefined): number {
  const mode = rule && roundingModes[rule.type];
  const exact = new Decimal(value);
  // Adding 0 takes the sign off a zero, which would show as a minus before the amount.
  return (
    (mode === undefined || !rule?.interval ? exact : exact.toNearest(rule.interval, mode)).toNumber() + 0
  );
}

/** What a quantity costs. Without a formula it is the amount itself; what no segment covers costs nothing. */
export function execFormula(
  formula: string | undefined,
  quantity: number,
  format: FormulaFormat,
  reportMalformed: (rest: string) => void,
): number {
  const segments = parseFormula(formula ?? '', format, reportMalformed);
  let remaining = new Decimal(quantity).toDecimalPlaces(4, Decimal.ROUND_HALF_UP);
  if (segments.length === 0) {
    return remaining.toNumber();
  }
  if (remaining.isZero()) {
    return segments[0].delta;
  }
  let total = new Decimal(0);
  for (const { delta, range, gradient, repeat } of segments) {
    if (remaining.lte(0.00005)) {
      break;
    }
    const times = range && repeat > 1 ? Math.min(repeat, remaining.div(range).ceil().toNumber()) : 1;
    const used = Decimal.min(remaining, new Decimal(range || UNBOUNDED).times(times));
    total = total.plus(new Decimal(delta).times(times)).plus(used.times(gradient));
    remaining = remaining.minus(used);
  }
  return total.toNumber();
}

/**
 * Segments end with "/" and have up to three fields, for delta, range and gradient. How often a segment applies
 * stands after its "/": a number and "*", or "*" alone for any number of times.
 */
function parseFormula(
  formula: string,
  format: FormulaFormat,
  reportMalformed: (rest: string) => void,
): FormulaSegment[] {
  const segments: FormulaSegment[] = [];
  let rest = formula.trimStart();
  while (rest) {
    const [text] = rest.split('/', 1);
    rest = rest.slice(text.length + 1).trimStart();
    const [marker, times] = /^([\d-]*)\*/.exec(rest) ?? ['', '1'];
    rest = rest.slice(marker.length).trimStart();
    const [delta, range, gradient] = readFields(text, format, reportMalformed);
    segments.push({ delta, range, gradient, repeat: Math.max(1, Number(times) || Infinity) });
  }
  return segments;
}

/** A missing field is 0. What is neither a number nor a separator makes its field and those after it 0. */
function readFields(
  segment: string,
  { decimalSeparator, fieldSeparator }: FormulaFormat,
  reportMalformed: (rest: string) => void,
): [number, number, number] {
  const fields: [number, number, number] = [0, 0, 0];
  let rest = segment.trimStart();
  for (let index = 0; index < fields.length && rest; index++) {
    const [run] = (decimalSeparator === ',' ? /^[-\d,]*/ : /^[-\d.]*/).exec(rest) ?? [''];
    rest = rest.slice(run.length);
    if (rest && !rest.startsWith(fieldSeparator)) {
      reportMalformed(rest);
      break;
    }
    fields[index] = Number(run.replace(decimalSeparator, '.')) || 0;
    rest = rest.slice(1).trimStart();
  }
  return fields;
}
