import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { BehaviorSubject, delay, of } from 'rxjs';

import type { AlertAnswer } from '../../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../../app/alerts/error-alert.controller';
import { AlertSoundService } from '../../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../../app/device/app-background-core.service';
import { BatteryStatusService } from '../../app/device/battery-status.service';
import { NotificationService } from '../../app/device/notification.service';
import { JobFareMeter } from '../../faremeter/job-fare-meter';
import { GpsReportService } from '../../location/gps-report.service';
import { StatusRequestListenerService } from '../../location/status-request-listener.service';
import { LocalNotice, LocalNotices } from '../../platform/local-notices';
import { DriverPhone, wait } from '../../signon/testing/driver-phone';
import { SinBinService } from '../../sinbin/sin-bin.service';
import { FlagDownService } from '../flag-down.service';
import { JobCancelAlertController } from '../job-cancel-alert.controller';
import { JobUpdateToastController } from '../job-update-toast.controller';
import { JobUpdateService } from '../job-update.service';
import { FojOfferModalService } from './foj-offer-modal.service';
import { JobOfferModalService } from './job-offer-modal.service';
import { FakeDialogs } from './testing/fake-dialogs';

const second = 1000;
/** Bits of the driver's status. */
const [wantsQueue, wantsPlace] = [4096, 8192];

const job = {
  JN: 1001,
  JG: 1,
  CT: '1767225600',
  PTI: '12:30',
  DM: 1,
  PM: 'CASH',
  PA: '1 High Street',
  PC: 'AB1 2CD',
  PLA: 51500000,
  PLO: -120000,
  DA: 'Station Road',
  DC: 'AB2 3EF',
  DLA: 51510000,
  DLO: -130000,
  PNA: 'Mrs Smith',
  CG: ['1¦Fare¦1¦1¦£¦¦¦¦1¦'],
};
/** What puts it on the fare meter, in a fleet that has one. */
const metered = { FMT: 'Day¦300/1000/120/1;20/200/30/5', CG: ['1¦Day¦1¦1¦£¦¦¦¦1¦'] };
const settings = { JOT: 15, FOJOT: 15, MRE: 3, SBM: 10, JSR: 'Y', JPA: 'Y', JSD: 'Y', JSPT: 'Y' };

