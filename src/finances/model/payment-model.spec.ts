/*
 * Checks how typed text becomes a payable amount and how a charge becomes a receipt.
 */
import { FormControl } from '@angular/forms';

import { ECommerceCharge } from '../../backoffice/model/e-commerce-charge';
import { isPayable, toMinorUnits } from './payment-amount';
import { receiptOf } from './payment-succeed-details';

// The limit lies at 10: '0,1' just passes and '0.09' fails with 9. NaN fails because `NaN >= 10`
// is false, and `toBe` does match NaN with NaN.
it.each([
  ['19.99', 1999, true],
  ['1.1', 110, true],
  ['0,1', 10, true],
  ['5.', 500, true],
  ['0.09', 9, false],
  ['1.234', NaN, false],
  ['-1', NaN, false],
  ['.', NaN, false],
  ['', NaN, false],
])('reads "%s" as %d pence', (text, pence, canBePaid) => {
  expect(toMinorUnits(text)).toBe(pence);
  expect(isPayable(new FormControl(text, { nonNullable: true })) === null).toBe(canBePaid);
});

// A symbol with a short expiry, then a three-letter code with a full one.
it.each([
  [1050, '£', '1/27', '£10.50', '01/27'],
  [1999, 'EUR', '12/27', '€19.99', '12/27'],
])('gives a receipt over %d %s', (amount, currency, expiry, total, validUntil) => {
  const charge = ECommerceCharge.from({
    amount,
    currency,
    card: { pan: 'xx42', expiry, token: '', type: 0 },
  });
  expect(receiptOf(charge)).toMatchObject({ amount: total, card: { pan: 'xx42', expiry: validUntil } });
});
