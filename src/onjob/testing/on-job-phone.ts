/*
 * Runs the on-job page in Angular's TestBed with the socket, location, alerts, dialogs, navigation
 * and fare meter replaced by fakes that the test plays or inspects. The order of calls is
 * construct, signOn(), accept(), openPage(): a job takes its settings from the session as it is
 * accepted, and the page is opened on that job. Afterwards the test acts through receive(),
 * driveTo() or tap(), and reads the result from the page, from `job` or from sent(). App work that
 * hangs on timers goes on only while wait() moves the fake clock, so the acting methods end with
 * such a wait.
 */
import { DebugElement, Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, NEVER } from 'rxjs';

import {
  AlertAnswer,
  AlertOptions,
  AlertPresenterService,
  ConfirmationOptions,
} from '../../app/alerts/alert-presenter.service';
import { ModalController } from '../../app/alerts/modal-controller';
import { AlertSoundService } from '../../app/device/alert-sound.service';
import { SteadyClock } from '../../app/device/steady-clock';
import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import english from '../../assets/i18n/en.json';
import { AddressSearchWS } from '../../backoffice/address-search-ws.service';
import { ChatService } from '../../backoffice/chat.service';
import { DriverStatusProviderService } from '../../dispatch/link/driver-status-provider.service';
import { WireValue } from '../../dispatch/messages/msg';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { DriverConfig } from '../../dispatch/model/driver-config';
import { FakeConnections } from '../../dispatch/socket/testing/fake-connections';
import { MessageFilter, OPEN_CONNECTION, WebsocketService } from '../../dispatch/socket/websocket.service';
import { JobFareMeter } from '../../faremeter/job-fare-meter';
import { JobInfoCardContentComponent } from '../../jobcard/job-info-card-content.component';
import { JobUpdateService } from '../../jobs/job-update.service';
import { ActiveJob, JobProgression, JobRecord } from '../../jobs/model/active-job';
import { JobMessageParser } from '../../jobs/model/job-message-parser';
import { LocationProvider } from '../../location/location-provider';
import { LocationFix, PositionWatchMode } from '../../location/model/location-fix';
import { LoginService } from '../../login/login.service';
import { DriverVehiclesService } from '../../signon/driver-vehicles.service';
import { SelectVehicleService } from '../../signon/select-vehicle.service';
import { SignOnSettingsService } from '../../signon/sign-on-settings.service';
import { NavigationComponent } from '../navigation.component';

/** The page of a unit test has no layout, so no height ever changes. */
globalThis.ResizeObserver ??= class {
  readonly observe = () => undefined;
  readonly unobserve = () => undefined;
  readonly disconnect = () => undefined;
};

/**
 * Turns metres north into degrees of latitude. The stops below fit it: their latitudes differ by
 * 45_000 millionths of a degree, and 0.045 × 111_195 is about 5004 m.
 */
const metresPerDegree = 111_195;

/** The pickup is at 0 m, the destination 5 km north of it. */
const twoStops = {
  JN: 1234,
  JG: 1,
  PTI: '10:35',
  PNA: 'Mrs Smith',
  PA: '14 Harbour Street',
  PC: 'AB1 2CD',
  PLA: 52_000_000,
  PLO: -1_000_000,
  DA: 'Central Station',
  DC: 'AB1 1AA',
  DLA: 52_045_000,
  DLO: -1_000_000,
  PM: 'CASH',
};

/** A signed-on driver at work on a job, with a dispatch server that the test plays. Needs fake timers. */
export class OnJobPhone {
  readonly connections = new FakeConnections();
  /**
   * Holds null until the app first asks for a position; after that a new subscriber gets the
   * latest fix at once.
   */
  private readonly fixes = new BehaviorSubject<LocationFix | null>(null);
  /** Metres north of the pickup. */
  private distance = 3000;
  /**
   * Read anew for each fix, so a test may change it midway and the next position carries the new
   * value.
   */
  accuracy = 10;

