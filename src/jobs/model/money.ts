import { currencyCode } from '../../backoffice/currency';

/** The money that a fleet charges in. */
export function currencySymbol(countryCode: string | undefined): '£' | '€' {
  return countryCode === 'GBR' ? '£' : '€';
}

/** An amount as the locale writes it, with the symbol and the decimals of its currency. */
export function formatMoney(amount: number, symbol: string, locale?: string): string {
  const currency = currencyCode(symbol);
  return currency
    ? amount.toLocaleString(locale, { style: 'currency', currency, currencyDisplay: 'narrowSymbol' })
    : `${symbol}${amount.toLocaleString(locale, { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;
}
