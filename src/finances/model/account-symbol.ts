import { isCurrencySymbol } from '../../backoffice/currency';
import type { FinancialRecord } from '../../backoffice/model/driver-portal';

/** The currency of the driver's account; pounds when the fleet names none that we know. */
export function accountSymbol({ balanceAbsStr }: FinancialRecord): string {
  const symbol = String(balanceAbsStr).charAt(0);
  return isCurrencySymbol(symbol) ? symbol : '£';
}
