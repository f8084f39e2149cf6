import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, filter } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { toText } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { SendMode, WebsocketService } from '../dispatch/socket/websocket.service';
import { derivedValue, ObservableValue } from '../ui/streams';
import { minutesUntil } from './model/home-time';

/** Clears the home time at the dispatch server. */
const none = -1;

/** By when the driver wants to be home from this shift, as the dispatch server knows it. */
@Injectable({ providedIn: 'root' })
export class GoingHomeService {
  private readonly websocket = inject(WebsocketService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly time = new BehaviorSubject<Date | null>(null);

  readonly goingHomeTime: ObservableValue<Date | null> = this.time;
  readonly hasAHomeTime = derivedValue(this.time, (time) => time !== null, distinctUntilChanged());

  constructor() {
    this.websocket.message
      .pipe(ofMessageType(WsMsg.GoingHomeReject))
      .subscribe(({ reason }) => this.onReject(toText(reason) ?? ''));
    inject(AppStateService)
      .isSignedOn.pipe(filter((isSignedOn) => !isSignedOn))
      .subscribe(() => this.time.next(null));
  }

  /** Today, or tomorrow when it has passed. */
  sendGoingHomeTime(time: Date): Promise<void> {
    const minutes = minutesUntil(time);
    // The server counts whole minutes, and takes none for no home time.
    if (minutes < 1) {
      return this.clearGoingHomeTime();
    }
    this.time.next(time);
    return this.sendMinutes(minutes);
  }

  clearGoingHomeTime(): Promise<void> {
    this.time.next(null);
    return this.sendMinutes(none);
  }

  private async sendMinutes(minutes: number): Promise<void> {
    const request = Object.assign(new WsMsg.GoingHomeReq(), { goingHomeMin: String(minutes) });
    await this.websocket.send(request, SendMode.QUEUE_UNTIL_STABLE);
  }

  private onReject(reasonDesc: string): void {
    // The server may still go by an earlier time.
    void this.clearGoingHomeTime();
    void this.alerts.show({
      header: 'settings.goHome.homeTimeRejected',
      message: { key: 'settings.goHome.homeTimeRejectedReason', params: { reasonDesc } },
    });
  }
}
