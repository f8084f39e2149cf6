/*
 * Checks how CardTerminalController reacts when the job changes while its dialog opens, is shown
 * or is followed by a question. The dialog and the alerts are fakes: `called` lists the dialog's
 * steps in order, and `updates` sends job updates by hand. The store is real and holds the job
 * that the controller compares with.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ModalController } from '../app/alerts/modal-controller';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression, PaymentMethod } from '../jobs/model/active-job';
import type { Bill } from '../payment/payment-charges.service';
import { CardPaymentService } from './card-payment.service';
import { CardTerminalController } from './card-terminal.controller';

describe('CardTerminalController', () => {
  const job = ActiveJob.init({
    id: 812,
    paymentMethod: PaymentMethod.CASH,
    jobProgression: JobProgression.PAY,
  });
  // Keeps giving the same job, so its revision falls behind once the store holds a newer one.
  const bill = async () => ({ job, total: 12.5 }) as Bill;
  let updates: Subject<ActiveJob | null>;
  let store: DeviceStoreService;
  let called: string[];
  // Runs inside `create`, in the gap between asking for the dialog and presenting it.
  let whileOpening: () => void;

  const dialog = {
    present: async () => called.push('present'),
    dismiss: async () => called.push('dismiss'),
    remove: () => called.push('remove'),
    // Stays pending, as if the driver left the dialog open.
    onDidDismiss: () => new Promise(() => undefined),
  };
  /** The driver leaves a question open until it closes by itself. */
  const confirm = ({ until }: AlertOptions) =>
    new Promise<boolean>((resolve) => until?.subscribe(() => resolve(false)));

  beforeEach(() => {
    updates = new Subject();
    called = [];
    whileOpening = () => undefined;
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertPresenterService, useValue: { confirm } },
        { provide: CardPaymentService, useValue: {} },
        { provide: JobUpdateService, useValue: { jobDidUpdate: updates } },
        {
          provide: ModalController,
          useValue: {
            create: async () => {
              whileOpening();
              return dialog;
            },
          },
        },
      ],
    });
    store = TestBed.inject(DeviceStoreService);
    store.setActiveJob(job);
  });

  const present = async () => {
    // Not awaited, since it would end with the dialog. The first recorded step shows that opening
    // has got far enough.
    void TestBed.inject(CardTerminalController).present(bill, async () => undefined);
    await vi.waitFor(() => expect(called).not.toEqual([]));
  };

  it('opens no dialog for a journey that has ended while an offer held it up', async () => {
    // With no job in the store `isPayable` fails, so the finished dialog is removed without being
    // shown.
    whileOpening = () => store.clearActiveJob();
    await present();
    expect(called).toEqual(['remove']);
  });

  it.each([
    ['goes on when the price changes', job.copy(), ['present']],
    [
      'ends when an account pays',
      job.withChanges({ paymentMethod: PaymentMethod.ACCOUNT }),
      ['present', 'dismiss'],
    ],
    ['ends with the job', null, ['present', 'dismiss']],
  ])('%s', async (_, update, calls) => {
    await present();
    // The subject doesn't replay, so this works because the controller subscribes directly after
    // it calls `dialog.present`.
    updates.next(update);
    expect(called).toEqual(calls);
  });

  it('asks for no rest that an update may have changed', async () => {
    // The card has paid 10 of 12.5, so a question about the rest is due.
    const answer = TestBed.inject(CardTerminalController).collectRest(10, bill);
    // The store moves on before the question is asked. The bill's revision no longer matches, so
    // `until` fires at once and the question closes unconfirmed.
    store.renewActiveJob(job.withChanges({ revision: 1 }));
    expect(await answer).toBeUndefined();
  });
});
