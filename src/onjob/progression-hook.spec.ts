import { TestBed } from '@angular/core/testing';

import { JobProgression } from '../jobs/model/active-job';
import { SignatureService } from '../payment/signature.service';
import { TicketNumModalService } from '../ticket/ticket-num-modal.service';
import { OnJobPhone } from './testing/on-job-phone';

const { ARRIVED, POB, PAY } = JobProgression;
const second = 1000;

/** From the pickup by a via to the destination, with a signature at the first two. */
const signed = { PA: ['14 Harbour Street', 'Mill'], ML: [0, 0, 0], PX: [0, 1, -1], NP: [true, true, false] };
const atDropOff = { jobProgression: POB, currentDestinationIndex: 1 };
/** Another passenger gets in after the first, and out after that one. */
const shared = {
  PA: ['14 Harbour Street', 'Quay'],
  DA: ['Central Station', 'Mill'],
  ML: [0, 1, 0, 1],
  PX: [0, 0, -1, -1],
};
/** The passenger says on the way where to go, and pays for the way. */
const asDirected = { ADPD: true, DA: 'As directed', DC: '', DLA: null, DLO: null };

describe('a step of the job', () => {
  let phone: OnJobPhone;

  beforeEach(async () => {
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 10) });
    phone = new OnJobPhone();
    await phone.signOn();
  });
  afterEach(() => void vi.useRealTimers());

  const finish = async (answer: { signData: string; name?: string } | null) => {
    TestBed.inject(SignatureService).finishSignature(answer);
    await phone.wait(second);
  };

  describe('with a signature', () => {
    const signature = { signData: 'iVBO' };

    it('waits for it, and begins anew when the driver comes back without', async () => {
      phone.accept(signed, { jobProgression: ARRIVED });
      const { tap } = await phone.openPage();
      await tap();
      expect(phone.navigation.navigateForward).toHaveBeenCalledExactlyOnceWith('home/job/1234/signature');
      await finish(null);
      expect(phone.job?.jobProgression).toBe(ARRIVED);

      await tap();
      await finish(signature);
      expect(phone.job?.jobProgression).toBe(POB);
      expect(phone.sent('PO')).toMatchObject([{ JP: 2, SID: signature.signData }]);
    });

    it('has only parcels signed for that were handed over', async () => {
      phone.accept({ ...signed, MC: true, IC: [2, 0, 0], OC: [0, 1, 1] }, { jobProgression: ARRIVED });
      const { tap } = await phone.openPage();
      const leave = async (counts: object) => {
        await tap();
        phone.closeDialog(counts);
        await phone.wait(second);
      };
      await leave({ countIn: 2 });
      expect(phone.navigation.navigateForward).not.toHaveBeenCalled();

      await tap();
      await phone.wait(second);
      await leave({ countOut: 1 });
      await finish({ ...signature, name: 'Ann' });
      expect(phone.sent('PO')).toMatchObject([{ IC: 2 }, { OC: 1, SID: signature.signData, PNA: 'Ann' }]);
    });
  });

  it('takes the ticket of a journey once, also when its way changes', async () => {
    const present = vi.spyOn(TestBed.inject(TicketNumModalService), 'present').mockResolvedValue('198');
    phone.accept({ AFT: true }, { jobProgression: ARRIVED });
    const { tap } = await phone.openPage();
    await tap();
    await phone.update({ AFT: true, PA: ['14 Harbour Street', 'Mill'], ML: [0, 0, 0], PX: [0, 1, -1] });
    for (const progression of [ARRIVED, POB]) {
      await phone.wait(second);
      await tap();
      expect(phone.job?.jobProgression).toBe(progression);
    }
    expect(phone.sent('TKN')).toEqual([{ JN: 1234, TKT: '198' }]);
    expect(present).toHaveBeenCalledOnce();
  });

  describe('while the control centre changes the job', () => {
    const ticket = { AFT: true };
    const courier = {
      MC: true,
      IC: [2, 0, 0],
      OC: [0, 1, 1],
      DA: ['Station', 'Mill'],
      ML: [0, 0, 0],
      PX: [0, -1, -1],
    };

    it.each<[string, object, () => unknown, object]>([
      ['the signature', { NP: true }, () => finish({ signData: 'iVBO' }), { SID: 'iVBO' }],
      ['the ticket', ticket, () => phone.closeDialog('198' as never), {}],
      ['the parcels', { MC: true }, () => phone.closeDialog({ countIn: 2 }), { IC: 2 }],
    ])('goes on with %s of a journey that another one joins', async (_, fields, confirm, report) => {
      await import('../ticket/ticket-num-modal.component');
      phone.accept(fields, { jobProgression: ARRIVED });
      const { tap } = await phone.openPage();
      await tap();
      await phone.update({ ...fields, JN: 900, MI: [1234, 8], ...shared });
      await confirm();
      await phone.wait(second);
      expect(phone.sent('PO')).toMatchObject([{ JN: 900, MI: 1234, JP: 2, ...report }]);
    });

    it('ends with the question about a stop that is not the next any more', async () => {
      phone.accept(courier, atDropOff);
      const { tap } = await phone.openPage();
      await tap();
      expect(phone.modals.create).toHaveBeenCalledOnce();
      await phone.update({ ...courier, DA: ['Mill', 'Station'] });
      phone.closeDialog({ countOut: 1 });
      await phone.wait(second);
      expect(phone.job?.jobProgression).toBe(POB);
      expect(phone.navigation.navigateForward).not.toHaveBeenCalled();
    });
  });

  describe('to the payment of a way that the passenger directed', () => {
    const question = 'reprice.askRepriceNow';
    const searched = { setDestByAddrSearch: 'Y' };
    const messages = () => phone.alerts.show.mock.calls.map(([{ message }]) => message);

    it('waits for the new price', async () => {
      phone.accept(asDirected, { ...atDropOff, distance: 7000, deadDistance: 300 });
      const { tap } = await phone.openPage();
      await tap();
      phone.closeAlert('confirm');
      await phone.wait(second);
      expect(phone.sent('PCR')).toMatchObject([{ JN: 1234, TDM: 7000, TDDM: 300 }]);
      expect(phone.job?.jobProgression).toBe(POB);

      await phone.update({ ADPD: false, CG: ['0¦Fare¦16.5¦16.5¦£¦¦¦¦0¦'] });
      expect(phone.job?.jobProgression).toBe(PAY);
      expect(phone.navigation.navigateForward).toHaveBeenCalledExactlyOnceWith('home/job/1234/pay');
    });

    it.each<[string, () => unknown, number]>([
      ['the driver does not want it yet', () => phone.closeAlert('cancel'), 0],
      ['the job is cancelled before the answer', () => phone.receive('JC', { JN: 1234 }), 0],
      [
        'it cannot be asked for',
        async () => {
          phone.dropLink();
          await phone.wait(0);
          phone.closeAlert('confirm');
        },
        1,
      ],
      [
        'it does not come',
        async () => {
          phone.closeAlert('confirm');
          await phone.wait(60 * second);
        },
        1,
      ],
      [
        'the link takes it along',
        async () => {
          phone.closeAlert('confirm');
          await phone.wait(second);
          await phone.reopenLink();
          await phone.wait(10 * second);
        },
        1,
      ],
    ])('does not go on when %s', async (_, happen, toasts) => {
      phone.accept(asDirected, atDropOff);
      const { tap, isGrey } = await phone.openPage();
      await tap();
      await happen();
      await phone.wait(second);
      expect(phone.navigation.navigateForward).not.toHaveBeenCalled();
      expect(phone.alerts.toast).toHaveBeenCalledTimes(toasts);
      expect(isGrey()).toBe(false);
    });

    it.each([
      ['has no destination', asDirected, {}, {}, true],
      ['has got its destination', { ADPD: true }, {}, {}, false],
      ['has got it from an address search', { ADPD: true }, { repriceOnComplete: true }, searched, true],
      ['is priced already', asDirected, { repriceOnComplete: false }, searched, false],
      ['has its price from elsewhere', { ...asDirected, ADPD: false }, {}, {}, false],
    ])('asks about the price as it should when the job %s', async (_, fields, record, settings, isAsked) => {
      phone.configure(settings);
      phone.accept(fields, { ...atDropOff, ...record });
      const { tap } = await phone.openPage();
      await tap();
      expect(messages()).toEqual(isAsked ? [question] : []);
    });
  });
});
