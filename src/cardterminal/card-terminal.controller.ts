import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';

import { AlertPresenterService, ConfirmationOptions } from '../app/alerts/alert-presenter.service';
import { ModalController } from '../app/alerts/modal-controller';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import type { Bill } from '../payment/payment-charges.service';
import { dismissOn } from '../ui/dismiss-on';
import { sheetOptions } from '../ui/sheet-options';
import { CardPaymentService } from './card-payment.service';
import { ChipAndPinPaymentsComponent } from './chip-and-pin-payments.component';
import { FleetMoneyService } from './fleet-money.service';
import { isPayable, journeyOf } from './model/card-attempt';

/** What the journey costs by card, as it is then: the control centre may change it at any time. */
type CurrentBill = () => Promise<Bill>;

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
  present(currentBill: CurrentBill, complete: CompleteByCard): Promise<void> {
    this.presented ??= this.open(currentBill, complete).finally(
      () => (this.presented = this.dialog = undefined),
    );
    return this.presented;
  }

  /**
   * For a journey that is about to end in another way, though its passenger may have paid by card already. Gives the bill
   * that the card has settled, or 'otherwise'; nothing when the driver leaves it for now.
   */
  async askBeforeOtherPayment(
    job: ActiveJob,
    currentBill: CurrentBill,
  ): Promise<Bill | 'otherwise' | undefined> {
    const outcome = await this.alerts.whileLoading('jobPayment.chipPinPayment.checkingPrevious', () =>
      this.payments.outcome(job),
    );
    if (outcome.kind === 'unpaid') {
      return 'otherwise';
    }
    const bill = await currentBill();
    if (outcome.kind !== 'paid') {
      const isCash = this.deviceStore.activeJob.value?.paymentMethod === PaymentMethod.CASH;
      const isConfirmed = await this.confirm(bill, {
        message: 'jobPayment.cardCharge.unknown',
        yes: isCash ? 'jobPayment.chipPinPayment.payCash' : 'common.continue',
      });
      return isConfirmed ? 'otherwise' : undefined;
    }
    const isConfirmed = isLess(outcome.amount, bill.total)
      ? await this.askForRest(bill, outcome.amount)
      : await this.confirm(bill, {
          message: { key: 'jobPayment.cardCharge.paid', params: { amount: this.money.text(outcome.amount) } },
        });
    return isConfirmed ? bill : undefined;
  }

  /** The journey may cost more by now than the card has paid. Gives its bill once the driver has all the money. */
  async collectRest(paid: number, currentBill: CurrentBill): Promise<Bill | undefined> {
    if (isLess(paid, (await currentBill()).total)) {
      // All that it says is in the question.
      await this.dialog?.dismiss(undefined, 'rest');
    }
    const bill = await currentBill();
    return !isLess(paid, bill.total) || (await this.askForRest(bill, paid)) ? bill : undefined;
  }

  private askForRest(bill: Bill, paid: number): Promise<boolean> {
    return this.confirm(bill, {
      header: { key: 'jobPayment.cardCharge.rest', params: { rest: this.money.text(bill.total - paid) } },
      message: { key: 'jobPayment.cardCharge.paidPart', params: { amount: this.money.text(paid) } },
      yes: 'jobPayment.paid',
    });
  }

  /** An update may change the price: then the question is out of date. An offer leaves it open: the passenger waits. */
  private confirm({ job }: Bill, question: ConfirmationOptions): Promise<boolean> {
    const until = this.deviceStore.activeJob.pipe(
      filter((held) => !this.deviceStore.isActiveJob(job) || held?.revision !== job.revision),
    );
    return this.alerts.confirm({ ...question, closesOnJobOffer: false, until });
  }

  private async open(currentBill: CurrentBill, complete: CompleteByCard): Promise<void> {
    const { job } = await currentBill();
    const journey = journeyOf(job);
    const amountToPay = async () => (await currentBill()).total;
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
    // The journey may have ended while that was on its way.
    if (!isPayable(this.deviceStore.activeJob.value, journey)) {
      dialog.remove();
      return;
    }
    this.dialog = dialog;
    const presented = dialog.present();
    // The control centre has taken the job away, has the ride go on, or has it paid in another way.
    const end = this.jobUpdates.jobDidUpdate.pipe(filter((update) => !isPayable(update, journey)));
    dismissOn(end, dialog, 'jobCancel');
    await presented;
    await dialog.onDidDismiss();
  }
}

/** Of two amounts that were added up in different ways. */
function isLess(amount: number, other: number): boolean {
  return Math.round(amount * 100) < Math.round(other * 100);
}
