import { WireValue } from './msg';

/*
 * How the server writes settings. Most switches are the text "Y" or "N"; newer ones are on with any value that
 * is not empty, and a number may come as text. Each reader names the rule that its setting follows.
 */

/** Only the exact text "Y" says yes. */
export function isYes(value: WireValue): boolean {
  return value === 'Y';
}

/** Only the exact text "N" says no; an absent setting doesn't. */
export function isNo(value: WireValue): boolean {
  return value === 'N';
}

/** Any value but false, null, 0 and the empty text; so the text "N" counts as on. */
export function isOn(value: WireValue): boolean {
  return Boolean(value);
}

/** Signs, digits, point and exponent: keeps out the hexadecimal and infinite numbers that `Number` reads too. */
const decimal = /^[-+.\de]*$/i;

/** A number, or the number that a decimal text spells; empty text and null are 0, anything else NaN. */
export function toNumber(value: WireValue): number {
  if (typeof value === 'number') {
    return value;
  }
  if (typeof value === 'string') {
    const text = value.trim();
    return decimal.test(text) ? Number(text) : NaN;
  }
  return value === null ? 0 : NaN;
}

/** Eleven days. Two of these can be added before a timer, which counts milliseconds in 32 bits, would run out at once. */
const longestTime = 1_000_000;

/** As `toNumber`, for seconds that a timer is to count: an office that means "never" may send any number. */
export function toSeconds(value: WireValue): number {
  return Math.min(toNumber(value), longestTime);
}

/** As `toNumber`, with 0 for what is no number. */
export function toNumberOr0(value: WireValue): number {
  return toNumber(value) || 0;
}

/** A text as sent, a number as its text; nothing for anything else. */
export function toText(value: WireValue): string | undefined {
  return typeof value === 'number' ? String(value) : typeof value === 'string' ? value : undefined;
}

/** As `toText`, with nothing for blanks alone. */
export function toFilledText(value: WireValue): string | undefined {
  const text = toText(value);
  return text?.trim() ? text : undefined;
}

/** A list as sent, a single value as a list of one, and an empty list where nothing is set. */
export function toList(value: WireValue): readonly WireValue[] {
  return Array.isArray(value) ? (value as readonly WireValue[]) : value ? [value] : [];
}

/** As `toList`, without what is no text. */
export function toTexts(value: WireValue): string[] {
  return toList(value).filter((item) => typeof item === 'string');
}

/** As `toTexts`, without blanks: nobody can choose one. */
export function toFilledTexts(value: WireValue): string[] {
  return toTexts(value).filter((text) => text.trim());
}
