import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ModalController } from '../app/alerts/modal-controller';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import { dismissOn } from '../ui/dismiss-on';
import { sheetOptions } from '../ui/sheet-options';
import { CardPaymentService } from './card-payment.service';
import { ChipAndPinPaymentsComponent } from './chip-and-pin-payments.component';
import { TerminalRecordService } from './terminal-record.service';

/** How a journey ends whose passenger may have paid by card already; undefined leaves it as it is. */
export type CardQuestionAnswer = 'by-card' | 'otherwise' | undefined;

/** Between the payment page and the card terminal. */
@Injectable({ providedIn: 'root' })
export class CardTerminalController {
  private readonly modals = inject(ModalController);
  private readonly payments = inject(CardPaymentService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly records = inject(TerminalRecordService);
  private readonly alerts = inject(AlertPresenterService);

  private presented?: Promise<void>;

  /**
   * Has the passenger pay by card. Resolves when the dialog is closed. `complete` ends the job as soon as the money is
   * there. Two dialogs would do so twice: a driver who was on another page before the first one came gets no second.
   */
  present(job: ActiveJob, amountToPay: number, complete: () => Promise<unknown>): Promise<void> {
    this.presented ??= this.open(job, amountToPay, complete).finally(() => (this.presented = undefined));
    return this.presented;
  }

  /** For a journey that is about to end in another way: whether the passenger has paid by card, and what the driver does. */
  async askBeforeOtherPayment(job: ActiveJob): Promise<CardQuestionAnswer> {
    const outcome = await this.alerts.whileLoading('jobPayment.chipPinPayment.checkingPrevious', () =>
      this.payments.outcome(job),
    );
    if (outcome === 'unpaid') {
      return 'otherwise';
    }
    const details = this.deviceStore.activeJob.value?.chipAndPinDetails;
    const amount = this.records.money(Number(details?.chipPinAuthAmount) / 100);
    const isPaid = outcome === 'paid';
    const isCash = job.paymentMethod === PaymentMethod.CASH;
    const isConfirmed = await this.alerts.confirm({
      message: isPaid
        ? { key: 'jobPayment.cardCharge.paid', params: { amount } }
        : 'jobPayment.cardCharge.unknown',
      yes: isPaid ? 'common.ok' : isCash ? 'jobPayment.chipPinPayment.payCash' : 'common.continue',
      until: this.deviceStore.activeJob.pipe(filter(() => !this.deviceStore.isActiveJob(job))),
    });
    return isConfirmed ? (isPaid ? 'by-card' : 'otherwise') : undefined;
  }

  private async open(job: ActiveJob, amountToPay: number, complete: () => Promise<unknown>): Promise<void> {
    const onSuccess = async () => {
      await complete();
      // Otherwise the dialog goes by itself, and the driver can read until then what was paid.
      if (this.deviceStore.activeJob.value?.jobProgression === JobProgression.PAY) {
        await dialog.dismiss(undefined, 'error');
      }
    };
    const dialog = await this.modals.create({
      id: 'chipPinModal',
      component: ChipAndPinPaymentsComponent,
      componentProps: { job, amountToPay, onSuccess },
      backdropDismiss: false,
      ...sheetOptions,
      breakpoints: [1],
      handle: false,
    });
    const presented = dialog.present();
    // The control centre has taken the job away, or charges the card itself.
    const end = this.jobUpdates.jobDidUpdate.pipe(
      filter((update) => !update || update.paymentMethod === PaymentMethod.CARD),
    );
    dismissOn(end, dialog, 'jobCancel');
    await presented;
    await dialog.onDidDismiss();
  }
}
