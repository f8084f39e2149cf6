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

/** The same by the code of the currency. */
export function formatCurrency(amount: number, currency: string, locale = appLocale): string {
  return amount.toLocaleString(locale, { style: 'currency', currency, currencyDisplay: 'narrowSymbol' });
}
