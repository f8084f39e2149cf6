import type { PlannedJob, ShownParts } from './planned-job';

export interface PaymentLine {
  /** The key of its label; the method has none beside itself. */
  readonly label?: string;
  readonly text?: string;
}

const methods: Partial<Record<string, { icon: string; label: string }>> = {
  CASH: { icon: 'cash', label: 'components.jobOffer.paymentMethod.cash' },
  CARD: { icon: 'card', label: 'components.jobOffer.paymentMethod.card' },
  ACCOUNT: { icon: 'user', label: 'components.jobOffer.paymentMethod.account' },
};

/** How the job is paid and by which account, line by line, as much as the fleet shows. */
export function paymentLines(
  { paymentMethod, accShortName, accFullName }: PlannedJob,
  { showPaymentMethod, showAccountDetails }: ShownParts,
): { icon: string; lines: PaymentLine[] } {
  const name = paymentMethod.toUpperCase();
  const method = Object.hasOwn(methods, name) ? methods[name] : undefined;
  const showsAccount = showAccountDetails && name === 'ACCOUNT';
  const lines: PaymentLine[] = [];
  if (showPaymentMethod && paymentMethod) {
    lines.push({ label: method?.label });
  }
  if (showsAccount && accShortName) {
    lines.push({ label: 'jobNavigation.accountDetails.number', text: accShortName });
  }
  if (showsAccount && accFullName) {
    lines.push({ label: 'jobNavigation.accountDetails.name', text: accFullName });
  }
  return { icon: method?.icon ?? 'cash', lines };
}
