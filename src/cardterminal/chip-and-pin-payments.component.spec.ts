import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { provideTranslateService } from '@ngx-translate/core';

import { ActiveJob } from '../jobs/model/active-job';
import { CardPaymentService } from './card-payment.service';
import { ChipAndPinPaymentsComponent } from './chip-and-pin-payments.component';
import { CardOutcome, ChipPinAuthStage } from './model/card-payment';

it('takes no money by card any more once the driver has chosen cash', async () => {
  let pay: (outcome: CardOutcome) => void = () => undefined;
  let isWanted = () => false;
  const payments = {
    stage: signal(ChipPinAuthStage.AUTHORISING),
    isSlow: signal(true),
    take: (_job: ActiveJob, _amount: number, isOpen: () => boolean) => {
      isWanted = isOpen;
      return new Promise<CardOutcome>((resolve) => (pay = resolve));
    },
    end: vi.fn(async () => true),
  };
  const dismiss = vi.fn();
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
  fixture.componentRef.setInput('amountToPay', 12.5);
  fixture.componentRef.setInput('onSuccess', onSuccess);
  await fixture.whenStable();
  expect(isWanted()).toBe(true);

  (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>('ion-button')?.click();
  // The dialog is still on its way out.
  expect([isWanted(), payments.end.mock.calls.length]).toEqual([false, 1]);
  pay({ kind: 'paid', amount: 12.5, authCode: '1' });
  await fixture.whenStable();
  expect(onSuccess).not.toHaveBeenCalled();
  expect(dismiss).toHaveBeenCalledExactlyOnceWith(undefined, 'no-pay');
});
