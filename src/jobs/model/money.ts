import { currencyCode } from '../../backoffice/currency';
import { appLocale } from '../../ui/app-locale';

/** The money that a fleet charges in. */
export function fleetCurrency(countryCode: string | undefined): 'GBP' | 'EUR' {
  return countryCode === 'GBR' ? 'GBP' : 'EUR';
}

export function currencySymbol(countryCode: string | undefined): '£' | '€' {
  return fleetCurrency(countryCode) === 'GBP' ? '£' : '€';
}

/** An amount with the symbol and the decimals of its currency. */
export function formatMoney(amount: number, symbol: string, locale = appLocale): string {
  const currency = currencyCode(symbol);
  return currency
    ? formatCurrency(amount, currency, locale)
    : `${symbol}${amount.toLocaleString(locale, { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;
}

/** A list has many amounts, and to make one of these takes a slow phone longer than to use it. */
const formats: Record<string, Intl.NumberFormat> = {};

/** The same by the code of the currency. */
export function formatCurrency(amount: number, currency: string, locale = appLocale): string {
  const format = (formats[locale + currency] ??= new Intl.NumberFormat(locale, {
    style: 'currency',
    currency,
    currencyDisplay: 'narrowSymbol',
  }));
  return format.format(amount);
}
