import { isCurrencySymbol } from '../../backoffice/currency';
import { formatMoney } from '../../jobs/model/money';

/**
 * Reads an amount as drivers type it: with a comma or a point, whichever the keyboard has. Nothing is 0; what is no
 * amount is NaN. The phone's own locale tells whether "1,250" is a thousand and more.
 */
export function readAmount(text: string, locale?: string): number {
  const thousands = (11_111).toLocaleString(locale).charAt(2);
  const number = text
    .replaceAll(/\s/g, '')
    .replace(new RegExp(`^[1-9]\\d{0,2}([${thousands}]\\d{3})+(?!\\d)`), (digits) =>
      digits.replaceAll(/\D/g, ''),
    )
    .replace(',', '.');
  return /^\d*\.?\d*$/.test(number) ? Number(number) : NaN;
}

/** An amount ready to be changed. */
export function plainAmount(amount: number, locale?: string): string {
  return amount.toLocaleString(locale, { useGrouping: false, maximumFractionDigits: 10 });
}

/** An amount to be read: as money when that is its unit. */
export function amountWithUnits(amount: number, units = '', locale?: string): string {
  return isCurrencySymbol(units)
    ? formatMoney(amount, units, locale)
    : `${plainAmount(amount, locale)} ${units}`.trimEnd();
}
