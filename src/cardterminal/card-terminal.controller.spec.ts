import { TestBed } from '@angular/core/testing';
import { NEVER } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ModalController } from '../app/alerts/modal-controller';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import type { Bill } from '../payment/payment-charges.service';
import { CardPaymentService } from './card-payment.service';
import { CardTerminalController } from './card-terminal.controller';

it.each([
  ['opens for a journey that is to be paid', () => undefined, ['present']],
  [
    'stays away when the journey ends while an offer holds it up',
    (store: DeviceStoreService) => store.clearActiveJob(),
    ['remove'],
  ],
])('the dialog of the card terminal %s', async (_, change, calls) => {
  const called: string[] = [];
  const dialog = {
    present: async () => called.push('present'),
    remove: () => called.push('remove'),
    onDidDismiss: async () => ({}),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AlertPresenterService, useValue: {} },
      { provide: CardPaymentService, useValue: {} },
      { provide: JobUpdateService, useValue: { jobDidUpdate: NEVER } },
      {
        provide: ModalController,
        useValue: {
          create: async () => {
            change(TestBed.inject(DeviceStoreService));
            return dialog;
          },
        },
      },
    ],
  });
  const job = ActiveJob.init({
    id: 812,
    paymentMethod: PaymentMethod.CASH,
    jobProgression: JobProgression.PAY,
  });
  TestBed.inject(DeviceStoreService).setActiveJob(job);
  await TestBed.inject(CardTerminalController).present(
    async () => ({ job, total: 12.5 }) as Bill,
    async () => undefined,
  );
  expect(called).toEqual(calls);
});
