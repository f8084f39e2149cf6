/*
 * Builds the injector for tests of a shift, with fakes at its edges: connections, location, back
 * office, alerts and dialogs. What isn't replaced, such as the sign-on handler, the state and the
 * reconnection, is the real service. A test creates the phone, changes `replies` or `position` as
 * it needs, and plays the server through `openLink`, `receive` and `endClosed`. These three and
 * `signOn` end in `wait`, so they need fake timers.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { defer, of, Subject, throwError } from 'rxjs';

import { AlertAnswer, AlertOptions, AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { ModalController } from '../../app/alerts/modal-controller';
import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import english from '../../assets/i18n/en.json';
import { ChatService } from '../../backoffice/chat.service';
import { DriverManagementService } from '../../backoffice/driver-management.service';
import { DriverPortalService } from '../../backoffice/driver-portal.service';
import { DriverStatusProviderService } from '../../dispatch/link/driver-status-provider.service';
import { ReconnectionService } from '../../dispatch/link/reconnection.service';
import { FakeConnections } from '../../dispatch/socket/testing/fake-connections';
import { MessageFilter, OPEN_CONNECTION } from '../../dispatch/socket/websocket.service';
import { LocationProvider } from '../../location/location-provider';
import { DriverDeviceDetailsService } from '../../login/driver-device-details.service';
import { DriverVehicle } from '../model/driver-vehicle';
import { ShiftServices } from '../shift-services';
import { SignOnHandler } from '../sign-on-handler';

export const octavia: DriverVehicle = {
  vehicleID: 201,
  registration: 'AB12 CDE',
  make: 'Skoda',
  model: 'Octavia',
  despatchGroupID: 4,
};
/**
 * Shares the make, model and despatch group 4 with the other vehicle; the two differ in id and
 * plate.
 */
export const prius: DriverVehicle = { ...octavia, vehicleID: 202, registration: 'FG34 HJK' };

/** The phone of a driver who has logged in, with a dispatch server and a back office that the test plays. */
export class DriverPhone {
  readonly connections = new FakeConnections();
  /** What the phone answers when it is asked where it is. */
  position: () => Promise<null> = () => Promise.resolve(null);
  /** Whether the phone makes up its position. */
  readonly mockReports = new Subject<boolean>();
  /** What the back office replies, by verb. It fails where nothing stands. */
  readonly replies: Record<string, object | undefined> = {
    getdrivervehicles: { availableVehicles: [octavia] },
    getdriverproperties: {},
    setdespatchgroup: {},
  };
  /**
   * One mock stands for three back office services, so a test finds all their calls in one place,
   * told apart by the verb.
   */
  readonly post = vi.fn((verb: string, _body: object) =>
    defer(() => {
      // Looked up on subscription, not when `post` is called. A reply that a test changes later
      // therefore holds for a retry of the same observable too.
      const reply = this.replies[verb];
      return reply ? of(reply) : throwError(() => new Error(verb));
    }),
  );
  readonly alerts = {
    show: vi.fn((_alert: { header?: unknown; message?: unknown }) => Promise.resolve()),
    ask: vi.fn((_question: AlertOptions) => Promise.resolve<AlertAnswer>({ inputs: {} })),
    showLoading: vi.fn(() => this.closeLoading),
  };
  /**
   * Initialised after `alerts`, which works because `showLoading` reads it when it is called, not
   * when it is defined.
   */
  readonly closeLoading = vi.fn();
  /**
   * `create` returns undefined until a test gives it a dialog to return.
   */
  readonly modals = { create: vi.fn() };
  /**
   * Already resolved, so a sign-on that waits for `started` goes straight on.
   */
  readonly shiftServices = { started: Promise.resolve() };

  constructor() {
    // Has to come before the first `inject` below: once the injector exists, TestBed refuses
    // further providers. A test with providers of its own must add them before it creates the
    // phone.
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: OPEN_CONNECTION, useValue: this.connections.open },
        { provide: MessageFilter, useExisting: DriverStatusProviderService },
        {
          provide: LocationProvider,
          useValue: {
            // The arrow function reads `position` at each call, so a test can replace it after the
            // phone is built.
            getCurrentPosition: () => this.position(),
            isDeviceReportingMockLocationsObservable: this.mockReports,
          },
        },
        { provide: DriverPortalService, useValue: { post: this.post } },
        { provide: DriverManagementService, useValue: { post: this.post } },
        { provide: ChatService, useValue: { post: this.post } },
        {
          provide: DriverDeviceDetailsService,
          useValue: { setDriverDeviceDetails: () => Promise.resolve() },
        },
        { provide: AlertPresenterService, useValue: this.alerts },
        { provide: ModalController, useValue: this.modals },
        { provide: ShiftServices, useValue: this.shiftServices },
      ],
    });
    // The real English texts are loaded, so tests can compare what the driver reads instead of
    // translation keys.
    TestBed.inject(TranslateService).setTranslation('en', english);
    Object.assign(this.deviceStore, { deviceId: of('phone-1') });
    // User 5 and fleet 101 are the keys under which records of this driver are stored, as in `{ 5:
    // { 101: prius } }`.
    this.deviceStore.setUser({ id: 5 });
    this.appState.setSession({
      jwt: 'token',
      fleet: { fleetID: 101, fleetName: 'City Cars', fleetURL: 'https://fleet.example/' },
    });
    // A service comes into being when it is first injected. Asking for this one here creates it
    // before a test opens the link.
    TestBed.inject(ReconnectionService);
  }

  get appState() {
    return TestBed.inject(AppStateService);
  }

  get deviceStore() {
    return TestBed.inject(DeviceStoreService);
  }

  get handler() {
    return TestBed.inject(SignOnHandler);
  }

  sent(id: string): Record<string, unknown>[] {
    return this.connections.sent(id);
  }

  /**
   * The frame arrives on the newest connection, so one must have been made. The wait lets pending
   * promises and timers that are due run before the test looks at the outcome.
   */
  async receive(frame: string): Promise<void> {
    this.connections.latest.reports.received(frame);
    await wait(0);
  }

  async openLink(): Promise<void> {
    this.connections.latest.reports.opened();
    await wait(0);
  }

  /** A shift as it is after the driver has signed on, ready for work. */
  async signOn(): Promise<void> {
    // The steps keep the order of a real sign-on. The wait after `subscribe` gives the handler
    // time to make its connection, because `openLink` acts on the latest one there is. The answer
    // comes last, on the open link: accepted, with taxi number 12, tracking id 7012 and badge
    // "Alex".
    this.appState.setDriverStatus({ wantsBookingOn: true });
    this.handler.signOn().subscribe();
    await wait(0);
    await this.openLink();
    await this.receive('=SOR{"SRE":true,"TN":12,"RVI":7012,"BN":"Alex"}');
  }

  /** Ends the connections that the app has closed, as the server does. */
  async endClosed(): Promise<void> {
    // Connections that are still open are left alone. Code 1000 is the normal closure of the
    // WebSocket protocol.
    this.connections.all
      .filter(({ isClosed }) => isClosed)
      .forEach(({ end }) => end({ type: 'close', code: 1000 }));
    await wait(0);
  }
}

/** Under fake timers. */
export async function wait(ms: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(ms);
}
