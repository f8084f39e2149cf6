import { OfferType } from '../model/job-record';

/** The keys of what reads differently in offers and in follow-on offers. */
export const offerTexts = {
  [OfferType.JOB_OFFER]: {
    title: 'components.jobOffer.title',
    start: 'components.jobOffer.start',
    reject: 'components.jobOffer.reject',
    notice: 'components.jobOffer.notification.offer.title',
    autoAccepted: 'components.jobOffer.notification.autoAccept.text',
    expired: 'components.jobOffer.notification.expired.text',
  },
  [OfferType.FOJ_OFFER]: {
    title: 'components.fojOffer.title',
    start: 'components.fojOffer.start',
    reject: 'components.fojOffer.reject',
    notice: 'components.fojOffer.notification.offer.title',
    autoAccepted: 'components.fojOffer.notification.autoAccept.text',
    expired: 'components.fojOffer.notification.expired.text',
  },
} as const;
