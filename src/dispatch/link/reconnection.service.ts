import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import {
  catchError,
  EMPTY,
  exhaustMap,
  from,
  MonoTypeOperatorFunction,
  Observable,
  Subject,
  switchMap,
  throwError,
  timeout,
  timer,
} from 'rxjs';

import { AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { LoggingService } from '../../logging/logging.service';
import { SignOnMessagesBase } from '../../signon/sign-on-messages.base';
import { firstValue } from '../../ui/streams';
import { isLinkFailure } from '../socket/websocket.service';

/** What the server could not say while the link was down comes before what the driver tries again; in milliseconds. */
const headStart = 1000;

/** Restarts a link that hangs, and tells the server who is there after every reopening. */
@Injectable({ providedIn: 'root' })
export class ReconnectionService extends SignOnMessagesBase {
  private readonly logger = inject(LoggingService).getLogger('ReconnectionService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly translate = inject(TranslateService);

  /** The one reconnect at a time, which everybody who asks for one shares. */
  private running?: Promise<void>;
  private readonly identified = new Subject<void>();
  /** After an outage, the server has been told again who is there. */
  readonly reconnected: Observable<void> = this.identified;

  constructor() {
    super();
    this.appState.isSignedOn
      .pipe(
        switchMap((isSignedOn) =>
          // The link may drop and reopen while a message is still being stamped. That message then goes out on the
          // new connection, and a second one would be one too many.
          isSignedOn ? this.websocket.reopened.pipe(exhaustMap(() => this.identify())) : EMPTY,
        ),
      )
      .subscribe(() => this.identified.next());
  }

  get isMidReconnect(): boolean {
    return this.running !== undefined;
  }

  /** Resolves a moment after the link is up again; fails when the driver signs off before that, or is signed off. */
  reconnect(): Promise<void> {
    this.running ??= this.restart();
    return this.running;
  }

  /** Starts a reconnect when a request times out or cannot be sent, and passes its error on at once. */
  reconnectOp<T>(): MonoTypeOperatorFunction<T> {
    return catchError((error: unknown) => {
      if (isLinkFailure(error)) {
        // Its failure is logged, and the request's own is what the caller needs to know.
        this.reconnect().catch(() => undefined);
      }
      return throwError(() => error);
    });
  }

  /**
   * While a reconnect runs, shows the driver that it is waited for, and resolves when the link is up. Fails with a
   * text for the driver when that takes longer than the time-out.
   */
  async waitForReconnect(timeoutMs: number): Promise<void> {
    const running = this.running;
    if (!running) {
      return;
    }
    const ended = from(running).pipe(
      timeout({ first: timeoutMs, with: () => throwError(() => this.reconnectionTimeout()) }),
    );
    await this.alerts.whileLoading('error.websocket.ReconnectionInProgress', () => firstValue(ended));
  }

  private async restart(): Promise<void> {
    try {
      this.logger.info('reconnect', 'Restarting the link');
      await this.websocket.restart();
      await firstValue(timer(headStart));
      this.logger.info('reconnect', 'Reconnect successful');
    } catch (error) {
      this.logger.warn('reconnect', error);
      throw error;
    } finally {
      this.running = undefined;
    }
  }

  private async identify(): Promise<void> {
    try {
      const deviceId = await firstValue(this.deviceStore.deviceId);
      await this.sendReconnect(deviceId, this.appState.session.value?.taxiNo ?? null);
    } catch (error) {
      // The link is down again; its next opening brings the next message.
      this.logger.warn('identify', error);
    }
  }

  private reconnectionTimeout(): Error {
    const text = this.translate.instant('error.websocket.ReconnectionTimeout') as string;
    return Object.assign(new Error(text), { name: 'TimeoutError' });
  }
}
