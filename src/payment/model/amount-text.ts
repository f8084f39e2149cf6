import { isCurrencySymbol } from '../../backoffice/currency';
import { formatMoney } from '../../jobs/model/money';
import { appLocale } from '../../ui/app-locale';

/** "1,250", and "1.250,50" as drivers from elsewhere write it. A point without a comma is always the decimal one. */
const thousands = /^[1-9]\d{0,2}(?:(?:,\d{3})+(?![\d,])|(?:\.\d{3})+(?=,))/;

/**
 * Reads an amount as drivers type it: with a comma or a point, whichever the keyboard has. Nothing is 0; what is no
 * amount is NaN.
 */
export function readAmount(text: string): number {
  const number = text
    .replaceAll(/\s/g, '')
    .replace(thousands, (digits) => digits.replaceAll(/\D/g, ''))
    .replace(',', '.');
  return /^\d*\.?\d*$/.test(number) ? Number(number) : NaN;
}

/** An amount ready to be changed. */
export function plainAmount(amount: number): string {
  return amount.toLocaleString(appLocale, { useGrouping: false, maximumFractionDigits: 10 });
}

/** An amount to be read: as money when that is its unit. */
export function amountWithUnits(amount: number, units = ''): string {
  return isCurrencySymbol(units) ? formatMoney(amount, units) : `${plainAmount(amount)} ${units}`.trimEnd();
}
