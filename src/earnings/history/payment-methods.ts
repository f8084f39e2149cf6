import type { PaymentMethodName } from '../model/job-history';

/** In the order in which the driver sees them. */
export const paymentMethods: readonly {
  readonly name: PaymentMethodName;
  readonly icon: string;
  readonly text: string;
}[] = [
  { name: 'CASH', icon: 'cash', text: 'history.filter.paymentMethod.cash' },
  { name: 'CCARD', icon: 'card', text: 'history.filter.paymentMethod.card' },
  { name: 'ACCOUNT', icon: 'user-circle', text: 'history.filter.paymentMethod.account' },
];
