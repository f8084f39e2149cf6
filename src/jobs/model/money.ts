import { currencyCode } from '../../backoffice/currency';

/** The money that a fleet charges in. */
export function fleetCurrency(countryCode: string | undefined): 'GBP' | 'EUR' {
  return countryCode === 'GBR' ? 'GBP' : 'EUR';
}

export function currencySymbol(countryCode: string | undefined): '£' | '€' {
  return fleetCurrency(countryCode) === 'GBP' ? '£' : '€';
}

/** An amount as the locale writes it, with the symbol and the decimals of its currency. */
export function formatMoney(amount: number, symbol: string, locale?: string): string {
  const currency = currencyCode(symbol);
  return currency
    ? formatCurrency(amount, currency, locale)
    : `${symbol}${amount.toLocaleString(locale, { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;
}

/** The same by the code of the currency. Without a locale, it is the phone's own. */
export function formatCurrency(amount: number, currency: string, locale?: string): string {
  return amount.toLocaleString(locale, { style: 'currency', currency, currencyDisplay: 'narrowSymbol' });
}
