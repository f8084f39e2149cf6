import type { ChipAndPinDetails, JobCardDetails, JobRecord } from '../../jobs/model/job-record';

/** The cards of one job: those booked for it, and those that the card terminal read. */
export interface JobCards extends Pick<JobRecord, 'id' | 'cardDetails'> {
  /** By movement ordinal. */
  readonly terminalCards: readonly (JobCardDetails | null | undefined)[];
}

/** The cards whose numbers the plain storage may not hold; null when the job has none. */
export function cardsOf(job: JobRecord): JobCards | null {
  const cards = allCardsOf(job);
  const hasNumbers = [cards.cardDetails, cards.terminalCards]
    .flat(2)
    .some((card) => card?.cardNumber || card?.expiryDate);
  return hasNumbers ? cards : null;
}

/** The same job with its cards emptied. It stays a card job: what asks for a card only looks for its record. */
export function withoutCardNumbers(job: JobRecord): JobRecord {
  const { cardDetails, terminalCards } = allCardsOf(job);
  return withCards(job, {
    cardDetails: Array.isArray(cardDetails) ? cardDetails.map(emptied) : emptied(cardDetails),
    terminalCards: terminalCards.map(emptied),
  });
}

export function withCards(job: JobRecord, { cardDetails, terminalCards = [] }: Partial<JobCards>): JobRecord {
  const { chipAndPinDetails } = job;
  const withCard = (details: ChipAndPinDetails | null | undefined, ordinal = 0) =>
    details && { ...details, cardDetails: terminalCards[ordinal] ?? undefined };
  return {
    ...job,
    cardDetails,
    chipAndPinDetails: Array.isArray(chipAndPinDetails)
      ? chipAndPinDetails.map(withCard)
      : withCard(chipAndPinDetails),
  };
}

function allCardsOf({ id, cardDetails, chipAndPinDetails }: JobRecord): JobCards {
  return {
    id,
    cardDetails,
    terminalCards: [chipAndPinDetails].flat().map((details) => details?.cardDetails),
  };
}

function emptied(card: JobCardDetails | null | undefined): JobCardDetails | null | undefined {
  return card && { cardNumber: '', expiryDate: '' };
}