  /** Closes the open alert by the button of that role. */
  closeAlert!: (role?: string) => void;
  readonly alerts = {
    show: vi.fn((_alert: { header?: unknown; message?: unknown }) => {
      // The function given to a Promise runs at once, so `closeAlert` is ready before show()
      // returns. Each alert overwrites it: with two alerts open, only the later one can be closed
      // through it.
      const closed = new Promise((resolve) => (this.closeAlert = (role) => resolve({ role })));
      return Promise.resolve({ closed, close: this.closeAlert });
    }),
    // Takes `until` out before calling show(), so an expectation on show() sees only the question
    // itself.
    ask: async ({ until, ...question }: AlertOptions) => {
      const { closed } = await this.alerts.show(question);
      // A signal from `until` closes the alert without a role, which confirm() counts as a no.
      // Once the driver has answered it changes nothing, since a promise settles only once.
      until?.subscribe(() => this.closeAlert());
      return (await closed) as AlertAnswer;
    },
    // Goes through ask() and so through show(): a test says yes with closeAlert('confirm'), and
    // any other role means no.
    confirm: async (question: ConfirmationOptions) => (await this.alerts.ask(question)).role === 'confirm',
    toast: vi.fn((_toast: { message?: unknown }) => Promise.resolve()),
    // Starts the work at once and shows nothing; its result or failure goes straight to the
    // caller.
    whileLoading: (_text: unknown, work: () => Promise<unknown>) => work(),
  };
  /**
   * Each call reports success but changes no page, so a test checks where the app wanted to go by
   * the calls.
   */
  readonly navigation = {
    navigateRoot: vi.fn(() => Promise.resolve(true)),
    navigateForward: vi.fn(() => Promise.resolve(true)),
    navigateBack: vi.fn(() => Promise.resolve(true)),
  };
  readonly meter = {
    start: vi.fn(),
    restart: vi.fn(),
    end: vi.fn(),
    showFare: vi.fn(),
    showTariffPicker: vi.fn(),
  };
  /** Closes the open dialog with what the driver entered, or without. */
  closeDialog!: (data?: object) => void;
  readonly modals = {
    create: vi.fn((_options: { componentProps: object }) => {
      // Works as for alerts: `closeDialog` belongs to the dialog created last and is set before
      // create() returns.
      const closed = new Promise((resolve) => (this.closeDialog = (data) => resolve({ data })));
      return Promise.resolve({
        present: () => Promise.resolve(),
        // Hands out the same promise each time, so code that asks only after the dialog was closed
        // still gets the data.
        onDidDismiss: () => closed,
        dismiss: () => this.closeDialog(),
        querySelector: () => null,
      });
    }),
  };

