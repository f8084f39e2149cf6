import { TestBed } from '@angular/core/testing';

import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { QueueListItem } from '../queues/model/queue-list-item';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { SinBinHandlerService } from './sin-bin-handler.service';
import { SinBinService } from './sin-bin.service';

const second = 1000;
const minute = 60 * second;
const now = Date.UTC(2026, 0, 5, 12) / 1000;

describe('SinBinHandlerService', () => {
  let phone: DriverPhone;
  let sinBin: SinBinService;

  /** What the driver was told since the last look. */
  const told = () => {
    const texts = phone.alerts.show.mock.calls.map(([{ message }]) =>
      TestBed.inject(AlertTexts).plain(message as AlertText),
    );
    phone.alerts.show.mockClear();
    return texts;
  };
  const status = () => phone.appState.driverStatus.value;
  const bookOn = () => {
    phone.appState.setCurrentQueue({ id: 4, name: 'Station' } as QueueListItem);
    phone.appState.setDriverStatus({ wantsBookingOn: true });
  };

  beforeEach(() => {
    vi.useFakeTimers({ now: now * 1000 });
    vi.spyOn(console, 'debug').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [{ provide: AlertSoundService, useValue: { play: vi.fn(), stop: vi.fn() } }],
    });
    phone = new DriverPhone();
    phone.alerts.show.mockImplementation(() => Promise.resolve({ close: vi.fn() }) as never);
    sinBin = TestBed.inject(SinBinService);
    TestBed.inject(SinBinHandlerService).onReady();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });

  describe('during a shift', () => {
    beforeEach(async () => {
      await phone.signOn();
      await phone.receive('=CFG{"SBM":5}');
      bookOn();
    });

    it('follows the control centre in, to another end, and out', async () => {
      sinBin.updateCurrUserRejectCount();
      await phone.receive('=CSB{"SBM":30,"REA":"late"}');
      expect(told()).toEqual(['The Control Centre has put you in Sin Bin for 30 Min because: late']);
      expect(status().wantsBookingOn).toBe(false);
      expect(sinBin.getCurrUserRejectCount()).toBeNull();
      expect(sinBin.getCurrUserInSinBin()?.expirySecs).toBe(now + 30 * 60);

      bookOn();
      await phone.receive('=CSB{"SBM":60,"REA":"late"}');
      expect(told()).toEqual([]);
      expect(status().wantsBookingOn).toBe(false);

      await phone.receive('=CSB{"SBM":0,"REA":"sorry"}');
      expect(told()).toEqual(['The Control Centre has taken you out of Sin Bin because: sorry']);
      expect(phone.deviceStore.sinBinUsers.value).toEqual({});
      await wait(60 * minute);
      expect(told()).toEqual([]);
    });

    it('ends by itself, and does not book the driver on again', async () => {
      sinBin.addCurrUserToSinBin(now + 90);
      await wait(0);
      expect(told()).toEqual(['You have been put in the Sin Bin for 2 Min']);
      // The driver puts the clock forward.
      vi.setSystemTime(Date.now() + 60 * minute);
      await wait(88 * second);
      expect(told()).toEqual([]);
      await wait(4 * second);
      expect(told()).toEqual(['You have been taken out of the Sin Bin']);
      expect(status().wantsBookingOn).toBe(false);
    });

    it.each<[string, () => void, () => void]>([
      ['an offer', () => phone.appState.setIsOnJobOffer(7), () => phone.appState.setIsOnJobOffer(0)],
      [
        'a job',
        () => phone.appState.setDriverStatus({ isOnDespatchedJob: true }),
        () => phone.appState.setDriverStatus({ isOnDespatchedJob: false }),
      ],
    ])('lets the driver see to %s first', async (_what, begin, end) => {
      begin();
      await phone.receive('=CSB{"SBM":30}');
      await wait(5 * minute);
      expect(told()).toEqual([]);
      end();
      await wait(2 * second);
      expect(told()).toEqual(['You have been put in the Sin Bin for 25 Min']);

      await phone.receive('=CSB{"SBM":0}');
      told();
      begin();
      await phone.receive('=CSB{"SBM":1}');
      await wait(2 * minute);
      end();
      await wait(2 * second);
      expect(told()).toEqual([]);
    });

    it('says which queue the driver is off where the fleet only books off', async () => {
      await phone.receive('=CFG{"SBM":0}');
      sinBin.onForceBookOff.next();
      expect(told()).toEqual(['You have been booked off the Station queue']);
      expect(status().wantsBookingOn).toBe(false);

      phone.appState.setCurrentQueue(null);
      sinBin.onForceBookOff.next();
      expect(told()).toEqual([]);
    });
  });

  it('takes a running sin bin into the next shift without telling of it or booking off again', async () => {
    phone.deviceStore.setSinBinUsers({
      5: {
        101: { expirySecs: now + 600, reason: '', pending: false, forcedIn: true, forcedOut: false },
        102: { expirySecs: now + 999, reason: '', pending: true, forcedIn: true, forcedOut: false },
      },
    });
    await phone.signOn();
    bookOn();
    await wait(5 * minute);
    expect(told()).toEqual([]);
    expect(status().wantsBookingOn).toBe(true);
    await wait(5 * minute + 2 * second);
    expect(told()).toEqual(['You have been taken out of the Sin Bin']);
  });

  it('says nothing of a sin bin that ended between two shifts', async () => {
    await phone.signOn();
    await phone.receive('=CSB{"SBM":30}');
    const signedOff = phone.handler.signOff();
    await wait(0);
    await phone.endClosed();
    await signedOff;
    told();
    await wait(31 * minute);
    await phone.signOn();
    await wait(2 * second);
    expect(told()).toEqual([]);
    expect(status().wantsBookingOn).toBe(true);
  });

  it('finds who closed the app to get around the sin bin', async () => {
    sinBin.updateCurrUserRejectExpiry(now + 600);
    await phone.signOn();
    await wait(0);
    expect(told()).toEqual(['You have been put in the Sin Bin for 10 Min']);
    expect(sinBin.getCurrUserRejectCount()).toBeNull();
  });

  it('keeps the count when only the threatened end changes', () => {
    sinBin.updateCurrUserRejectExpiry(0);
    expect(sinBin.getCurrUserRejectCount()).toBeNull();
    sinBin.updateCurrUserRejectCount();
    sinBin.updateCurrUserRejectExpiry(now + 600);
    sinBin.updateCurrUserRejectCount();
    expect(sinBin.getCurrUserRejectCount()).toEqual({ rejectCount: 2, expirySecs: now + 600 });
  });
});
