/*
 * Checks that a card payment which ends after the driver has left the dialog changes nothing
 * there. A fake payment service gives the test two things: the dialog's own check whether it is
 * still open, and the means to settle the payment late. Each row leaves in its own way and names
 * what that alone must put into `done`.
 */
import { signal } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { provideTranslateService } from '@ngx-translate/core';

import { ActiveJob } from '../jobs/model/active-job';
import { CardPaymentService } from './card-payment.service';
import { ChipAndPinPaymentsComponent } from './chip-and-pin-payments.component';
import { CardOutcome, ChipPinAuthStage } from './model/card-payment';

it.each<[string, (dialog: ComponentFixture<ChipAndPinPaymentsComponent>) => void, string[]]>([
  [
    'the driver has chosen cash',
    ({ nativeElement }) => (nativeElement as HTMLElement).querySelector<HTMLElement>('ion-button')?.click(),
    ['end', 'no-pay'],
  ],
  [
    'the control centre has the ride go on',
    ({ componentInstance }) => componentInstance.ionViewWillLeave(),
    [],
  ],
])('completes nothing by card any more once %s', async (_, leave, does) => {
  let pay: (outcome: CardOutcome) => void = () => undefined;
  let isWanted = () => false;
  const done: string[] = [];
  const payments = {
    stage: signal(ChipPinAuthStage.AUTHORISING),
    isSlow: signal(true),
    take: (_job: ActiveJob, _amount: unknown, isOpen: () => boolean) => {
      isWanted = isOpen;
      return new Promise<CardOutcome>((resolve) => (pay = resolve));
    },
    end: async () => done.push('end') > 0,
  };
  const dismiss = (_data: unknown, role: string) => done.push(role);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: CardPaymentService, useValue: payments },
      { provide: IonModalToken, useValue: { dismiss } },
    ],
  });
  const fixture = TestBed.createComponent(ChipAndPinPaymentsComponent);
  const onSuccess = vi.fn();
  fixture.componentRef.setInput('job', ActiveJob.init({ id: 812 }));
  fixture.componentRef.setInput('amountToPay', async () => 12.5);
  fixture.componentRef.setInput('onSuccess', onSuccess);
  await fixture.whenStable();
  // Until `take` has run this is the initial false, so true shows that the payment has begun and
  // the dialog still wants it.
  expect(isWanted()).toBe(true);

  leave(fixture);
  // The dialog is still on its way out.
  expect([isWanted(), done]).toEqual([false, does]);
  // Nothing has destroyed the fixture, so `hasLeft` alone holds the dialog back; without it
  // `onSuccess` would get 12.5.
  pay({ kind: 'paid', amount: 12.5, authCode: '1' });
  await fixture.whenStable();
  expect(onSuccess).not.toHaveBeenCalled();
  expect(done).toEqual(does);
});
