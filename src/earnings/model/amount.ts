import { Decimal } from 'decimal.js';

import { isCurrencySymbol } from '../../backoffice/currency';
import { formatMoney } from '../../jobs/model/money';

/** Adds without the errors of binary fractions; what is missing counts nothing. */
export function addUp(amounts: readonly unknown[]): number {
  return amounts
    .map((amount) => Number(amount ?? 0))
    .reduce((sum, amount) => sum.add(amount), new Decimal(0))
    .toNumber();
}

/** Totals are in pounds where the portal names no currency that the app knows. */
export function knownCurrency(symbol = ''): string {
  return isCurrencySymbol(symbol) ? symbol : '£';
}

/** Money on a screen; a dash while it is not known. */
export function showAmount(amount: number | null | undefined, symbol: string | undefined): string {
  return Number.isFinite(amount) ? formatMoney(amount as number, symbol || '£') : '–';
}
