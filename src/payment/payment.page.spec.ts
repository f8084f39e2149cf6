import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { NEVER } from 'rxjs';

import { AlertOptions, AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertTexts } from '../app/alerts/alert-texts.service';
import { ModalController } from '../app/alerts/modal-controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import english from '../assets/i18n/en.json';
import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { WireValue } from '../dispatch/messages/msg';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { FakeConnections } from '../dispatch/socket/testing/fake-connections';
import { MessageFilter, OPEN_CONNECTION, WebsocketService } from '../dispatch/socket/websocket.service';
import { FareMeterService } from '../faremeter/fare-meter.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { ActiveJob, JobProgression, JobRecord } from '../jobs/model/active-job';
import { JobMessageParser } from '../jobs/model/job-message-parser';
import { LocationProvider } from '../location/location-provider';
import { LoginService } from '../login/login.service';
import { Platform } from '../platform/platform';
import { DriverVehiclesService } from '../signon/driver-vehicles.service';
import { SelectVehicleService } from '../signon/select-vehicle.service';
import { SignOnSettingsService } from '../signon/sign-on-settings.service';
import { PaymentPage } from './payment.page';
import { PostJobCompletionService } from './post-job-completion.service';
import { SignatureService } from './signature.service';

const second = 1000;
const parking = '1¦Parking¦1¦1¦£¦¦¦¦1¦';
const fare = '0¦Fare¦10¦10¦£¦¦¦¦1¦';
const card = { PM: 'CCARD', CCN: '4242', CCE: '12/27' };

/** What the server says of a job, by the wire's own keys. */
const wireJob = (fields: object) => ({
  JN: 7,
  JG: 1,
  PA: 'High Street',
  PLA: 52_000_000,
  PLO: -1_000_000,
  DA: 'Station',
  DLA: 52_100_000,
  DLO: -1_100_000,
  PM: 'CASH',
  CG: [fare, parking],
  ...fields,
});

