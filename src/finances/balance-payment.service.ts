import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { combineLatest, filter, fromEvent, map, merge, Subject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { DriverAndFleet, recordOf, withRecord } from '../app/state/per-driver-and-fleet';
import type { UnsettledCharge } from '../app/state/stored-records';
import { ECommerceResult } from '../backoffice/e-commerce.service';
import { HandledError, UnhandledError } from '../backoffice/errors';
import type { CardDetails } from '../backoffice/model/card-details';
import { ECommerceCharge, ECommerceChargeStatus } from '../backoffice/model/e-commerce-charge';
import { isWebAddress } from '../backoffice/web-address';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { CC3DSecureModalController } from './cc3dsecure-modal.controller';
import { FinancialService } from './financial.service';

export type PaymentOutcome =
  | { readonly kind: 'paid'; readonly charge: ECommerceCharge }
  | { readonly kind: 'failed'; readonly text: AlertText }
  /** The money may be taken or not. */
  | { readonly kind: 'unclear'; readonly text: AlertText }
  /** As unclear as when the driver was last told so. */
  | { readonly kind: 'stillUnclear' }
  /** The service has never heard of the charge. */
  | { readonly kind: 'unknown' };

type ShowOutcome = (outcome: PaymentOutcome) => unknown;

interface Payment {
  readonly owner: DriverAndFleet;
  readonly uuid: string;
  /** The visit to the page that it began on. Once that is over, nothing of the payment covers the screen any more. */
  readonly page: ShowOutcome;
}

/** How long the outcome is asked for, and then how long the last answer may take, in milliseconds. */
const patience = 15_000;
/** After this long a driver wonders whether the app still does anything. */
const wordless = 10_000;
/** From one question to the next, at the least. */
const pause = 1000;

const unclear: PaymentOutcome = { kind: 'unclear', text: 'financialPayment.chargeResolveError' };

/**
 * Takes one payment at a time from the first tap to its outcome. It outlives the page: a job may take the driver
 * away while the bank decides, and a second payment in between could take the money twice. For the same reason
 * the phone remembers a charge until its driver has heard what became of it, and asks about it before the next.
 * It is nobody else's: while its driver is logged out, it waits.
 */
@Injectable({ providedIn: 'root' })
export class BalancePaymentService {
  private readonly logger = inject(LoggingService).getLogger('BalancePaymentService');
  private readonly financial = inject(FinancialService);
  private readonly dialog = inject(CC3DSecureModalController);
  private readonly alerts = inject(AlertPresenterService);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);

  private readonly owner = toSignal(
    combineLatest([this.appState.session, this.deviceStore.user]).pipe(
      map(() => this.appState.driverAndFleet),
    ),
    { requireSync: true },
  );
  private readonly underWay = signal<readonly Payment[]>([]);
  readonly isPaying = computed(() => this.underWay().some((payment) => this.isOwn(payment)));

  /** The page on the screen, which shows the outcome. */
  private page?: ShowOutcome;
  private readonly pageLeft = new Subject<void>();

  onPageEntered(show: ShowOutcome): void {
    this.page = show;
  }

  onPageLeft(): void {
    this.page = undefined;
    this.pageLeft.next();
  }

  /** The amount is in minor units. Does nothing while there is no outcome of an earlier payment. */
  async pay(card: CardDetails, amount: number): Promise<void> {
    await this.once(crypto.randomUUID(), (payment) => this.charge(payment, card, amount));
  }

  /** Asks what became of a charge that the driver has heard nothing of. Each visit to the page begins with this. */
  async resume(): Promise<void> {
    const open = recordOf(this.deviceStore.unsettledCharges.value, this.owner());
    if (open) {
      await this.once(open.uuid, async (payment) => {
        const outcome = await this.resolve(payment);
        return outcome.kind === 'unclear' ? { kind: 'stillUnclear' } : outcome;
      });
    }
  }

  private async once(uuid: string, run: (payment: Payment) => Promise<PaymentOutcome>): Promise<void> {
    const owner = this.owner();
    if (!owner || !this.page || this.isPaying()) {
      return;
    }
    const payment = { owner, uuid, page: this.page };
    const { activeJob } = this.deviceStore;
    const hadJob = activeJob.value !== null;
    this.underWay.update((payments) => [...payments, payment]);
    this.remember(owner, { uuid });
    try {
      const outcome = await run(payment);
      // An offer would hide the receipt, and its job takes the page away.
      await firstValue(this.appState.hasOffer.pipe(filter((isOpen) => !isOpen)));
      if (this.isOwn(payment) && (await this.tell(outcome, !hadJob && activeJob.value !== null))) {
        this.remember(owner, null);
      }
    } finally {
      this.underWay.update((payments) => payments.filter((other) => other !== payment));
    }
  }

  private isOwn({ owner }: Payment): boolean {
    return String(owner) === String(this.owner());
  }

  private async charge(payment: Payment, card: CardDetails, amount: number): Promise<PaymentOutcome> {
    const request = this.financial.createCharge(card, amount, payment.uuid).catch((error: unknown) => {
      this.logger.warn('charge', error);
      return null;
    });
    const result = await this.whileLoading(payment, request);
    const failed: PaymentOutcome = {
      kind: 'failed',
      text: result?.errorText ? { text: result.errorText } : 'error.generic',
    };
    if (!result || isRefusal(result.failure)) {
      return failed;
    }
    // Without one the reply got lost, not necessarily the charge.
    const charge = result.resolveChargeResponse;
    if (charge?.status === ECommerceChargeStatus.DECLINED) {
      return declined(charge);
    }
    if (charge && !charge.payUrl) {
      return { kind: 'paid', charge };
    }
    if (charge) {
      if (!isWebAddress(charge.payUrl)) {
        return { kind: 'failed', text: 'error.generic' };
      }
      await this.askCardHolder(payment, charge.payUrl);
    }
    const outcome = await this.resolve(payment, charge?.uuid || payment.uuid);
    return outcome.kind === 'unknown' ? failed : outcome;
  }

  /** Until the bank is done with the card holder, or the driver with the bank. */
  private async askCardHolder({ page }: Payment, url: string): Promise<void> {
    if (page !== this.page) {
      return;
    }
    this.financial.url = url;
    const isBack = fromEvent<MessageEvent>(window, 'message').pipe(
      filter(({ data, origin }) => data === '3DS-authentication-complete' && origin === location.origin),
    );
    const isOver = merge(
      this.financial.cc3dsecurePopupDismissed.pipe(filter(Boolean)),
      isBack,
      this.pageLeft,
    );
    const closing = isOver.subscribe(() => void this.dialog.dismiss());
    try {
      await this.dialog.present();
    } catch (error) {
      this.logger.error('askCardHolder', error);
    } finally {
      closing.unsubscribe();
    }
  }

  private resolve(payment: Payment, uuid = payment.uuid): Promise<PaymentOutcome> {
    return this.whileLoading(payment, this.askForOutcome(payment, uuid));
  }

  /** Through a dead spot, while the bank decides, and while the charge may still be on its way to the service. */
  private async askForOutcome(payment: Payment, uuid: string): Promise<PaymentOutcome> {
    const end = performance.now() + patience;
    const tooLate = after(2 * patience);
    // Another driver's login would be told that there is no such charge.
    while (this.isOwn(payment)) {
      const isLast = performance.now() >= end;
      const next = after(pause);
      const result = await Promise.race([
        this.financial.resolveCharge(uuid, 'OK').catch(() => null),
        tooLate,
      ]);
      const charge = result?.resolveChargeResponse;
      if (charge?.status === ECommerceChargeStatus.AUTHORISED) {
        return { kind: 'paid', charge };
      }
      if (charge?.status === ECommerceChargeStatus.DECLINED) {
        return declined(charge);
      }
      const refusal = result?.failure instanceof HandledError ? result.failure : null;
      const isUnknown = refusal?.code === ECommerceResult.cUnknownCharge;
      if (refusal && !isUnknown) {
        return { kind: 'unclear', text: { text: result?.errorText ?? '' } };
      }
      if (isLast) {
        return isUnknown ? { kind: 'unknown' } : unclear;
      }
      await next;
    }
    return unclear;
  }

  /** Gives whether the driver now knows what became of the payment. The page of a new job may be taking this one's place. */
  private async tell(outcome: PaymentOutcome, isLeaving: boolean): Promise<boolean> {
    if (outcome.kind === 'failed' || outcome.kind === 'unclear') {
      await this.alerts.show({ header: 'common.error', message: outcome.text });
    }
    const page = isLeaving ? undefined : this.page;
    page?.(outcome);
    return outcome.kind === 'paid' ? !!page : outcome.kind === 'failed' || outcome.kind === 'unknown';
  }

  private async whileLoading<T>({ page }: Payment, work: Promise<T>): Promise<T> {
    if (page !== this.page) {
      return work;
    }
    let close = this.alerts.showLoading();
    const word = setTimeout(() => {
      close();
      close = this.alerts.showLoading('financialPayment.takesLong');
    }, wordless);
    const stop = () => {
      clearTimeout(word);
      close();
    };
    const leaving = this.pageLeft.subscribe(stop);
    try {
      return await work;
    } finally {
      leaving.unsubscribe();
      stop();
    }
  }

  private remember(owner: DriverAndFleet, charge: UnsettledCharge | null): void {
    const all = this.deviceStore.unsettledCharges.value;
    this.deviceStore.setUnsettledCharges(withRecord(all, owner, charge));
  }
}

function after(milliseconds: number): Promise<null> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds, null));
}

/** The service has turned the charge down; after any other failure it may have taken it. */
function isRefusal(failure: unknown): boolean {
  return (
    failure instanceof HandledError ||
    (failure instanceof UnhandledError &&
      (failure.message === 'Access Error' || Math.floor((failure.status ?? 0) / 100) === 4))
  );
}

function declined({ errorMsg }: ECommerceCharge): PaymentOutcome {
  return { kind: 'failed', text: errorMsg ? { text: errorMsg } : 'financialPayment.cardDeclined' };
}
