import { inject, Injectable } from '@angular/core';
import { catchError, EMPTY, map, Observable, of, startWith, switchMap, timeout } from 'rxjs';

import { AppStateService } from '../../app/state/app-state.service';
import { LoggingService } from '../../logging/logging.service';
import { NativeTimer } from '../../platform/native-timer';
import { replayThenRun } from '../../ui/streams';
import { ofMessageType } from '../messages/of-message-type';
import { WsMsg } from '../messages/ws-msg';
import { SendMode, WebsocketService } from '../socket/websocket.service';
import { ReconnectionService } from './reconnection.service';

const echoPeriod = 60_000;
const answerTimeout = 10_000;
const maxMisses = 3;

/** Finds a link that hangs without having dropped: it no longer answers, and nothing else would tell. */
@Injectable({ providedIn: 'root' })
export class KeepAliveService {
  private readonly logger = inject(LoggingService).getLogger('KeepAliveService');
  private readonly appState = inject(AppStateService);
  private readonly websocket = inject(WebsocketService);
  private readonly reconnection = inject(ReconnectionService);
  private readonly timer = inject(NativeTimer);

  /** Echoes without an answer, in a row; a new sign-on over the same bad network goes on counting. */
  private misses = 0;

  onReady(): void {
    this.appState.isSignedOn
      .pipe(switchMap((isSignedOn) => (isSignedOn ? this.probe() : EMPTY)))
      .subscribe((isAnswered) => this.count(isAnswered));
  }

  /** Whether each echo was answered in time. */
  private probe(): Observable<boolean> {
    return this.timer.createTimer(echoPeriod, true).pipe(
      startWith(undefined),
      switchMap(() => this.echo()),
    );
  }

  private echo(): Observable<boolean> {
    const answer = this.websocket.message.pipe(ofMessageType(WsMsg.EchoResp));
    return replayThenRun(answer, () => {
      const echo = Object.assign(new WsMsg.GpsUpdate(), { echoFlag: true });
      // An echo that cannot be sent is one without an answer.
      void this.websocket.send(echo, SendMode.FIRE_AND_FORGET);
    }).pipe(
      map(() => true),
      timeout(answerTimeout),
      catchError(() => of(false)),
    );
  }

  private count(isAnswered: boolean): void {
    this.misses = isAnswered ? 0 : this.misses + 1;
    if (this.misses > 0) {
      this.logger.info('count', 'Missed echo response', `Attempts remaining: ${maxMisses - this.misses}`);
    }
    if (this.misses === maxMisses) {
      this.misses = 0;
      // A failure is logged there. The probing goes on, and three more misses ask again.
      this.reconnection.reconnect().catch(() => undefined);
    }
  }
}
