import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AlertPresenterService, ConfirmationOptions } from '../app/alerts/alert-presenter.service';
import { ModalController } from '../app/alerts/modal-controller';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import { dismissOn } from '../ui/dismiss-on';
import { sheetOptions } from '../ui/sheet-options';
import { CardPaymentService } from './card-payment.service';
import { ChipAndPinPaymentsComponent } from './chip-and-pin-payments.component';
import { FleetMoneyService } from './fleet-money.service';

/** How a journey ends whose passenger may have paid by card already; undefined leaves it as it is. */
export type CardQuestionAnswer = 'by-card' | 'otherwise' | undefined;

/** Ends the job, of which the card has paid so much. */
type CompleteByCard = (paid: number) => Promise<unknown>;

/** Between the payment page and the card terminal. */
@Injectable({ providedIn: 'root' })
export class CardTerminalController {
  private readonly modals = inject(ModalController);
  private readonly payments = inject(CardPaymentService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly money = inject(FleetMoneyService);
  private readonly alerts = inject(AlertPresenterService);

  private presented?: Promise<void>;
  private dialog?: HTMLIonModalElement;

  /**
   * Has the passenger pay by card. Resolves when the dialog is closed. `complete` ends the job as soon as the money is
   * there. Two dialogs would do so twice: a driver who was on another page before the first one came gets no second.
   */
  present(job: ActiveJob, amountToPay: number, complete: CompleteByCard): Promise<void> {
    this.presented ??= this.open(job, amountToPay, complete).finally(
      () => (this.presented = this.dialog = undefined),
    );
    return this.presented;
  }

  /**
   * For a journey that is about to end in another way: whether the passenger has paid by card, and what the driver does.
   * The total is what the journey costs by card.
   */
  async askBeforeOtherPayment(job: ActiveJob, total: number): Promise<CardQuestionAnswer> {
    const outcome = await this.alerts.whileLoading('jobPayment.chipPinPayment.checkingPrevious', () =>
      this.payments.outcome(job),
    );
    if (outcome.kind === 'unpaid') {
      return 'otherwise';
    }
    if (outcome.kind !== 'paid') {
      const isCash = job.paymentMethod === PaymentMethod.CASH;
      const isConfirmed = await this.confirm(job, {
        message: 'jobPayment.cardCharge.unknown',
        yes: isCash ? 'jobPayment.chipPinPayment.payCash' : 'common.continue',
      });
      return isConfirmed ? 'otherwise' : undefined;
    }
    const isConfirmed = isLess(outcome.amount, total)
      ? await this.collectRest(job, outcome.amount, total)
      : await this.confirm(job, {
          message: { key: 'jobPayment.cardCharge.paid', params: { amount: this.money.text(outcome.amount) } },
        });
    return isConfirmed ? 'by-card' : undefined;
  }

  /** The journey may cost more by now than the card has paid. Whether the driver has all the money. */
  async collectRest(job: ActiveJob, paid: number, total: number): Promise<boolean> {
    if (!isLess(paid, total)) {
      return true;
    }
    // All that it says is in the question.
    await this.dialog?.dismiss(undefined, 'rest');
    return this.confirm(job, {
      header: { key: 'jobPayment.cardCharge.rest', params: { rest: this.money.text(total - paid) } },
      message: { key: 'jobPayment.cardCharge.paidPart', params: { amount: this.money.text(paid) } },
      yes: 'jobPayment.paid',
    });
  }

  /** An update may change the price: then the question is out of date. */
  private confirm(job: ActiveJob, question: ConfirmationOptions): Promise<boolean> {
    const until = this.deviceStore.activeJob.pipe(
      filter((held) => !this.deviceStore.isActiveJob(job) || held?.revision !== job.revision),
    );
    return this.alerts.confirm({ ...question, until });
  }

  private async open(job: ActiveJob, amountToPay: number, complete: CompleteByCard): Promise<void> {
    const onSuccess = async (paid: number) => {
      await complete(paid);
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
    this.dialog = dialog;
    const presented = dialog.present();
    // The control centre has taken the job away, has the ride go on, or charges the card itself.
    const end = this.jobUpdates.jobDidUpdate.pipe(
      filter(
        (update) =>
          update?.jobProgression !== JobProgression.PAY || update.paymentMethod === PaymentMethod.CARD,
      ),
    );
    dismissOn(end, dialog, 'jobCancel');
    await presented;
    await dialog.onDidDismiss();
  }
}

/** Of two amounts that were added up in different ways. */
function isLess(amount: number, other: number): boolean {
  return Math.round(amount * 100) < Math.round(other * 100);
}
