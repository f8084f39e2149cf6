import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, EMPTY, merge, Observable, of, switchMap, tap, timer } from 'rxjs';

import { AlertPresenterService, OpenAlert } from '../app/alerts/alert-presenter.service';
import { AlertText, AlertTexts } from '../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppStateService } from '../app/state/app-state.service';
import type { SinBinEntry } from '../app/state/stored-records';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { readEach } from '../dispatch/messages/read-each';
import { toNumberOr0, toText } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { timeLeft } from './model/time-left';
import { sinBinEnd, SinBinService } from './sin-bin.service';

const minute = 60_000;
/** How often a sin bin is looked at, in milliseconds: whether it is over, and whether the driver can be told of it. */
const procSinBinTime = 2000;

/** Puts drivers into the sin bin and out of it again: tells them, books them off, and lets the dispatch server know. */
@Injectable({ providedIn: 'root' })
export class SinBinHandlerService {
  private readonly logger = inject(LoggingService).getLogger('SinBinHandlerService');
  private readonly appState = inject(AppStateService);
  private readonly websocket = inject(WebsocketService);
  private readonly sinBin = inject(SinBinService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly texts = inject(AlertTexts);
  private readonly errors = inject(ErrorAlertController);
  private readonly sounds = inject(AlertSoundService);
  private readonly destroyed = inject(DestroyRef);

  /** The sin bin that driver and server know of. */
  private known: SinBinEntry | null = null;
  private alert?: Promise<OpenAlert>;

  onReady(): void {
    this.appState.isSignedOn
      .pipe(
        switchMap((isSignedOn) => (isSignedOn ? merge(this.commands(), this.watch()) : EMPTY)),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
    this.sinBin.onForceBookOff.pipe(takeUntilDestroyed(this.destroyed)).subscribe(() => {
      const queue = this.appState.currentQueue.value;
      this.appState.forceBookOff(queue);
      this.tellOfBookOff(queue?.name);
    });
  }

  /** What the control centre orders. */
  private commands(): Observable<unknown> {
    return this.websocket.message.pipe(
      ofMessageType(WsMsg.CmndSinBin),
      readEach(({ sinBinMins, reason }) => {
        const minutes = toNumberOr0(sinBinMins);
        this.logger.info('forceSinBinMessage', minutes);
        this.sinBin.addCurrUserToSinBin(minutes > 0 ? sinBinEnd(minutes) : 0, true, toText(reason));
      }),
    );
  }

  private watch(): Observable<unknown> {
    return defer(() => {
      this.onSignOn();
      return this.sinBin.onSinBinUpdate;
    }).pipe(
      switchMap((entry) => (entry ? timer(0, procSinBinTime) : of(0))),
      tap(() => this.processSinBin()),
    );
  }

  private onSignOn(): void {
    const due = this.sinBin.getCurrUserRejectCount();
    const { entry } = this.sinBin;
    if (entry && this.sinBin.timeLeft(entry) <= 0) {
      // It ended while the driver was off: nothing to tell.
      this.sinBin.removeSinBinUser();
      this.sinBin.resetCurrUserRejectCount();
    }
    if (due && this.sinBin.timeLeft(due) > 0) {
      this.sinBin.addCurrUserToSinBin(due.expirySecs);
    }
    const running = this.sinBin.getCurrUserInSinBin();
    this.known = running?.pending ? null : running;
    if (running) {
      this.appState.setDriverStatus({ notify: true });
    }
  }

  private processSinBin(): void {
    const { entry } = this.sinBin;
    if (!entry || this.sinBin.timeLeft(entry) <= 0) {
      this.end(entry);
    } else if (entry.pending && !this.appState.isEngaged) {
      void this.show(
        putIn(entry, this.texts.plain(timeLeft(Math.ceil(this.sinBin.timeLeft(entry) / minute)))),
      );
      this.sinBin.markAsAnnounced();
      this.begin(entry);
    } else if (!entry.pending && entry.expirySecs !== this.known?.expirySecs) {
      this.begin(entry);
    }
  }

  private begin(entry: SinBinEntry): void {
    this.known = entry;
    this.onChange();
    this.tellOfBookOff(this.appState.currentQueue.value?.name);
  }

  private end(entry: SinBinEntry | null): void {
    const wasKnown = this.known !== null;
    this.known = null;
    if (entry) {
      this.sinBin.removeSinBinUser();
    }
    if (wasKnown) {
      void this.show(takenOut(entry));
      this.onChange();
    }
  }

  /** Nobody is booked on again by themselves when the sin bin ends: the driver may have gone home meanwhile. */
  private onChange(): void {
    this.sinBin.resetCurrUserRejectCount();
    this.appState.setDriverStatus({ wantsBookingOn: false, notify: true });
  }

  private tellOfBookOff(queue: string | undefined): void {
    // Where the sin bin has a length of its own, it says enough.
    if (queue !== undefined && !this.appState.driverConfig.value?.jobConfig.sinBinDuration) {
      void this.errors.showAlert(ErrorCode.BOOK_OFF_ON_SIN_BIN_WITH_NO_DURATION, queue);
    }
  }

  private async show(message: AlertText): Promise<void> {
    const last = this.alert;
    void this.sounds.play('genericAlert');
    this.alert = this.alerts.show({ message });
    await (await last)?.close();
  }
}

function putIn({ forcedIn, reason }: SinBinEntry, expiry: string): AlertText {
  return forcedIn && reason
    ? { key: 'sinBin.forcedIn', params: { expiry, reason } }
    : { key: 'sinBin.putIn', params: { expiry } };
}

function takenOut(entry: SinBinEntry | null): AlertText {
  return entry?.expirySecs === 0 && entry.reason
    ? { key: 'sinBin.forcedOut', params: { reason: entry.reason } }
    : 'sinBin.expired';
}
