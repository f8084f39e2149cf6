import type { JobCardDetails, JobRecord } from '../../jobs/model/job-record';

/** The cards of one job: those booked for it, and the one that the card terminal read. */
export interface JobCards extends Pick<JobRecord, 'id' | 'cardDetails'> {
  readonly terminalCard?: JobCardDetails;
}

/** The cards whose numbers the plain storage may not hold; null when the job has none. */
export function cardsOf({ id, cardDetails, chipAndPinDetails }: JobRecord): JobCards | null {
  const terminalCard = chipAndPinDetails?.cardDetails;
  const hasNumbers = [cardDetails, terminalCard].flat().some((card) => card?.cardNumber || card?.expiryDate);
  return hasNumbers ? { id, cardDetails, terminalCard } : null;
}

/** The same job with its cards emptied. It stays a card job: what asks for a card only looks for its record. */
export function withoutCardNumbers(job: JobRecord): JobRecord {
  return withCards(job, {
    cardDetails: Array.isArray(job.cardDetails) ? job.cardDetails.map(emptied) : emptied(job.cardDetails),
    terminalCard: emptied(job.chipAndPinDetails?.cardDetails) ?? undefined,
  });
}

export function withCards(job: JobRecord, { cardDetails, terminalCard }: JobCards): JobRecord {
  const { chipAndPinDetails } = job;
  return {
    ...job,
    cardDetails,
    chipAndPinDetails: chipAndPinDetails && { ...chipAndPinDetails, cardDetails: terminalCard },
  };
}

function emptied(card: JobCardDetails | null | undefined): JobCardDetails | null | undefined {
  return card && { cardNumber: '', expiryDate: '' };
}
