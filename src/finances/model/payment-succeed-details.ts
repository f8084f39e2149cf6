/*
 * Turns a charge into the texts of its receipt, scaling the amount down from minor units.
 */
import { currencyCode } from '../../backoffice/currency';
import type { ECommerceCharge } from '../../backoffice/model/e-commerce-charge';
import { formatCurrency, formatMoney } from '../../jobs/model/money';

/** The receipt. */
export interface PaymentSucceedDetails {
  readonly card: { readonly pan: string; readonly expiry: string };
  readonly reference: string;
  readonly amount: string;
}

export function receiptOf({ card, authCode, amount, currency }: ECommerceCharge): PaymentSucceedDetails {
  // Three capitals count as a code only when `currencyCode` finds nothing for them; everything
  // else goes to `formatMoney`.
  const isCode = !currencyCode(currency) && /^[A-Z]{3}$/.test(currency);
  // '1/27' has four characters and becomes '01/27'.
  return {
    card: { pan: card.pan, expiry: card.expiry.length < 5 ? `0${card.expiry}` : card.expiry },
    reference: authCode,
    amount: isCode ? formatCurrency(amount / 100, currency) : formatMoney(amount / 100, currency),
  };
}
