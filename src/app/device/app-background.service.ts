import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  combineLatest,
  connect,
  debounceTime,
  distinctUntilChanged,
  EMPTY,
  filter,
  map,
  merge,
  Observable,
  skip,
  startWith,
  switchMap,
  take,
} from 'rxjs';

import { WsMsg } from '../../dispatch/messages/ws-msg';
import { SendMode, WebsocketService } from '../../dispatch/socket/websocket.service';
import { LoggingService } from '../../logging/logging.service';
import { KeepAwake } from '../../platform/keep-awake';
import { Network } from '../../platform/network';
import { AppStateService } from '../state/app-state.service';
import { isOnJob } from '../state/driver-state';
import { AppBackgroundCoreService } from './app-background-core.service';
import { BackgroundNoticeService } from './background-notice.service';

/** The link drops and comes back all the time on the road; in milliseconds. */
const worthANotice = 5_000;

/** What follows from the driver's leaving the app and coming back to it during a shift. */
@Injectable({ providedIn: 'root' })
export class AppBackgroundService {
  private readonly logger = inject(LoggingService).getLogger('AppBackgroundService');
  private readonly appState = inject(AppStateService);
  private readonly websocket = inject(WebsocketService);
  private readonly network = inject(Network);
  private readonly keepAwake = inject(KeepAwake);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly notices = inject(BackgroundNoticeService);
  private readonly destroyed = inject(DestroyRef);

  onReady(): void {
    this.appState.isSignedOn
      .pipe(
        switchMap((isOn) => this.screenDuring(isOn)),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
    this.inBackground
      .pipe(
        skip(1),
        filter((inBackground) => inBackground === false),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe(() => void this.onAppEnterForeground());
    this.notices.keep({ id: 101, kind: 'Network', problem: this.connectionProblem() });
  }

  private screenDuring(isSignedOn: boolean): Observable<never> {
    this.logger.info('Insomnia', isSignedOn ? 'keepAwake' : 'allowSleepAgain');
    return isSignedOn ? this.keepAwake.screenOn : EMPTY;
  }

  /** What was wrong when the driver left the app is no news, and a first change is told at once. */
  private connectionProblem(): Observable<string | null> {
    const isConnected = this.network.isConnected.pipe(startWith(true), distinctUntilChanged());
    return combineLatest([this.websocket.error, isConnected]).pipe(
      skip(1),
      map(([error, isConnected]) => !!error || !isConnected),
      distinctUntilChanged(),
      connect((changes) => merge(changes.pipe(take(1)), changes.pipe(skip(1), debounceTime(worthANotice)))),
      map((isDown) => (isDown ? 'error.noWebsocketConnectionNotification' : null)),
    );
  }

  /** Tells the server that the driver sees the screen again, and asks whether an offer or a job was missed. */
  private async onAppEnterForeground(): Promise<void> {
    const { isSignedOn, driverConfig, driverStatus, isOnJobOffer, isOnFojOffer } = this.appState;
    const config = driverConfig.value;
    if (!isSignedOn.value || !config || config.enterFGMsgDisabled) {
      return;
    }
    const message = new WsMsg.DAppFg();
    if (!config.enterFGJobCheckDisabled) {
      const isAtWork = isOnJob(driverStatus.value);
      if ((isAtWork ? isOnFojOffer : isOnJobOffer).value) {
        return;
      }
      message[isAtWork ? 'dAppFgFojOfferCheck' : 'dAppFgJobCheck'] = true;
    }
    try {
      // The link may have died while the phone slept, and an offer with it.
      await this.websocket.send(message, SendMode.QUEUE_UNTIL_STABLE);
      this.logger.info('onAppEnterForeground', 'sent "entered foreground" msg');
    } catch (error) {
      this.logger.error('onAppEnterForeground', error);
    }
  }
}
