import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FleetMoneyService } from './fleet-money.service';
import { CardAttempt, foreignTxId, isToBePaid } from './model/card-attempt';

/** Tells the driver of money that the card terminal has taken, or may have, while nobody waits for it. */
@Injectable({ providedIn: 'root' })
export class CardNewsService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly money = inject(FleetMoneyService);

  /** The payments that the driver knows of, by the terminal's keys. */
  private readonly known = new Set<string>();
  private isAwaited = () => false;

  /** The driver hears of what the present journey's card pays in another way, for as long as that is so. */
  expect(isAwaited: () => boolean): void {
    this.isAwaited = isAwaited;
  }

  onPaid(attempt: CardAttempt, amount: number, isSecond: boolean): void {
    const key = foreignTxId(attempt);
    if (this.known.has(key)) {
      return;
    }
    this.known.add(key);
    if (isSecond || !this.isAwaited() || !this.isDue(attempt.journey)) {
      this.tellOfPaid(attempt.journey, amount);
    }
  }

  tellOfPaid(journey: number, amount: number): void {
    this.tell('jobPayment.cardCharge.late', journey, amount);
  }

  /** While the journey is still to be paid, the terminal is asked again before any other money is taken. */
  tellOfUnclear(journey: number): void {
    if (!this.isDue(journey)) {
      this.tell('jobPayment.cardCharge.lateUnknown', journey);
    }
  }

  private isDue(journey: number): boolean {
    return isToBePaid(this.deviceStore.activeJob.value, journey);
  }

  private tell(key: string, job: number, amount = 0): void {
    const message = { key, params: { job, amount: this.money.text(amount) } };
    // The passenger may be getting out.
    void this.alerts.show({ message, hasNotice: true });
  }
}
