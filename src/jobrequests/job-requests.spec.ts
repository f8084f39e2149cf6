import { TestBed } from '@angular/core/testing';

import { Choice, ChoiceOptions } from '../app/alerts/alert-presenter.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { ActiveJob, JobProgression } from '../jobs/model/active-job';
import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { ReportProblemController } from './report-problem.controller';
import { ReportProblemService } from './report-problem.service';
import { WaitAndReturnService } from './wait-and-return.service';

const { ACCEPTED, ARRIVED, POB } = JobProgression;
const second = 1000;
const wantsPromotion = 8192;
/** Another journey is to follow the driver's. */
const joined = {
  JN: 900,
  MI: [1234, 8],
  PA: ['14 Harbour Street', 'Quay', 'Mill'],
  ML: [0, 0, 1, 1],
  PX: [0, -1, 0, -1],
};

describe('what a driver asks the control centre', () => {
  let phone: OnJobPhone;

  const sendMessage = vi.fn((_text: string) => Promise.resolve());

  beforeEach(async () => {
    vi.useFakeTimers({ now: Date.UTC(2025, 5, 1, 10) });
    sendMessage.mockClear();
    phone = new OnJobPhone({ provide: ChatMessagesService, useValue: { sendMessage } });
    await phone.signOn({
      autoWaitAndReturnJob: true,
      autoNsCashMinDistFromPu: 200,
      autoNsCashMinTimeSinceArr: 60,
      prePobProb: ['', 'Breakdown', ' '],
      postPobProb: ['Unwell'],
    });
  });
  afterEach(() => void vi.useRealTimers());

  describe('about a problem', () => {
    /** The sheet of the open question, by its entries. */
    let choices: readonly Choice<unknown>[];
    let choose: (text: string) => Promise<void>;

    beforeEach(() => {
      const choosing = ({ choices: offered }: ChoiceOptions<unknown>) =>
        new Promise((resolve) => {
          choices = offered;
          choose = (text) => {
            resolve(offered.find((choice) => textOf(choice) === text)?.value);
            return phone.wait(0);
          };
        });
      Object.assign(phone.alerts, { choose: choosing });
    });

    const textOf = ({ text }: Choice<unknown>) =>
      typeof text === 'string' ? text.split('.').at(-1) : 'text' in text ? text.text : text.key;
    const open = () => void TestBed.inject(ReportProblemController).present(phone.job as ActiveJob);
    const entries = () => choices.map(textOf);

    it.each([
      [
        'while the driver waits at the pickup',
        {},
        { jobProgression: ARRIVED },
        ['noShow', 'Breakdown', 'other'],
      ],
      ['on the way there', {}, {}, ['Breakdown', 'other']],
      ['with the passenger on board', {}, { jobProgression: POB }, ['Unwell', 'other']],
      [
        'where several are picked up',
        { PA: ['A', 'B'] },
        { jobProgression: ARRIVED },
        ['Breakdown', 'other'],
      ],
      [
        'where the account has no distance',
        { PM: 'CCARD' },
        { jobProgression: ARRIVED },
        ['Breakdown', 'other'],
      ],
    ])('offers what fits %s', (_, fields, record, offered) => {
      phone.accept(fields, record);
      open();
      expect(entries()).toEqual(offered);
    });

    it('lets a driver report a no-show who has waited long enough, and near enough', async () => {
      phone.accept({ CT: String(Date.now() / 1000) }, { jobProgression: ARRIVED });
      await phone.openPage();
      open();
      const isAvailable = async (seconds: number, metres: number) => {
        await phone.wait((seconds - 1) * second);
        await phone.driveTo(metres);
        return choices[0].isAvailable?.();
      };
      expect(await isAvailable(40, 50)).toBe(false);
      // Somebody puts the clock back.
      vi.setSystemTime(Date.now() - 3600 * second);
      expect(await isAvailable(30, 250)).toBe(false);
      expect(await isAvailable(1, 190)).toBe(true);

      await choose('noShow');
      const [{ JN, DST }] = phone.connections.sent('ANS');
      expect([JN, Number(DST) & wantsPromotion]).toEqual([1234, wantsPromotion]);
    });

    it('tells the control centre by mail, and then about the job', async () => {
      phone.accept();
      open();
      await choose('Breakdown');
      expect(sendMessage).toHaveBeenCalledExactlyOnceWith('Breakdown');
      expect(phone.sent('PR')).toEqual([{ JN: 1234, PRD: 'Breakdown' }]);
    });

    it('names the job by the number that it has got while the driver was choosing', async () => {
      phone.accept();
      open();
      await phone.update(joined);
      await choose('Breakdown');
      expect(phone.sent('PR')).toMatchObject([{ JN: 900 }]);
    });

    it('leads to the messages for anything else', async () => {
      phone.accept();
      open();
      await choose('other');
      expect(phone.navigation.navigateForward).toHaveBeenCalledWith('/dispatch', {
        queryParams: { jobId: 1234, jobStatus: ACCEPTED, problem: true },
      });
    });

    it('shows that a report is under way, and makes it whole when the link is back', async () => {
      const { isUnderWay } = TestBed.inject(ReportProblemService);
      let mailIsSent: () => void = () => undefined;
      sendMessage.mockReturnValueOnce(new Promise((resolve) => (mailIsSent = resolve)));
      phone.accept();
      open();
      await choose('Breakdown');
      expect(isUnderWay()).toBe(true);
      phone.dropLink();
      mailIsSent();
      await phone.wait(second);
      expect([isUnderWay(), phone.sent('PR')]).toEqual([false, []]);
      phone.connections.latest.reports.opened();
      await phone.wait(0);
      expect(phone.sent('PR')).toEqual([{ JN: 1234, PRD: 'Breakdown' }]);
      expect(phone.alerts.toast).not.toHaveBeenCalled();
    });

    it('says so when a no-show could not be told', async () => {
      phone.accept({}, { jobProgression: ARRIVED });
      open();
      phone.dropLink();
      await phone.wait(0);
      await choose('noShow');
      expect(phone.alerts.toast).toHaveBeenCalledOnce();
      expect(phone.appState.driverStatus.value.wantsPromotion).toBe(false);
    });

    it('tells nothing about the job when the mail has failed', async () => {
      sendMessage.mockRejectedValueOnce(new Error('offline'));
      phone.accept();
      open();
      await choose('Breakdown');
      expect(phone.sent('PR')).toEqual([]);
      expect(phone.alerts.toast).toHaveBeenCalledOnce();
    });
  });

  describe('for wait and return', () => {
    const conversion = () => TestBed.inject(WaitAndReturnService);
    const shown = () => phone.alerts.show.mock.calls.slice(1).map(([{ message }]) => message);
    const confirm = async () => {
      phone.accept();
      const ended = conversion().sendConversion(phone.job as ActiveJob);
      phone.closeAlert('confirm');
      await phone.wait(0);
      return ended;
    };

    it.each([
      ['a way to one place', {}, true],
      ['more stops', { PA: ['A', 'B'] }, false],
      ['a paid card', { PM: 'CCARD' }, false],
    ])('is offered or not with %s', (_, fields, isOffered) => {
      phone.accept(fields);
      expect(conversion().canConvert(phone.job)).toBe(isOffered);
      phone.configure({});
      expect(conversion().canConvert(phone.job)).toBe(false);
    });

    it('names the job by the number that it has got since the question', async () => {
      phone.accept();
      void conversion().sendConversion(phone.job as ActiveJob);
      await phone.update(joined);
      phone.closeAlert('confirm');
      await phone.wait(0);
      expect(phone.sent('WARRQ')).toEqual([{ JN: 900, MI: 1234 }]);
    });

    it.each<[string, () => Promise<void>, unknown[]]>([
      ['the job changes', () => phone.update({ PTI: '10:40' }), []],
      ['it is refused', () => phone.receive('WARRP', { WARERR: 'Too late' }), [{ text: 'Too late' }]],
      ['nobody answers', () => phone.wait(30 * second), ['waitAndReturn.alert.timeout']],
      [
        'the link takes the answer along',
        async () => {
          await phone.reopenLink();
          await phone.wait(10 * second);
        },
        ['waitAndReturn.alert.timeout'],
      ],
      [
        'the answer comes after an outage',
        async () => {
          await phone.reopenLink();
          await phone.wait(5 * second);
          await phone.update({ PTI: '10:40' });
          await phone.wait(30 * second);
        },
        [],
      ],
    ])('ends when %s', async (_, happen, messages) => {
      void confirm();
      await phone.wait(0);
      await conversion().sendConversion(phone.job as ActiveJob);
      expect(phone.sent('WARRQ')).toEqual([{ JN: 1234, MI: 1234 }]);
      await happen();
      expect(shown()).toEqual(messages);
    });
  });
});
