import { inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Observable, of } from 'rxjs';

import { AlertTexts } from '../../app/alerts/alert-texts.service';
import { ModalController } from '../../app/alerts/modal-controller';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import type { DriverConfig } from '../../dispatch/model/driver-config';
import { ActiveJob } from '../model/active-job';
import { JobMessageParser } from '../model/job-message-parser';
import { OfferType, PaymentMethod } from '../model/job-record';
import { JobOfferModalComponent } from './job-offer-modal.component';
import type { OfferModalActions } from './offer-modal-actions';
import { offerTexts } from './offer-texts';
import type { OpenOffer } from './open-offer';

interface ShownOffer extends Pick<OpenOffer, 'config' | 'expiresAt' | 'rejectConsequence'> {
  readonly job: Observable<ActiveJob>;
}

/** Makes the dialogs of offers. The driver has seconds to answer, and needs them all. */
@Injectable({ providedIn: 'root' })
export class OfferDialogService {
  private readonly modals = inject(ModalController);
  private readonly texts = inject(AlertTexts);

  /** The dialog is yet to be presented. */
  async create(
    { job, config, expiresAt, rejectConsequence }: ShownOffer,
    offerType: OfferType,
    handler: OfferModalActions,
  ): Promise<HTMLIonModalElement> {
    const dialog = await this.modals.create({
      component: JobOfferModalComponent,
      componentProps: {
        // Goes with the offer.
        jobOffer: toSignal(job, { requireSync: true, manualCleanup: true }),
        configuration: config.jobConfig,
        offerType,
        handler,
        jobOfferExpiryTimestamp: expiresAt,
        rejectConsequence,
      },
      htmlAttributes: { 'aria-label': this.texts.plain(offerTexts[offerType].title) },
      backdropDismiss: false,
      animated: false,
      isMadeAtOnce: true,
    });
    // Else it would come two frames later, and its first frame be an empty one.
    dialog.keepContentsMounted = true;
    const wrapper = dialog.shadowRoot?.querySelector<HTMLElement>('.modal-wrapper');
    wrapper?.style.setProperty('opacity', '1', 'important');
    wrapper?.style.setProperty('transform', 'none', 'important');
    return dialog;
  }

  /** Opens a dialog that nobody sees: a phone takes twice as long for its first one as for the next. */
  async rehearse(config: DriverConfig): Promise<void> {
    const job = ActiveJob.init(JobMessageParser.init(sampleMessage));
    const dialog = await this.create(
      { job: of(job), config, expiresAt: 0, rejectConsequence: 'none' },
      OfferType.JOB_OFFER,
      nobody,
    );
    // The driver may be typing.
    Object.assign(dialog, { focusTrap: false, keyboardClose: false });
    dialog.style.visibility = 'hidden';
    await dialog.present();
    await dialog.dismiss();
  }
}

/** Has a bit of everything that an offer shows. */
const sampleMessage = Object.assign(new WsMsg.Job(), {
  pAddr: '-',
  dAddr: '-',
  name: '-',
  payM: PaymentMethod.CASH,
  charge: '0¦-¦1¦1',
});

const nobody: OfferModalActions = {
  canAccept: () => false,
  accept: () => Promise.resolve(),
  reject: () => Promise.resolve(),
  timeout: () => Promise.resolve(),
};