/** The page with the real link under it, between a driver and a server that the test plays. */
describe('the payment page', () => {
  let connections: FakeConnections;
  let appState: AppStateService;
  let store: DeviceStoreService;
  /** The open alerts, newest last. */
  let open: { options: AlertOptions; close: (role?: string) => void }[];

  const navigation = { navigateRoot: vi.fn(), navigateForward: vi.fn(), navigateBack: vi.fn() };
  const dialogs = { showEarnings: vi.fn(), showPassengerRating: vi.fn() };
  const signatures = { navigateToSignature: vi.fn() };

  /** The question for the tariff of the journey. */
  let offeredTariffs: readonly string[] | undefined;
  let chooseTariff: (name: string) => void;
  const modals = {
    create: ({ componentProps }: { componentProps: { names: readonly string[] } }) => {
      offeredTariffs = componentProps.names;
      const closed = new Promise((resolve) => (chooseTariff = (data) => resolve({ data })));
      return Promise.resolve({
        present: () => Promise.resolve(),
        onDidDismiss: () => closed,
        dismiss: vi.fn(),
      });
    },
  };

  const alerts = {
    whileLoading: (_text: unknown, work: () => Promise<unknown>) => work(),
    toast: vi.fn(),
    ask: (options: AlertOptions) =>
      new Promise((resolve) => {
        const alert = {
          options,
          close: (role?: string) => {
            open = open.filter((other) => other !== alert);
            resolve({ role });
          },
        };
        open.push(alert);
        options.until?.subscribe(() => alert.close());
      }),
    show: (options: AlertOptions): Promise<object> => Promise.resolve({ closed: alerts.ask(options) }),
  };
  const alertText = () => {
    const { message } = open.at(-1)?.options ?? {};
    return message && TestBed.inject(AlertTexts).plain(message);
  };
  const answer = async (role: string) => {
    open.at(-1)?.close(role);
    await wait();
  };
  /** The app has replaced the connection that gave no answer. */
  const reconnect = async () => {
    await wait(second);
    connections.latest.reports.opened();
    await wait(second);
  };

  const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
  const receive = async (id: string, fields: object) => {
    connections.latest.reports.received(`=${id}${JSON.stringify(fields)}`);
    await wait();
  };
  const sent = (id: string) => connections.sent(id);

  const configure = (settings: Readonly<Record<string, WireValue>> = {}) =>
    appState.setSession({
      driverConfig: DriverConfig.init(
        Object.assign(new WsMsg.Config(), { countryCode: 'GBR', bookOnAfterPd: 'Y' }, settings),
      ),
    });
  const arrive = (fields: object = {}, more: JobRecord = {}) => {
    const message = new WsMsg.Job();
    Object.assign(message.fields, wireJob(fields));
    store.setActiveJob(
      ActiveJob.init({
        ...JobMessageParser.init(message),
        jobProgression: JobProgression.PAY,
        currentDestinationIndex: 1,
        ...more,
      }),
    );
  };

  const openPage = async () => {
    const fixture = TestBed.createComponent(PaymentPage);
    await wait();
    fixture.componentInstance.ionViewDidEnter();
    await wait();
    const screen = () => {
      fixture.detectChanges();
      return fixture.nativeElement as HTMLElement;
    };
    const field = () => screen().querySelector('input') as HTMLInputElement;
    const buttons = () => Array.from(screen().querySelectorAll<HTMLButtonElement>('ion-footer button'));
    const button = () => buttons()[0];
    return {
      close: () => fixture.destroy(),
      total: () => screen().querySelector('.total p')?.textContent,
      rows: () => Array.from(screen().querySelectorAll('dl > div'), (row) => row.textContent),
      notice: () => screen().querySelector('.notice')?.textContent,
      entered: () => field().value,
      hasCursor: () => document.activeElement === field(),
      enter: (text: string) => {
        field().dispatchEvent(new Event('focus'));
        field().value = text;
        field().dispatchEvent(new Event('input'));
        field().dispatchEvent(new Event('blur'));
      },
      button: () => (button().ariaDisabled === 'true' ? undefined : button().textContent.trim()),
      buttons: () => buttons().map(({ textContent }) => textContent.trim()),
      isQuiet: () => !button().classList.contains('dark'),
      tap: async (index = 0) => {
        buttons()[index].click();
        await wait();
      },
    };
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.clearAllMocks();
    open = [];
    connections = new FakeConnections();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: OPEN_CONNECTION, useValue: connections.open },
        { provide: MessageFilter, useExisting: DriverStatusProviderService },
        {
          provide: LocationProvider,
          useValue: {
            getCurrentPosition: () => Promise.resolve(null),
            isDeviceReportingMockLocationsObservable: NEVER,
          },
        },
        { provide: AlertPresenterService, useValue: alerts },
        { provide: ModalController, useValue: modals },
        { provide: NavController, useValue: navigation },
        { provide: PostJobCompletionService, useValue: dialogs },
        { provide: SignatureService, useValue: signatures },
        // What only a sign-on needs.
        ...[LoginService, DriverVehiclesService, SelectVehicleService, SignOnSettingsService].map(
          (provide) => ({ provide, useValue: {} }),
        ),
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
    appState = TestBed.inject(AppStateService);
    store = TestBed.inject(DeviceStoreService);
    TestBed.inject(JobUpdateService).onReady();
    void TestBed.inject(WebsocketService).connect('wss://fleet/ws/1');
    await wait();
    connections.latest.reports.opened();
    configure();
  });

  afterEach(() => vi.useRealTimers());

  it('adds up what the driver enters, and completes the job with it', async () => {
    arrive();
    const page = await openPage();
    expect([page.total(), page.rows(), page.entered()]).toEqual(['£10.00', ['Fare£10.00'], '']);
    page.enter('12.5');
    expect([page.total(), page.entered()]).toEqual(['£22.50', '£12.50']);
    // Once a second, while the driver is at it.
    store.updateActiveJob({ id: 7 }, { distance: 900 });
    expect(page.entered()).toBe('£12.50');

    await page.tap();
    expect(sent('PD')).toMatchObject([{ JN: 7, PM: 'CASH', CH: ['Parking'], QY: [12.5] }]);
    expect(store.activeJob.value).toBeNull();
    expect(navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith('/home');
    expect(appState.driverStatus.value).toMatchObject({ wantsBookingOn: true, isPOB: false });
    expect(dialogs.showEarnings).not.toHaveBeenCalled();
  });

  it('tells at the next drop-off of a journey that it has been paid before', async () => {
    arrive({ DA: ['Station', 'Mill'] });
    const first = await openPage();
    expect(first.notice()).toBeUndefined();
    await first.tap();
    first.close();
    store.updateActiveJob({ id: 7 }, { jobProgression: JobProgression.PAY });
    const next = await openPage();
    expect([next.total(), next.notice()]).toEqual(['£10.00', expect.stringContaining('already tapped')]);
  });

  it('has the driver enter the fare first where there is no other price', async () => {
    arrive({ CG: [parking] });
    const page = await openPage();
    expect([page.total(), page.hasCursor(), page.isQuiet()]).toEqual(['£0.00', true, true]);
    page.enter('5');
    expect(page.isQuiet()).toBe(false);
  });

  it.each([true, false])('offers the card terminal on a phone alone: %s', async (isDevice) => {
    Object.assign(TestBed.inject(Platform), { isDevice });
    configure({ cpDeviceType: 'SUMUP' });
    arrive();
    const page = await openPage();
    expect(page.buttons()).toEqual(isDevice ? ['Paid', 'Card'] : ['Paid']);
  });

  it('waits for the settings after a restart', async () => {
    appState.setSession({ driverConfig: undefined });
    arrive();
    const page = await openPage();
    expect(page.total()).toBeUndefined();
    configure();
    await wait();
    expect(page.total()).toBe('£10.00');
  });

  it.each([
    ['the job', {}, wireJob({ JG: 2 })],
    [
      'one journey of a shared ride',
      {
        JN: 9,
        MI: [7, 8],
        PA: ['High Street', 'Mill'],
        DA: ['Station', 'Sea'],
        ML: [0, 0, 1, 1],
        PX: [0, -1, 0, -1],
        PM: ['CASH', 'CASH'],
      },
      { JN: 7 },
    ],
  ])(
    'asks for the new price when the control centre changes that of %s, with what was entered',
    async (_, job, update) => {
      arrive(job);
      const page = await openPage();
      page.enter('5');
      const CG = ['0¦Fare¦12¦12¦£¦¦¦¦1¦', '0¦Toll¦1¦1¦£¦¦¦¦1¦', parking];
      await receive('JU', { ...update, CG });
      expect([page.total(), page.entered()]).toEqual(['£18.00', '£5.00']);
    },
  );

  it('asks for the new price of a journey that the control centre changes by its own number', async () => {
    const journeys = { MI: [7, 8], ML: [0, 0, 1, 1], PX: [0, -1, 0, -1], PM: ['CASH', 'CASH'] };
    arrive(
      { ...journeys, PA: ['High Street', 'Mill'], DA: ['Station', 'Sea'], CG: [fare, ' ', fare] },
      { currentDestinationIndex: 3 },
    );
    const page = await openPage();
    await receive('JU', { JN: 8, JG: 1, CG: ['0¦Fare¦12¦12¦£¦¦¦¦1¦'] });
    expect(page.total()).toBe('£12.00');
  });

  it('has a card charged for the newest price, though that is still being worked out', async () => {
    Object.assign(TestBed.inject(Platform), { isDevice: true });
    const getCurrentPosition = () => new Promise((resolve) => setTimeout(resolve, 2 * second));
    Object.assign(TestBed.inject(LocationProvider), { getCurrentPosition });
    configure({ cpDeviceType: 'SUMUP' });
    const priced = (price: number) => ({
      CG: [`0¦Fare¦${price}¦${price}¦£¦¦¦¦1¦`, '10¦Metres¦1¦1¦£¦¦¦¦0¦'],
    });
    arrive(priced(10));
    const page = await openPage();
    await wait(2 * second);
    const dialog = vi.spyOn(modals, 'create');
    await page.tap(1);
    await vi.waitFor(() => expect(dialog).toHaveBeenCalled());
    const { amountToPay } = dialog.mock.calls[0][0].componentProps as unknown as {
      amountToPay: () => Promise<number>;
    };
    expect(await amountToPay()).toBe(10);
    await receive('JU', wireJob({ JG: 2, ...priced(12) }));
    const amount = amountToPay();
    await wait(second);
    await receive('JU', wireJob({ JG: 3, ...priced(14) }));
    await wait(2 * second);
    expect(await amount).toBe(14);
  });

  it('takes no cash before the fare is entered where the fleet wants it', async () => {
    configure({ mustEnterCashFare: 'Y' });
    arrive();
    const page = await openPage();
    expect(page.button()).toBeUndefined();
    await page.tap();
    expect(page.hasCursor()).toBe(true);
    expect(sent('PD')).toEqual([]);
    page.enter('0');
    expect(page.button()).toBe('Paid');
  });

  it('tries again as often as the driver wants, without a second job from a second tap', async () => {
    configure({ allowProgressToComplete: 'N' });
    arrive();
    const page = await openPage();
    page.enter('5');
    await page.tap();
    await page.tap();
    await wait(30 * second);
    expect(alertText()).toBe('Job Complete failed to send.\nThere is a problem with the connection');
    expect(sent('PD')).toHaveLength(1);

    await answer('retry');
    expect(sent('PD')).toHaveLength(1);
    await reconnect();
    const [, { GUID, ...again }] = sent('PD');
    expect(again).toMatchObject({ CH: ['Parking'], QY: [5] });
    await receive('ERSP', { GUID });
    expect(navigation.navigateRoot).toHaveBeenCalledOnce();
  });

  it('goes on with the next journey when the control centre adds one while the first is completed', async () => {
    configure({ allowProgressToComplete: 'N' });
    arrive();
    const page = await openPage();
    await page.tap();
    await receive('JU', {
      ...wireJob({ JN: 9, JG: 2, MI: [7, 8], ML: [0, 0, 1, 1], PX: [0, -1, 0, -1], PM: ['CASH', 'CASH'] }),
      PA: ['High Street', 'Mill'],
      DA: ['Station', 'Sea'],
      CG: [fare, ' ', fare],
    });
    await receive('ERSP', { GUID: sent('PD')[0]['GUID'] });
    expect(store.activeJob.value?.movementJobId).toBe(8);
    expect(navigation.navigateBack).toHaveBeenCalledExactlyOnceWith('home/job/9');
  });

  it('tells at once that there is no link, and keeps the job', async () => {
    arrive(card);
    const page = await openPage();
    connections.latest.end({ type: 'close' });
    await page.tap();
    await wait(10 * second);
    expect(alertText()).toMatch('Job Complete failed to send.');
    await answer('cancel');
    expect(store.activeJob.value?.id).toBe(7);
    expect(page.button()).toBe('Paid');
  });

  it('tries again only when it has heard what the control centre has changed while there was no link', async () => {
    arrive();
    const page = await openPage();
    connections.latest.end({ type: 'close' });
    await page.tap();
    await answer('retry');
    await wait(second);
    connections.latest.reports.opened();
    await wait(300);
    await receive('JU', wireJob({ JG: 2, CG: ['0¦Fare¦12¦12¦£¦¦¦¦1¦'] }));
    await wait(second);
    expect([page.total(), sent('PD')]).toEqual(['£12.00', []]);
  });

  it('asks for cash as soon as the control centre wants that, and waits for the card no longer', async () => {
    arrive(card);
    const page = await openPage();
    await page.tap();
    await receive('JU', wireJob({ JG: 2, CG: [fare, fare] }));
    expect(page.total()).toBe('£20.00');
    await page.tap();
    expect(sent('PD')).toMatchObject([{ PM: 'CCARD' }, { PM: 'CASH' }]);
    expect(navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith('/home');
  });

  it('has nobody sign again after a restart for what the server has', async () => {
    arrive(card, { requiresSignature: true });
    const [movement] = store.activeJob.value?.movements ?? [];
    store.updateActiveJob({ id: 7 }, { movements: [{ ...movement, bookedCard: { askedAt: Date.now() } }] });
    const page = await openPage();
    await page.tap();
    await receive('CCA', { JN: 7, CCAO: true });
    expect([sent('PD'), signatures.navigateToSignature.mock.calls]).toEqual([[], []]);
    expect(store.activeJob.value).toBeNull();
  });

  describe('when the card is declined', () => {
    const decline = async (text = '') => {
      const page = await openPage();
      await page.tap();
      await receive('CCA', { JN: 7, CCAO: false, CCAT: text });
      return page;
    };

    it('takes cash once the control centre has made it a cash job', async () => {
      arrive(card);
      const page = await decline();
      expect(alertText()).toBe('Declined');
      await answer('pay-cash');
      expect(sent('PR')).toMatchObject([{ JN: 7, PRD: 'Please Convert This Job to CASH' }]);
      const waiting = 'Please wait for your Job to be changed to CASH';
      expect(alertText()).toBe(waiting);
      await answer('cancel');
      await page.tap();
      expect(alertText()).toBe(waiting);
      expect(sent('PD')).toHaveLength(1);

      await receive('JU', wireJob({ JG: 2, PM: 'CASH' }));
      expect(open).toEqual([]);
      await page.tap();
      expect(sent('PD')[1]).toMatchObject({ PM: 'CASH' });
    });

    it.each([
      [undefined, { CCN: '5555' }],
      ['pay-cash', { CCN: '5555' }],
      ['pay-cash', { CCE: '12/29' }],
    ])('has the card charged that it is told of after the answer %s: %o', async (role, correction) => {
      arrive(card);
      const page = await decline();
      if (role) {
        await answer(role);
      }
      await receive('JU', wireJob({ JG: 2, ...card, ...correction }));
      // Neither the question nor the word that it waits for cash is true any more.
      expect(open).toEqual([]);
      await page.tap();
      expect(sent('PD')).toHaveLength(2);
    });

    it('asks for cash for the journey, whatever else has joined it meanwhile', async () => {
      arrive(card);
      await decline();
      const joined = {
        MI: [7, 8],
        ML: [0, 0, 1, 1],
        PX: [0, -1, 0, -1],
        PM: ['CCARD', 'CASH'],
        CCN: ['4242', ''],
        CCE: ['12/27', ''],
      };
      await receive('JU', {
        ...wireJob({ JN: 9, JG: 2, ...joined }),
        PA: ['High Street', 'Mill'],
        DA: ['Station', 'Sea'],
      });
      await answer('pay-cash');
      expect(sent('PR')).toMatchObject([{ JN: 7 }]);
    });

    it('begins anew when the control centre has gone back to the card', async () => {
      arrive(card);
      const page = await decline();
      await answer('pay-cash');
      await receive('JU', wireJob({ JG: 2, PM: 'CASH' }));
      await receive('JU', wireJob({ JG: 3, ...card }));
      await page.tap();
      expect(sent('PD')).toHaveLength(2);
    });

    it('tries the card again, also when the driver has left the page', async () => {
      arrive(card);
      const page = await decline('No funds');
      expect(alertText()).toBe('No funds');
      await answer('try-again');
      expect(page.button()).toBe('Try again');
      page.close();

      const next = await openPage();
      expect(next.button()).toBe('Try again');
      await next.tap();
      expect(sent('PD')).toHaveLength(2);
    });
  });

  it('has the customer sign first, once', async () => {
    configure({ allowProgressToComplete: 'N' });
    arrive({}, { requiresSignature: true });
    const page = await openPage();
    signatures.navigateToSignature.mockResolvedValueOnce(null);
    await page.tap();
    expect(sent('PD')).toEqual([]);

    signatures.navigateToSignature.mockResolvedValueOnce({ signData: 'iVBO', name: 'Ann' });
    await page.tap();
    await wait(30 * second);
    await reconnect();
    await answer('retry');
    const signed = { SID: 'iVBO', PNA: 'Ann' };
    expect(sent('PD')).toMatchObject([signed, signed]);
  });

  it('is not over for the old price when that changes while the customer signs', async () => {
    arrive({}, { requiresSignature: true });
    const page = await openPage();
    let sign: (signature: object) => void = () => undefined;
    signatures.navigateToSignature.mockReturnValueOnce(new Promise((resolve) => (sign = resolve)));
    await page.tap();
    await receive('JU', wireJob({ JG: 2, CG: ['0¦Fare¦12¦12¦£¦¦¦¦1¦'] }));
    sign({ signData: 'iVBO' });
    await wait();
    expect([page.total(), sent('PD')]).toEqual(['£12.00', []]);
    await page.tap();
    expect(sent('PD')).toMatchObject([{ SID: 'iVBO' }]);
  });

  it('does without the driver when the fleet keeps the price of card jobs to itself', async () => {
    configure({ hideCcardCharges: 'Y' });
    arrive({ ...card, CG: [fare] });
    const page = await openPage();
    expect(page.total()).toBeUndefined();
    expect(sent('PD')).toHaveLength(1);
    await receive('CCA', { JN: 7, CCAO: false });
    await answer('cancel');
    await receive('JU', wireJob({ ...card, JG: 2, CG: [fare] }));
    expect(sent('PD')).toHaveLength(1);
  });

  const quickly = { fareMeterQuickCompleteCashJobs: true };
  it.each<[string, object, string[], string, number]>([
    ['asks for what the meter shows', {}, [], '£3.00', 0],
    ['does without the driver when the fleet wants it so', quickly, [], '£3.00', 1],
    ['asks for what comes on top of the meter', quickly, ['9¦Evening¦1¦1¦¦¦¦0,0,0.1¦¦'], '£3.60', 0],
  ])('%s', async (_, settings, others, total, completions) => {
    configure({ fareMeterIsEnabled: true, ...settings });
    const meter = TestBed.inject(FareMeterService);
    arrive({ FMT: ['Day¦300/1000/120/1'], CG: ['1¦Day¦1¦1¦£¦¦¦¦1¦', ...others] });
    const job = store.activeJob.value as ActiveJob;
    job.setFMSettings(appState.driverConfig.value as DriverConfig);
    meter.start(job);
    meter.onStop();
    const page = await openPage();
    expect([page.total(), page.rows()[0]]).toEqual([total, 'Day£3.00']);
    expect(sent('PD')).toHaveLength(completions);
  });

  describe('on one of several tariffs, after a restart of the app', () => {
    const byDistance = (name: string, start: number) => `10¦${name}¦1¦1¦¦¦¦${start},1,0/0.2,0.2,0/*¦¦`;
    const tariffs = {
      FMCTMJ: true,
      FMT: ['Day¦300/1000/120/1', 'Night¦420/1000/120/1'],
      CG: [byDistance('Day', 3), byDistance('Night', 4.2), '9¦Evening¦1¦1¦¦¦¦0,0,0.1¦¦'],
    };
    const resume = (selectedTariff?: { defaultTariff: string }, fields: object = {}) => {
      offeredTariffs = undefined;
      configure({ fareMeterIsEnabled: true, fareMeterTariffSelect: true });
      arrive({ ...tariffs, ...fields }, { distance: 5000 });
      const job = (store.activeJob.value as ActiveJob).withChanges({ selectedTariff });
      job.setFMSettings(appState.driverConfig.value as DriverConfig, true);
      store.setActiveJob(job);
    };

    it('asks for the fare of that one alone', async () => {
      resume({ defaultTariff: 'Day¦300/1000/120/1' });
      const page = await openPage();
      page.enter('10');
      expect([page.total(), page.rows()]).toEqual(['£11.00', ['Evening£1.00']]);
      await page.tap();
      expect(sent('PD')).toMatchObject([{ CH: ['Day', 'Night', 'Evening'], QY: [10, 0, 10] }]);
    });

    it('asks for no tariff where the price is fixed', async () => {
      resume(undefined, { CG: [fare] });
      const page = await openPage();
      expect([page.total(), offeredTariffs]).toEqual(['£10.00', undefined]);
    });

    it('has the driver choose first where that was not done', async () => {
      resume();
      const page = await openPage();
      expect([page.total(), offeredTariffs]).toEqual([undefined, ['Day', 'Night']]);
      await receive('JU', wireJob({ ...tariffs, JG: 2, DA: 'Harbour' }));
      expect(page.total()).toBeUndefined();
      chooseTariff('Night');
      await wait();
      page.enter('10');
      expect(page.total()).toBe('£11.00');
    });
  });

  describe('afterwards', () => {
    beforeEach(() => configure({ showDriverSummary: 'Y', reqJoCustomerRating: 'Y' }));

    it('shows the earnings, and asks for the passenger', async () => {
      arrive({ PNA: 'Ann', CUST: 4 });
      await (await openPage()).tap();
      const [jobId, currency, fallback] = dialogs.showEarnings.mock.calls[0] as [
        number,
        string,
        () => number,
      ];
      expect([jobId, currency, fallback()]).toEqual([7, 'GBP', 10]);
      expect(dialogs.showPassengerRating).toHaveBeenCalledExactlyOnceWith(7);
    });

    it('leaves the driver alone whose job was cancelled meanwhile', async () => {
      arrive(card);
      await (await openPage()).tap();
      await receive('JC', { JN: 7, REA: 'No show' });
      expect(navigation.navigateBack.mock.calls).toEqual([['/home']]);
      expect(navigation.navigateRoot).not.toHaveBeenCalled();
      expect(dialogs.showEarnings).not.toHaveBeenCalled();
    });

    it('frees the driver at once, whenever the fleet tells of the earnings', async () => {
      arrive();
      dialogs.showEarnings.mockReturnValueOnce(new Promise(() => undefined));
      await (await openPage()).tap();
      expect(appState.driverStatus.value).toMatchObject({ wantsBookingOn: true, isPOB: false });
      expect(navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith('/home');
    });

    it('goes on to the next stop of a shared job, and takes no card any more', async () => {
      Object.assign(TestBed.inject(Platform), { isDevice: true });
      configure({ cpDeviceType: 'SUMUP', ccConvertNeedsSig: 'Y' });
      arrive(
        {
          MI: [70, 71],
          PA: ['High Street', 'Mill'],
          DA: ['Station', 'Sea'],
          ML: [0, 1, 0, 1],
          PX: [0, 0, -1, -1],
          PM: ['CASH', 'CASH'],
          CG: [fare, ' ', fare],
        },
        { currentDestinationIndex: 2 },
      );
      const page = await openPage();
      await page.tap();
      await page.tap(1);
      expect(signatures.navigateToSignature).not.toHaveBeenCalled();
      expect(sent('PD')).toMatchObject([{ JN: 7, MI: 70 }]);
      expect(navigation.navigateBack).toHaveBeenCalledExactlyOnceWith('home/job/7');
    });
  });
});
