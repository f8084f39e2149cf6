import { inject, Injectable, signal } from '@angular/core';
import { filter, fromEvent, merge, Subject } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { recordOf, withRecord } from '../app/state/per-driver-and-fleet';
import { ECommerceResult } from '../backoffice/e-commerce.service';
import { HandledError, UnhandledError } from '../backoffice/errors';
import type { CardDetails } from '../backoffice/model/card-details';
import { ECommerceCharge, ECommerceChargeStatus } from '../backoffice/model/e-commerce-charge';
import { isWebAddress } from '../backoffice/web-address';
import { LoggingService } from '../logging/logging.service';
import { CC3DSecureModalController } from './cc3dsecure-modal.controller';
import { FinancialService } from './financial.service';

export type PaymentOutcome =
  | { readonly kind: 'paid'; readonly charge: ECommerceCharge }
  | { readonly kind: 'failed'; readonly text: AlertText }
  /** The money may be taken or not. */
  | { readonly kind: 'unclear' }
  /** The service has never heard of the charge. */
  | { readonly kind: 'unknown' };

/** How long the outcome is asked for, and then how long the last answer may take, in milliseconds. */
const patience = 15_000;
/** After this long a driver wonders whether the app still does anything. */
const wordless = 10_000;
/** Between questions that do not get through. */
const pause = 1000;

/**
 * Takes one payment at a time from the first tap to its outcome. It outlives the page: a job may take the driver
 * away while the bank decides, and a second payment in between could take the money twice. For the same reason
 * the phone remembers a charge until the driver has heard what became of it.
 */
@Injectable({ providedIn: 'root' })
export class BalancePaymentService {
  private readonly logger = inject(LoggingService).getLogger('BalancePaymentService');
  private readonly financial = inject(FinancialService);
  private readonly dialog = inject(CC3DSecureModalController);
  private readonly alerts = inject(AlertPresenterService);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);

  private readonly paying = signal(false);
  readonly isPaying = this.paying.asReadonly();

  /** The page on the screen, which shows the outcome. */
  private page?: (outcome: PaymentOutcome) => unknown;
  private readonly pageLeft = new Subject<void>();
  /** Once the driver has been elsewhere, nothing of this payment covers the screen any more. */
  private wasLeft = false;

  onPageEntered(show: (outcome: PaymentOutcome) => unknown): void {
    this.page = show;
  }

  onPageLeft(): void {
    this.page = undefined;
    this.wasLeft = true;
    this.pageLeft.next();
  }

  /** The amount is in minor units. Does nothing while there is no outcome of an earlier payment. */
  async pay(card: CardDetails, amount: number): Promise<void> {
    await this.once(async () => {
      const uuid = crypto.randomUUID();
      this.remember(uuid);
      return this.charge(card, amount, uuid);
    });
  }

  /** Asks what became of a charge that the app was closed over. */
  async resume(): Promise<void> {
    const owner = this.appState.driverAndFleet;
    const open = recordOf(this.deviceStore.unsettledCharges.value, owner);
    if (open) {
      await this.once(() => this.whileLoading(this.resolve(open.uuid, true)));
    }
  }

  private async once(run: () => Promise<PaymentOutcome>): Promise<void> {
    if (this.paying()) {
      return;
    }
    this.paying.set(true);
    this.wasLeft = false;
    const owner = this.appState.driverAndFleet;
    try {
      const outcome = await run();
      await this.tell(outcome);
      if (owner) {
        const all = this.deviceStore.unsettledCharges.value;
        this.deviceStore.setUnsettledCharges(withRecord(all, owner, null));
      }
    } finally {
      this.paying.set(false);
    }
  }

  private async charge(card: CardDetails, amount: number, uuid: string): Promise<PaymentOutcome> {
    const request = this.financial.createCharge(card, amount, uuid).catch((error: unknown) => {
      this.logger.warn('charge', error);
      return null;
    });
    const result = await this.whileLoading(request);
    const failed: PaymentOutcome = {
      kind: 'failed',
      text: result?.errorText ? { text: result.errorText } : 'error.generic',
    };
    if (!result || isRefusal(result.failure)) {
      return failed;
    }
    const charge = result.resolveChargeResponse;
    if (!charge) {
      // The reply got lost, not necessarily the charge.
      const outcome = await this.whileLoading(this.resolve(uuid, true));
      return outcome.kind === 'unknown' ? failed : outcome;
    }
    if (charge.status === ECommerceChargeStatus.DECLINED) {
      return declined(charge);
    }
    if (!charge.payUrl) {
      return { kind: 'paid', charge };
    }
    if (!isWebAddress(charge.payUrl)) {
      return { kind: 'failed', text: 'error.generic' };
    }
    await this.askCardHolder(charge.payUrl);
    return this.whileLoading(this.resolve(charge.uuid || uuid));
  }

  /** Until the bank is done with the card holder, or the driver with the bank. */
  private async askCardHolder(url: string): Promise<void> {
    if (this.wasLeft) {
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

  /** A charge that may never have arrived is asked for through a dead spot. */
  private async resolve(uuid: string, mayBeLost = false): Promise<PaymentOutcome> {
    const end = Date.now() + patience;
    const tooLate = after(2 * patience);
    for (;;) {
      const isLast = Date.now() >= end;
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
      if (result?.failure instanceof HandledError) {
        return mayBeLost && result.failure.code === ECommerceResult.cUnknownCharge
          ? { kind: 'unknown' }
          : { kind: 'failed', text: { text: result.errorText } };
      }
      if (isLast || (!charge && !mayBeLost)) {
        return { kind: 'unclear' };
      }
      if (!charge) {
        await after(pause);
      }
    }
  }

  private async tell(outcome: PaymentOutcome): Promise<void> {
    if (outcome.kind === 'failed' || outcome.kind === 'unclear') {
      await this.alerts.show({
        header: 'common.error',
        message: outcome.kind === 'failed' ? outcome.text : 'financialPayment.chargeResolveError',
      });
    }
    this.page?.(outcome);
  }

  private async whileLoading<T>(work: Promise<T>): Promise<T> {
    if (this.wasLeft) {
      return work;
    }
    let loading = this.alerts.showLoading();
    const close = () => void loading.then((end) => end());
    const word = setTimeout(() => {
      close();
      loading = this.alerts.showLoading('financialPayment.takesLong');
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

  private remember(uuid: string): void {
    const owner = this.appState.driverAndFleet;
    if (owner) {
      const all = this.deviceStore.unsettledCharges.value;
      this.deviceStore.setUnsettledCharges(withRecord(all, owner, { uuid }));
    }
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