  /**
   * The given providers come last in the list, and for the same token Angular takes the last one,
   * so a test can replace any of the fakes below.
   */
  constructor(...providers: Provider[]) {
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: OPEN_CONNECTION, useValue: this.connections.open },
        { provide: MessageFilter, useExisting: DriverStatusProviderService },
        { provide: LocationProvider, useValue: this.location },
        { provide: AlertPresenterService, useValue: this.alerts },
        { provide: AlertSoundService, useValue: { play: vi.fn() } },
        { provide: NavController, useValue: this.navigation },
        { provide: ModalController, useValue: this.modals },
        { provide: JobFareMeter, useValue: this.meter },
        // What only a sign-on, the mail and the search for an address need.
        ...[
          AddressSearchWS,
          ChatService,
          LoginService,
          DriverVehiclesService,
          SelectVehicleService,
          SignOnSettingsService,
        ].map((provide) => ({ provide, useValue: {} })),
        ...providers,
      ],
    });
    // The first inject() builds the test module, after which its providers can't be configured any
    // more, so this must follow the setup above. The real English texts let a test compare what
    // the driver reads.
    TestBed.inject(TranslateService).setTranslation('en', english);
  }

  get appState() {
    return TestBed.inject(AppStateService);
  }

  get deviceStore() {
    return TestBed.inject(DeviceStoreService);
  }

  /**
   * Read it again after each step instead of keeping it, as the store may hold another object by
   * then.
   */
  get job() {
    return this.deviceStore.activeJob.value;
  }

  async signOn(settings: Readonly<Record<string, WireValue>> = {}): Promise<void> {
    TestBed.inject(JobUpdateService).onReady();
    // Not awaited, because the link is reported as open only further down. The wait in between
    // lets the app ask for its connection, so that `latest` exists.
    void TestBed.inject(WebsocketService).connect('wss://fleet/ws/1');
    await this.wait(0);
    this.connections.latest.reports.opened();
    this.appState.setDriverStatus({ isSignedOn: true });
    this.configure(settings);
  }

  /** By the long names of the settings. */
  configure(settings: Readonly<Record<string, WireValue>>): void {
    // Settings that aren't named keep the value that a new Config message gives them.
    this.appState.setSession({
      driverConfig: DriverConfig.init(Object.assign(new WsMsg.Config(), settings)),
    });
  }

  /** The driver has accepted a job of two stops; `fields` go by the wire's keys. */
  accept(fields: object = {}, record: JobRecord = {}): void {
    const message = new WsMsg.Job();
    // Later sources win: `fields` replace the keys of the standard job, and `record` further down
    // replaces what was parsed from the message.
    Object.assign(message.fields, twoStops, fields);
    const now = TestBed.inject(SteadyClock).stamp();
    const job = ActiveJob.init({ ...JobMessageParser.init(message), acceptedTime: now, ...record });
    // A job that begins as arrived needs a time of arrival too; it gets the same stamp as the
    // acceptance.
    if (job.currentStop && job.jobProgression === JobProgression.ARRIVED) {
      job.currentStop.arrivedTime = now;
    }
    // The settings are put on the job here, so configure() has to come before accept() for them to
    // count. The job goes into the store last, when it is complete.
    const config = this.appState.driverConfig.value;
    if (config) {
      job.setFMSettings(config);
    }
    this.deviceStore.setActiveJob(job);
  }

  /** The control centre changes the job. */
  async update(fields: object): Promise<void> {
    // Starts from the standard job each time, so what accept() or an earlier update() changed is
    // sent with its standard value again unless `fields` repeats it.
    await this.receive('JU', { ...twoStops, JG: 2, ...fields });
  }

  async openPage() {
    // Loads with real time, which a test with fake timers doesn't give it.
    await import('../pax-count-modal.component');
    const fixture = TestBed.createComponent(NavigationComponent);
    const page = fixture.componentInstance;
    // No Ionic outlet runs in the test to call this hook, so it is called by hand. The second
    // after it lets the timers started on entering fire.
    page.ionViewWillEnter();
    await this.wait(1000);
    const screen = () => {
      fixture.detectChanges();
      return fixture.nativeElement as HTMLElement;
    };
    // It comes up by itself where nobody knows the destination, and the driver puts that off.
    const isAsking = !screen().querySelector('#job-progression-button');
    // Can be looked up only after screen() has rendered the page, which the line above has done.
    const card = fixture.debugElement.query(By.directive(JobInfoCardContentComponent)) as DebugElement | null;
    if (isAsking) {
      (card?.componentInstance as JobInfoCardContentComponent | undefined)?.onBackButton();
    }
    // Looked up at each use, since rendering may have replaced the element. Where the page has no
    // such button, the helpers built on this throw.
    const button = () => screen().querySelector('#job-progression-button button') as HTMLElement;
    return {
      page,
      element: screen(),
      // Line breaks and indents of the templates shrink to single spaces, so a test can compare
      // whole phrases.
      text: () => screen().textContent.replaceAll(/\s+/g, ' ').trim(),
      nextAction: () => button().textContent.trim(),
      isGrey: () => button().ariaDisabled === 'true',
      tap: async () => {
        // The click handler runs at once; the wait lets the promises that it started go on before
        // the test looks.
        button().click();
        await this.wait(0);
      },
    };
  }

  /** The phone is so many metres north of the pickup, and the app has noticed. */
  async driveTo(metres: number): Promise<void> {
    // Moving alone tells the app nothing: a fix is made when the app asks for its position, and
    // the second gives it time to do so. driveTo(0) is the pickup, driveTo(5000) the destination,
    // and a negative number lies south of the pickup.
    this.distance = metres;
    await this.wait(1000);
  }

  async receive(id: string, fields: object): Promise<void> {
    // Builds the text as it comes over the link: receive('JU', { JG: 2 }) arrives as =JU{"JG":2}.
    this.connections.latest.reports.received(`=${id}${JSON.stringify(fields)}`);
    await this.wait(0);
  }

  /** What went to the server, without the stamps that every message bears. */
  sent(id: string): object[] {
    // These keys are left out of each message, so a test that is about one of them can't use this
    // method.
    const stamps = ['DST', 'LA', 'LO', 'GA', 'GD', 'GV'];
    return this.connections
      .sent(id)
      .map((fields) => Object.fromEntries(Object.entries(fields).filter(([key]) => !stamps.includes(key))));
  }

  dropLink(): void {
    this.connections.latest.end({ type: 'close' });
  }

  /** A short outage. */
  async reopenLink(): Promise<void> {
    // The two seconds are for the app to ask for a new connection. `latest` is read again
    // afterwards because the opening must be reported on that one, not on the one that ended.
    this.dropLink();
    await this.wait(2000);
    this.connections.latest.reports.opened();
  }

  async wait(ms: number): Promise<void> {
    // The async variant also lets promises run between the timers, which is why wait(0) is enough
    // to finish work that hangs on no delay.
    await vi.advanceTimersByTimeAsync(ms);
  }

  /**
   * Stands below the constructor but is ready for it, as fields are set before the constructor's
   * body runs.
   */
  private readonly location = {
    isDeviceReportingMockLocationsObservable: NEVER,
    watchPosition: () => this.fixes,
    getCurrentPosition: () => {
      const now = Date.now();
      // Watchers get the fix too, before the caller does. At 3000 m the latitude is 52 + 3000 /
      // 111_195, about 52.027.
      this.fixes.next({
        latitude: 52 + this.distance / metresPerDegree,
        longitude: -1,
        accuracy: this.accuracy,
        date: now,
        deliverDate: now,
        provider: PositionWatchMode.FG_GET,
      });
      return Promise.resolve(this.fixes.value);
    },
  };
}