/** Offers on their way from the dispatch server to the driver and back, with the real link and the real dialog. */
describe('job offers', () => {
  let phone: DriverPhone;
  let inBackground: BehaviorSubject<boolean | null>;
  let battery: { isOnCharge: boolean };

  const sounds = { play: vi.fn(), stop: vi.fn(), getPath: () => false };
  const notices = { show: vi.fn((_notice: LocalNotice) => Promise.resolve()), remove: vi.fn() };
  const errors = { showToast: vi.fn(), showAlert: vi.fn() };
  const updateToast = { present: vi.fn(), notifyInBackground: vi.fn() };
  const cancelAlert = { present: vi.fn() };
  const toast = vi.fn();
  const navigation = { navigateRoot: vi.fn(() => Promise.resolve(true)), navigateBack: vi.fn() };

  const configure = (changes: object = {}) =>
    phone.receive(`=CFG${JSON.stringify({ ...settings, ...changes })}`);
  const offer = (changes: object = {}) => phone.receive(`T9=J${JSON.stringify({ ...job, ...changes })}`);
  const followOn = (changes: object = {}) =>
    phone.receive(`T9=FOJOFR${JSON.stringify({ ...job, JN: 1004, ...changes })}`);

  /** What has gone to the server under an ID, with the address in front of it. */
  const sent = (id: string): Record<string, unknown>[] =>
    phone.connections.all
      .flatMap(({ frames }) => frames)
      .map((frame) => /^(\w*)=([A-Z]+)(\{.*)$/.exec(frame) ?? [])
      .filter(([, , name]) => name === id)
      .map(([, address, , body]) => ({ address, ...(JSON.parse(body) as Record<string, unknown>) }));

  const dialogs = () => Array.from(document.querySelectorAll('app-job-offer-modal'));
  const buttons = () => Array.from(dialogs().at(-1)?.querySelectorAll('button') ?? []);
  const texts = () => {
    TestBed.tick();
    return buttons().map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
  };
  const tap = async (text: string) => {
    buttons()
      .find(({ textContent }) => textContent.includes(text))
      ?.click();
    await wait(0);
  };
  /** Whether all is as if there had never been an offer. */
  const isOver = () =>
    dialogs().length === 0 &&
    phone.appState.isOnJobOffer.value === 0 &&
    phone.appState.isOnFojOffer.value === 0 &&
    sounds.stop.mock.lastCall?.[0] === 'jobOfferAlertSound';

  beforeEach(async () => {
    vi.useFakeTimers({ now: new Date('2026-01-01T12:00:00Z') });
    vi.clearAllMocks();
    for (const level of ['debug', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockReturnValue();
    }
    inBackground = new BehaviorSubject<boolean | null>(false);
    battery = { isOnCharge: true };
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertSoundService, useValue: sounds },
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: BatteryStatusService, useValue: battery },
        { provide: ErrorAlertController, useValue: errors },
        { provide: GpsReportService, useValue: { onReady: vi.fn() } },
        { provide: LocalNotices, useValue: notices },
        { provide: NavController, useValue: navigation },
        { provide: JobFareMeter, useValue: { end: vi.fn(), restart: vi.fn(), showFare: vi.fn() } },
        { provide: JobUpdateToastController, useValue: updateToast },
        { provide: JobCancelAlertController, useValue: cancelAlert },
        { provide: NotificationService, useValue: { checkPermission: () => Promise.resolve(true) } },
      ],
    });
    phone = new DriverPhone();
    phone.modals.create.mockImplementation(new FakeDialogs().create);
    Object.assign(phone.alerts, { toast });
    TestBed.inject(JobUpdateService).onReady();
    TestBed.inject(StatusRequestListenerService).onReady();
    TestBed.inject(JobOfferModalService).onReady();
    TestBed.inject(FojOfferModalService).onReady();
    phone.appState.markDriverStatusAsInit();
    await phone.signOn();
    await configure();
    await wait(2 * second);
  });

  afterEach(async () => {
    const off = phone.handler.signOff().catch(() => undefined);
    await wait(10 * second);
    await off;
    expect(dialogs()).toEqual([]);
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  it('shows the offer and rejects it when nobody answers', async () => {
    await offer();
    expect(dialogs()[0].querySelector('h1')?.textContent).toBe('Job Offer');
    expect(dialogs()[0].textContent).toContain('1 High Street, AB1 2CD');
    expect(texts()).toEqual(['START RIDE 00:15', 'REJECT']);
    expect(sounds.play).toHaveBeenCalledWith('jobOfferAlertSound');

    await wait(15 * second);
    expect(texts()).toEqual(['START RIDE 00:00', 'REJECT']);
    expect(buttons().every(({ disabled }) => disabled)).toBe(true);
    expect(sent('RE')).toEqual([]);
    await wait(2 * second);
    expect(sent('RE')).toEqual([
      expect.objectContaining({
        address: 'T9',
        JN: 1001,
        AR: false,
        ARR: 'Job Offer timed out, no response from Driver',
      }),
    ]);
    expect(isOver()).toBe(true);
  });

  it('makes an accepted offer the active job', async () => {
    await offer();
    await phone.receive('=DSR{}');
    await phone.receive('=DSR{}');
    expect(sent('DS')).toEqual([]);
    await tap('START RIDE');
    expect(sent('AC')).toEqual([expect.objectContaining({ JN: 1001, DM: 1 })]);
    expect(navigation.navigateRoot).toHaveBeenCalledWith('home/job/1001', { animated: false });
    expect(phone.deviceStore.activeJob.value).toMatchObject({ id: 1001, acceptedTime: new Date() });
    expect(isOver()).toBe(true);

    // The status that was asked for meanwhile: on a job, and no longer to be booked on.
    expect(sent('DS')).toEqual([expect.objectContaining({ JN: 1001 })]);
    expect(Number(sent('DS')[0]['DST']) & (8 | 4096)).toBe(8);
  });

  it('are accepted again without a word when the first time got lost', async () => {
    await offer();
    await tap('START RIDE');
    phone.deviceStore.updateActiveJob({ id: 1001 }, { distance: 900 });
    await offer();
    expect(dialogs()).toEqual([]);
    expect(sent('AC').map(({ JN }) => JN)).toEqual([1001, 1001]);
    expect(phone.deviceStore.activeJob.value?.distance).toBe(900);
  });

  describe('of a job that changes', () => {
    const address = () => phone.deviceStore.activeJob.value?.stops?.at(-1)?.address;
    const confirmAccept = () => phone.receive(`=AC${JSON.stringify({ GUID: sent('AC').at(-1)?.['GUID'] })}`);
    const isToldOfChange = () => {
      TestBed.tick();
      return !!dialogs()[0].querySelector('[role=status]');
    };

    describe.each<[string, (news: object) => Promise<void>]>([
      ['by an update', (news) => phone.receive(`=JU${JSON.stringify({ JN: 1001, JG: 2, ...news })}`)],
      ['by another offer of it', (news) => offer({ JG: 2, ...news })],
      ['by another offer of it without a new generation', (news) => offer(news)],
    ])('%s', (_, change) => {
      it('show what the driver accepts, and take no more time for it', async () => {
        await offer();
        await wait(5 * second);
        expect(isToldOfChange()).toBe(false);
        await change({ DA: 'Airport' });
        expect(isToldOfChange()).toBe(true);
        expect(dialogs()).toHaveLength(1);
        expect(dialogs()[0].textContent).toContain('Airport');
        expect(texts()[0]).toBe('START RIDE 00:10');
        expect(sounds.play).toHaveBeenLastCalledWith('jobUpdateSound');
        await tap('START RIDE');
        expect(address()).toBe('Airport');
        expect(updateToast.present).not.toHaveBeenCalled();
      });

      it('tell the driver of what came after the tap', async () => {
        await offer({ ACACK: true });
        await tap('START RIDE');
        await change({ ACACK: true, DA: 'Airport' });
        await confirmAccept();
        expect(address()).toBe('Airport');
        expect(updateToast.present).toHaveBeenCalledOnce();
        expect(isOver()).toBe(true);
      });

      it('change the job when the acceptance got lost', async () => {
        await configure({ CC: 'GBR', FME: 'Y' });
        await offer(metered);
        await tap('START RIDE');
        phone.deviceStore.updateActiveJob({ id: 1001 }, { distance: 900 });
        await change({ ...metered, DA: 'Airport' });
        await change({ ...metered, DA: 'Airport' });
        expect(address()).toBe('Airport');
        expect(phone.deviceStore.activeJob.value?.distance).toBe(900);
        expect(updateToast.present).toHaveBeenCalledOnce();
      });

      it('call a driver who looks at another app once more', async () => {
        inBackground.next(true);
        await offer();
        await wait(second);
        await change({ DA: 'Airport', DC: '' });
        const [first, last] = notices.show.mock.calls.map(([notice]) => notice);
        expect(last).toMatchObject({ id: first.id, text: expect.stringContaining('To: Airport') as string });
        await wait(14 * second + 1);
        expect(sent('RE')).toHaveLength(1);
      });

      it('are of that job also before they can be shown', async () => {
        phone.post.mockReturnValueOnce(of({}).pipe(delay(400)) as never);
        phone.appState.setSession({ jwt: 'newer token' });
        await offer();
        await change({ DA: 'Airport' });
        await wait(500);
        expect(dialogs()[0].textContent).toContain('Airport');
      });
    });

    it('say nothing of what the driver knows already', async () => {
      await configure({ CC: 'GBR', FME: 'Y' });
      await offer(metered);
      await phone.receive(`T4=J${JSON.stringify({ ...job, ...metered, JOPS: true })}`);
      expect(isToldOfChange()).toBe(false);
      await phone.receive('=JU{"JN":1001,"JG":2,"DA":"Airport"}');
      sounds.play.mockClear();
      await phone.receive(`T5=J${JSON.stringify({ ...job, JG: 2, DA: 'Airport' })}`);
      await phone.receive(`T6=J${JSON.stringify({ ...job, DA: 'Mill' })}`);
      expect(sounds.play).not.toHaveBeenCalled();
      expect(dialogs()[0].textContent).toContain('Airport');
      await tap('REJECT');
      expect(sent('RE')).toMatchObject([{ address: 'T6', JN: 1001 }]);
    });

    it('follow it into a shared job, and go with the last of its journeys', async () => {
      await offer();
      const shared = { JN: 90, MI: [1001, 1002], PA: ['High Street', 'Mill'], DA: ['Station', 'Sea'] };
      await phone.receive(
        `=JU${JSON.stringify({ ...job, ...shared, ML: [0, 1, 0, 1], PX: [0, 0, -1, -1] })}`,
      );
      expect(phone.appState.isOnJobOffer.value).toBe(90);
      await phone.receive('=JC{"JN":1002}');
      expect(dialogs()).toHaveLength(1);
      await phone.receive('=JC{"JN":1001}');
      expect(isOver()).toBe(true);
    });

    it('are confirmed as they were to be, whatever the update leaves out', async () => {
      await offer({ ACACK: true });
      await phone.receive(`=JU${JSON.stringify({ ...job, JG: 2, DA: 'Airport' })}`);
      await tap('START RIDE');
      expect(phone.deviceStore.activeJob.value).toBeNull();
      await confirmAccept();
      expect(address()).toBe('Airport');
    });

    it.each<[string, typeof toast | undefined, (() => unknown)[]]>([
      ['open', toast, [offer]],
      ['to follow on', toast, [() => followOn({ JN: 1001 })]],
      ['to follow on, and turned down', undefined, [() => followOn({ JN: 1001 }), () => tap('REJECT')]],
      [
        'accepted, and not confirmed yet',
        cancelAlert.present,
        [() => offer({ ACACK: true }), () => tap('START RIDE')],
      ],
    ])('go when the control centre takes them back while they are %s', async (_, word, steps) => {
      for (const step of steps) {
        await step();
      }
      await phone.receive('=JC{"JN":1001,"REA":"No show","RQP":true}');
      expect(isOver()).toBe(true);
      for (const each of [toast, cancelAlert.present]) {
        expect(each).toHaveBeenCalledTimes(each === word ? 1 : 0);
      }
      // Whoever has given up a place on the queue for the job gets it back.
      const wishes = sent('DS').map(({ DST }) => Number(DST) & (wantsQueue + wantsPlace));
      expect(wishes).toEqual(word === cancelAlert.present ? [wantsQueue + wantsPlace] : []);
      await wait(20 * second);
      expect(phone.deviceStore.activeJob.value).toBeNull();
      expect(sent('RE')).toEqual([]);
    });
  });

  describe('that ask for an acknowledgement', () => {
    beforeEach(async () => {
      await offer({ ACACK: true });
      await tap('START RIDE');
    });

    it('ask a silent server twice, and then tell the driver', async () => {
      expect(dialogs()).toHaveLength(1);
      await wait(11 * second);
      await phone.openLink();
      const guids = sent('AC').map(({ GUID }) => GUID);
      expect(guids).toHaveLength(2);
      expect(new Set(guids).size).toBe(2);
      expect(errors.showToast).not.toHaveBeenCalled();
      await wait(10 * second);
      expect(errors.showToast).toHaveBeenCalledExactlyOnceWith(ErrorCode.ACCEPT_JOB_TIMEOUT);
      expect(phone.deviceStore.activeJob.value).toBeNull();
      expect(isOver()).toBe(true);
    });

    it('are the driver’s with the answer, or not at all', async () => {
      const { GUID } = sent('AC')[0];
      await phone.receive(`=ERROR${JSON.stringify({ GUID, ERRID: 1 })}`);
      expect(errors.showToast).toHaveBeenCalledExactlyOnceWith(ErrorCode.ACCEPT_JOB_ERROR);
      expect(phone.deviceStore.activeJob.value).toBeNull();
      expect(isOver()).toBe(true);

      await offer({ JN: 1007, ACACK: true });
      await tap('START RIDE');
      await phone.receive(`=AC${JSON.stringify({ GUID: sent('AC')[1]['GUID'] })}`);
      expect(phone.deviceStore.activeJob.value?.id).toBe(1007);
    });

    it.each([2, 25])('are asked about again when the link has been down for %i s', async (seconds) => {
      phone.connections.latest.end({ type: 'close', code: 1006 });
      await wait(seconds * second);
      await phone.openLink();
      expect(errors.showToast).not.toHaveBeenCalled();
      expect(sent('CO')).toHaveLength(1);
      const last = sent('AC').at(-1);
      expect(phone.connections.latest.frames.at(-1)).toContain(`"GUID":"${String(last?.['GUID'])}"`);
      await phone.receive(`=AC${JSON.stringify({ GUID: last?.['GUID'] })}`);
      expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
    });

    it.each([2, 12])(
      'are the driver’s by the first receipt, also after %i s without a link',
      async (seconds) => {
        const first = sent('AC')[0]['GUID'];
        phone.connections.latest.end({ type: 'close', code: 1006 });
        await wait(seconds * second);
        await phone.openLink();
        await phone.receive(`=AC${JSON.stringify({ GUID: first })}`);
        const last = sent('AC').at(-1)?.['GUID'];
        expect(last).not.toBe(first);
        await phone.receive(`=ERROR${JSON.stringify({ GUID: last, ERRID: 1 })}`);
        expect(errors.showToast.mock.calls).toEqual([]);
        expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
      },
    );

    it('are asked about over a new link when the old one hangs, with the whole time for the answer', async () => {
      await wait(19.9 * second);
      await phone.openLink();
      await wait(5 * second);
      await phone.receive(`=AC${JSON.stringify({ GUID: sent('AC').at(-1)?.['GUID'] })}`);
      expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
    });

    it('are over when they are called off, whatever the driver takes next', async () => {
      await phone.receive('=JC{"JN":1001}');
      await offer({ JN: 1007 });
      await tap('START RIDE');
      await wait(20 * second);
      expect(errors.showToast).not.toHaveBeenCalled();
      expect(sent('RE')).toEqual([]);
    });

    it('are not spoken of any more to a driver who has taken the next one', async () => {
      const { GUID } = sent('AC')[0];
      await offer({ JN: 1007 });
      await tap('START RIDE');
      await phone.receive(`=ERROR${JSON.stringify({ GUID, ERRID: 1 })}`);
      expect(errors.showToast).not.toHaveBeenCalled();
      expect(phone.deviceStore.activeJob.value?.id).toBe(1007);
    });
  });

  it('are turned down for a driver in the sin bin, unless the job was meant for this one', async () => {
    const sinBin = TestBed.inject(SinBinService);
    sinBin.addCurrUserToSinBin(Date.now() / 1000 + 600);
    await offer();
    expect(dialogs()).toEqual([]);
    expect(sent('RE')).toEqual([
      expect.objectContaining({ address: 'T9', AR: true, ARR: 'Driver is in the sin bin' }),
    ]);
    await offer({ DM: 2 });
    await tap('START RIDE');
    expect(sinBin.getCurrUserInSinBin()).toBeNull();
    expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
  });

  describe('that are one too many to reject', () => {
    const answer = (role: string) => Promise.resolve({ role, inputs: {} });

    beforeEach(async () => {
      for (const JN of [1, 4, 7]) {
        await offer({ JN });
        await tap('REJECT');
      }
      expect(sent('RE').map(({ JN, QBF }) => [JN, QBF])).toEqual([
        [1, undefined],
        [4, undefined],
        [7, undefined],
      ]);
      expect(phone.alerts.ask).not.toHaveBeenCalled();
    });

    it('ask first, and then lead into the sin bin', async () => {
      await offer();
      phone.alerts.ask.mockReturnValueOnce(answer('cancel'));
      await tap('REJECT');
      expect(phone.alerts.ask.mock.lastCall?.[0].message).toEqual({
        key: 'components.jobOffer.rejectConfirmSBMessage',
        params: { sinBinDuration: 10 },
      });
      expect(dialogs()).toHaveLength(1);

      phone.alerts.ask.mockReturnValueOnce(answer('confirm'));
      await tap('REJECT');
      expect(sent('RE').at(-1)).toMatchObject({ JN: 1001, QBF: true });
      expect(TestBed.inject(SinBinService).getCurrUserInSinBin()?.expirySecs).toBe(Date.now() / 1000 + 600);
      expect(isOver()).toBe(true);
    });

    it('lead nowhere when the control centre takes them back', async () => {
      const due = () => TestBed.inject(SinBinService).getCurrUserRejectCount()?.expirySecs;
      await offer();
      expect(due()).toBe(Date.now() / 1000 + 600);
      await phone.receive('=JC{"JN":1001}');
      expect(due()).toBe(0);
    });

    it('run out under the question', async () => {
      await offer();
      let confirm!: (answer: AlertAnswer) => void;
      phone.alerts.ask.mockReturnValueOnce(new Promise((resolve) => (confirm = resolve)));
      await tap('REJECT');
      const isOutOfDate = vi.fn();
      phone.alerts.ask.mock.lastCall?.[0].until?.subscribe(isOutOfDate);
      await wait(16 * second);
      confirm({ role: 'confirm', inputs: {} });
      await wait(second);
      expect(
        sent('RE')
          .slice(3)
          .map(({ ARR }) => ARR),
      ).toEqual(['Job Offer timed out, no response from Driver']);
      expect(isOutOfDate).toHaveBeenCalled();
      expect(isOver()).toBe(true);
    });
  });

  it('can be open at the same time, and only one becomes the job', async () => {
    await offer();
    await offer();
    await wait(5 * second);
    await offer({ JN: 1004 });
    expect(dialogs()).toHaveLength(2);
    // The first runs out without a word, as its place is taken.
    await wait(12 * second);
    expect(dialogs()).toHaveLength(1);
    expect(sent('RE')).toEqual([]);
    expect(phone.appState.isOnJobOffer.value).toBe(1004);
    expect(sounds.stop).not.toHaveBeenCalled();

    await offer({ JN: 1007, MC: true });
    expect(texts()[0]).toBe('ACCEPT 00:15');
    await tap('ACCEPT');
    expect(phone.deviceStore.activeJob.value?.id).toBe(1007);
    expect(sent('AC')).toHaveLength(1);
    expect(isOver()).toBe(true);
  });

  it('go back to the server when it confirms them to a driver who has taken another one', async () => {
    await offer({ ACACK: true });
    await tap('START RIDE');
    await offer({ JN: 1004 });
    await tap('START RIDE');
    expect(phone.deviceStore.activeJob.value?.id).toBe(1004);
    await phone.receive(`=AC${JSON.stringify({ GUID: sent('AC')[0]['GUID'] })}`);
    expect(sent('RE')).toEqual([
      expect.objectContaining({ address: 'T9', JN: 1001, AR: true, ARR: 'Driver has taken another job' }),
    ]);
    expect(errors.showToast).toHaveBeenCalledExactlyOnceWith(ErrorCode.ACCEPTED_JOB_RETURNED);
    expect(phone.deviceStore.activeJob.value?.id).toBe(1004);
    expect(isOver()).toBe(true);
  });

  it('go back to the server when it stays silent until the driver has taken another one', async () => {
    await offer({ ACACK: true });
    await tap('START RIDE');
    await offer({ JN: 1004 });
    await tap('START RIDE');
    await wait(25 * second);
    expect(sent('AC').map(({ JN }) => JN)).toEqual([1001, 1004]);
    expect(sent('RE')).toMatchObject([{ JN: 1001, ARR: 'Driver has taken another job' }]);
  });

  describe('go back to the server from a driver who takes a passenger on in the street', () => {
    const hire = async () => {
      void TestBed.inject(FlagDownService).sendFlagDown();
      await wait(0);
    };
    const confirmAccept = () => phone.receive(`=AC${JSON.stringify({ GUID: sent('AC')[0]['GUID'] })}`);

    it.each<[string, number, (() => unknown)[]]>([
      ['after the tap', 0, [hire, offer]],
      ['while they are open', 0, [offer, hire]],
      [
        'while they wait to be confirmed',
        1,
        [() => offer({ ACACK: true }), () => tap('START RIDE'), hire, confirmAccept],
      ],
    ])('%s', async (_, toasts, steps) => {
      await configure({ SFD: 'Y' });
      phone.appState.setSession({ ondrelMsgAckVersion: 1 });
      Object.assign(phone.alerts, { whileLoading: (_text: unknown, work: () => unknown) => work() });
      for (const step of steps) {
        await step();
      }
      await phone.receive(`=STH${JSON.stringify({ GUID: sent('STH')[0]['GUID'] })}`);
      await offer({ JN: 1004 });
      expect(phone.deviceStore.activeJob.value).toMatchObject({ isFlagDownJob: true, id: undefined });
      expect(dialogs()).toEqual([]);
      expect(phone.appState.isOnJobOffer.value).toBe(0);
      expect(errors.showToast).toHaveBeenCalledTimes(toasts);
      const returned = { AR: true, ARR: 'Driver has taken another job' };
      expect(sent('RE')).toMatchObject([
        { ...returned, JN: 1001 },
        { ...returned, JN: 1004 },
      ]);
      expect(TestBed.inject(SinBinService).getCurrUserRejectCount()?.rejectCount ?? 0).toBe(0);
    });
  });

  it('take no place of a street hire that has its number before they are confirmed', async () => {
    await configure({ SFD: 'Y' });
    await offer({ ACACK: true });
    await tap('START RIDE');
    void TestBed.inject(FlagDownService).sendFlagDown();
    await wait(0);
    expect(isOver()).toBe(true);
    await phone.receive(`=JU${JSON.stringify({ ...job, JN: 1004 })}`);
    await phone.receive(`=AC${JSON.stringify({ GUID: sent('AC')[0]['GUID'] })}`);
    expect(phone.deviceStore.activeJob.value?.id).toBe(1004);
    expect(sent('RE')).toMatchObject([{ JN: 1001, ARR: 'Driver has taken another job' }]);
  });

  it('end with the shift, and come again in the next', async () => {
    await offer();
    const off = phone.handler.signOff();
    await wait(0);
    expect(isOver()).toBe(true);
    await phone.endClosed();
    await off;
    await phone.signOn();

    // The settings may come after the first offer.
    await offer({ JN: 1004 });
    await wait(3 * second);
    expect(dialogs()).toEqual([]);
    await configure();
    expect(texts()[0]).toBe('START RIDE 00:12');
    await tap('REJECT');
    expect(sent('RE').map(({ JN }) => JN)).toEqual([1004]);
    expect(isOver()).toBe(true);
    await phone.receive('=DSR{}');
    expect(sent('DS').length).toBeGreaterThan(0);
  });

  it('leave nothing behind when the answer cannot be sent', async () => {
    await offer();
    phone.connections.latest.end({ type: 'close' });
    await wait(0);
    await tap('START RIDE');
    expect(errors.showToast).toHaveBeenCalledExactlyOnceWith(ErrorCode.ACCEPT_JOB_ERROR);
    expect(phone.deviceStore.activeJob.value).toBeNull();
    expect(isOver()).toBe(true);

    await wait(second);
    await phone.openLink();
    await offer({ JN: 1004 });
    phone.connections.latest.end({ type: 'close' });
    await wait(0);
    await tap('REJECT');
    expect(isOver()).toBe(true);
    await wait(second);
    await phone.openLink();
    expect(sent('RE').map(({ JN }) => JN)).toEqual([1004]);
  });

  describe('that are accepted by themselves', () => {
    beforeEach(async () => {
      phone.replies['getdriverproperties'] = { autoAccept: { isActive: true } };
      phone.appState.setSession({ jwt: 'new token' });
    });

    it('leave the driver a moment to say no', async () => {
      await offer();
      expect(texts()[0]).toBe('START RIDE 00:03');
      await wait(5 * second);
      expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
    });

    it.each([
      [400, 'START RIDE 00:03'],
      [5000, 'START RIDE 00:15'],
    ])('are the driver’s, also when that is known only after %i ms', async (time, text) => {
      phone.post.mockReturnValueOnce(of({ autoAccept: { isActive: true } }).pipe(delay(time)) as never);
      phone.appState.setSession({ jwt: 'newer token' });
      await offer();
      expect(dialogs()).toEqual([]);
      await wait(500);
      expect(texts()[0]).toBe(text);
      await wait(17 * second);
      expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
    });

    it('tell a driver who looks at another app', async () => {
      inBackground.next(true);
      await offer({ PTI: undefined });
      expect(notices.show.mock.lastCall?.[0]).toMatchObject({
        title: 'New Job Offer #1001',
        text: 'From: 1 High Street, AB1 2CD\nTo: Station Road, AB2 3EF',
      });
      await wait(3 * second + 1);
      expect(phone.deviceStore.activeJob.value?.id).toBe(1001);
      expect(notices.show.mock.lastCall?.[0].text).toBe(
        'Job Offer Automatically Accepted. Continue in the app',
      );
      inBackground.next(false);
      notices.show.mockClear();
      await wait(60 * second);
      expect(notices.show).not.toHaveBeenCalled();
    });

    it('count as accepted behind another app, too, when the control centre takes them back', async () => {
      inBackground.next(true);
      await offer({ ACACK: true });
      await wait(3 * second + 1);
      await phone.receive('=JC{"JN":1001,"RQP":true}');
      expect(cancelAlert.present).toHaveBeenCalledOnce();
      expect(sent('DS')).toHaveLength(1);
    });

    it('are told to have failed, not to have expired, when the server refuses that', async () => {
      inBackground.next(true);
      await offer({ ACACK: true });
      await wait(3 * second + 1);
      notices.show.mockClear();
      await phone.receive(`=ERROR${JSON.stringify({ GUID: sent('AC')[0]['GUID'], ERRID: 1 })}`);
      expect(errors.showAlert).toHaveBeenCalledExactlyOnceWith(ErrorCode.ACCEPT_JOB_ERROR);
      expect(notices.show).not.toHaveBeenCalled();
    });

    it.each<[string, () => unknown]>([
      ['job', () => phone.deviceStore.clearActiveJob()],
      ['shift', () => phone.receive('=SOR{"SRE":false}')],
    ])('call the driver no longer than the %s lasts', async (_, end) => {
      inBackground.next(true);
      await offer();
      await wait(3 * second + 1);
      const { id } = notices.show.mock.lastCall?.[0] as LocalNotice;
      notices.show.mockClear();
      void end();
      await wait(60 * second);
      expect(notices.show).not.toHaveBeenCalledWith(expect.objectContaining({ id }));
      expect(notices.remove).toHaveBeenCalledWith(id);
    });

    it('need the cradle as others do', async () => {
      await configure({ PMC: 'Y', JOA: 10 });
      battery.isOnCharge = false;
      inBackground.next(true);
      await offer();
      await wait(24 * second);
      expect(sent('RE')).toEqual([]);
      await wait(second);
      expect(sent('RE')).toHaveLength(1);
      expect(sent('AC')).toEqual([]);
      expect(notices.show.mock.lastCall?.[0].text).toBe('Job Offer has expired, and was rejected');
    });
  });

  it('call a driver who looks at another app until the driver is back', async () => {
    inBackground.next(true);
    await offer({ JOPS: true });
    // The server's push does it first.
    expect(notices.show).not.toHaveBeenCalled();
    // The other app is the phone's settings.
    vi.setSystemTime(Date.now() - 3600 * second);
    await wait(8 * second);
    expect(notices.show.mock.calls.map(([{ text }]) => text)).toEqual([
      'Pickup Time 12:30\nFrom: 1 High Street, AB1 2CD\nTo: Station Road, AB2 3EF',
    ]);
    expect(dialogs()).toEqual([]);
    inBackground.next(false);
    await wait(0);
    expect(texts()[0]).toBe('START RIDE 00:07');
    await wait(5 * second);
    expect(notices.show).toHaveBeenCalledOnce();
  });

  describe('to follow on', () => {
    beforeEach(async () => {
      phone.appState.setDriverStatus({ isOnDespatchedJob: true });
      await followOn();
      expect(dialogs()[0].querySelector('h1')?.textContent).toBe('Follow-On Job Offer');
      expect(texts()).toEqual(['ACCEPT 00:15', 'REJECT']);
    });

    it.each([
      ['ACCEPT', 'FOJACC', ErrorCode.ACCEPT_FOJ_TIMEOUT],
      ['REJECT', 'FOJREJ', ErrorCode.REJECT_FOJ_TIMEOUT],
    ])('%s takes two tries at most', async (button, id, error) => {
      await tap(button);
      await wait(11 * second);
      await phone.openLink();
      await wait(10 * second);
      expect(sent(id).map(({ JN }) => JN)).toEqual([1004, 1004]);
      expect(errors.showToast).toHaveBeenCalledExactlyOnceWith(error);
      expect(isOver()).toBe(true);
      expect(phone.deviceStore.activeJob.value).toBeNull();
    });

    it('are turned down also when the link was down for half a minute', async () => {
      phone.connections.latest.end({ type: 'close', code: 1006 });
      await tap('REJECT');
      expect(dialogs()).toEqual([]);
      await wait(35 * second);
      expect(sent('FOJREJ')).toEqual([]);
      await phone.openLink();
      expect(sent('FOJREJ').map(({ JN }) => JN)).toEqual([1004]);
      await phone.receive(`=ACK${JSON.stringify({ GUID: sent('FOJREJ')[0]['GUID'] })}`);
      await wait(20 * second);
      expect(errors.showToast.mock.calls).toEqual([]);
      expect(sent('FOJREJ')).toHaveLength(1);
    });

    it.each<[string, () => unknown]>([
      ['turned down, too', () => tap('REJECT')],
      ['called off', () => phone.receive('=JC{"JN":1004}')],
    ])(
      'keep nothing that the job asks waiting for the answer to a reject, with another %s',
      async (_, end) => {
        await followOn({ JN: 1005 });
        await tap('REJECT');
        expect(phone.appState.isOnFojOffer.value).toBe(1004);
        await end();
        expect(phone.appState.isOnFojOffer.value).toBe(0);
      },
    );

    it.each<[string, () => unknown]>([
      ['runs out', () => wait(17 * second)],
      ['the job ends', () => phone.appState.setDriverStatus({ isOnDespatchedJob: false })],
    ])('go without a word when %s', async (_, event) => {
      await event();
      await wait(0);
      expect(isOver()).toBe(true);
      expect(sent('FOJREJ')).toEqual([]);
    });

    const accept = async () => {
      await tap('ACCEPT');
      await phone.receive(`=ACK${JSON.stringify({ GUID: sent('FOJACC')[0]['GUID'] })}`);
    };

    it.each<[string, object, () => unknown]>([
      ['the driver has accepted', {}, accept],
      ['accept themselves', { FOJOAOE: 'Y' }, () => wait(17 * second)],
      [
        'do so, and come once more',
        { FOJOAOE: 'Y' },
        async () => {
          await wait(17 * second);
          await followOn({ JN: 1005 });
          await accept();
        },
      ],
    ])('that %s are not taken back without a word', async (_, changes, event) => {
      await followOn({ JN: 1005, ...changes });
      await event();
      await phone.receive('=JC{"JN":1006}');
      expect(cancelAlert.present).not.toHaveBeenCalled();
      await phone.receive('=JC{"JN":1005,"REA":"No show"}');
      expect(cancelAlert.present).toHaveBeenCalledExactlyOnceWith(
        expect.objectContaining({ jobId: 1005, reason: 'No show' }),
      );
    });

    it('say no more once the server has offered them for good before its word on the acceptance', async () => {
      await tap('ACCEPT');
      await wait(5 * second);
      phone.appState.setDriverStatus({ isOnDespatchedJob: false });
      await offer({ JN: 1004 });
      await tap('REJECT');
      await wait(6 * second);
      await phone.receive('=JC{"JN":1004,"REA":"No show"}');
      expect(cancelAlert.present).not.toHaveBeenCalled();
    });

    it('make way for an offer of a job', async () => {
      await offer();
      expect(dialogs()).toHaveLength(1);
      expect(texts()[0]).toBe('START RIDE 00:15');
      expect(phone.appState.isOnFojOffer.value).toBe(0);
    });
  });
});
