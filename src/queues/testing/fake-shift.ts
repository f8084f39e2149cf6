import { EnvironmentProviders, Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, EMPTY } from 'rxjs';

import { AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { ErrorAlertController } from '../../app/alerts/error-alert.controller';
import { AlertSoundService } from '../../app/device/alert-sound.service';
import { AppStateService } from '../../app/state/app-state.service';
import { defaultDevicePreferences, DevicePreferences } from '../../app/state/device-preferences';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { ShortBreakTimerService } from '../../breaks/short-break-timer.service';
import { WireValue } from '../../dispatch/messages/msg';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { DriverConfig } from '../../dispatch/model/driver-config';
import { FakeConnection, FakeConnections } from '../../dispatch/socket/testing/fake-connections';
import { MessageFilter, OPEN_CONNECTION, WebsocketService } from '../../dispatch/socket/websocket.service';
import { SinBinService } from '../../sinbin/sin-bin.service';
import { QueueListService } from '../queue-list.service';

/** A driver with an open link to a dispatch server that the test plays. Needs fake timers. */
export class FakeShift {
  private readonly connections = new FakeConnections();
  readonly preferences = new BehaviorSubject<DevicePreferences | null>(defaultDevicePreferences);
  readonly activeJob = new BehaviorSubject<unknown>(null);
  readonly alerts = {
    show: vi.fn(() => Promise.resolve()),
    choose: vi.fn(),
    confirm: vi.fn(() => Promise.resolve(false)),
    whileLoading: (_message: unknown, work: () => Promise<unknown>) => work(),
  };
  readonly toasts = vi.fn(() => Promise.resolve());
  readonly sounds = vi.fn(() => Promise.resolve());
  readonly clearTimers = vi.fn();
  readonly sinBin = { getCurrUserInSinBin: vi.fn(() => null as unknown), addCurrUserToSinBin: vi.fn() };

  constructor(...providers: (Provider | EnvironmentProviders)[]) {
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        { provide: OPEN_CONNECTION, useValue: this.connections.open },
        {
          provide: MessageFilter,
          useValue: { bindToMessage: (message: unknown) => Promise.resolve(message) },
        },
        {
          provide: DeviceStoreService,
          useValue: {
            devicePreferences: this.preferences,
            activeJob: this.activeJob,
            jobHandover: EMPTY,
            setDevicePreferences: (changes: Partial<DevicePreferences>) =>
              this.preferences.next({ ...defaultDevicePreferences, ...this.preferences.value, ...changes }),
          },
        },
        { provide: AlertPresenterService, useValue: this.alerts },
        { provide: ErrorAlertController, useValue: { showToast: this.toasts } },
        { provide: AlertSoundService, useValue: { play: this.sounds } },
        { provide: ShortBreakTimerService, useValue: { clearTimers: this.clearTimers } },
        { provide: SinBinService, useValue: this.sinBin },
        ...providers,
      ],
    });
  }

  get appState(): AppStateService {
    return TestBed.inject(AppStateService);
  }

  get connection(): FakeConnection {
    return this.connections.latest;
  }

  /** Signs on to queues 5 "Station" and 6 "Harbour". */
  async signOn(settings: Readonly<Record<string, WireValue>> = {}): Promise<void> {
    if (this.connections.all.length === 0) {
      TestBed.inject(QueueListService).onReady();
      void TestBed.inject(WebsocketService).connect('wss://fleet/ws/1');
      await this.wait(0);
      this.connection.reports.opened();
    }
    this.appState.setDriverStatus({ isSignedOn: true });
    this.appState.setSession({ taxiNo: '7' });
    this.configure(settings);
    await this.wait(0);
  }

  configure(settings: Readonly<Record<string, WireValue>>): void {
    const queues = {
      qNo: ['5', 6],
      qName: ['Station', 'Harbour'],
      qLat: [51_500_000, 51_600_000],
      qLong: [0, 0],
    };
    this.appState.setSession({
      driverConfig: DriverConfig.init(Object.assign(new WsMsg.Config(), queues, settings)),
    });
  }

  signOff(): void {
    this.appState.setDriverStatus({ isSignedOn: false });
    this.appState.setSession({ driverConfig: null });
  }

  /** Frames from the server, one after the other. */
  async receive(...frames: string[]): Promise<void> {
    for (const frame of frames) {
      this.connection.reports.received(frame);
      await this.wait(0);
    }
  }

  /** The frames of one kind that went to the server, oldest first. */
  sent(id: string): string[] {
    return this.connection.frames.filter((frame) => frame.startsWith(`=${id}{`));
  }

  async wait(ms: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(ms);
  }
}
