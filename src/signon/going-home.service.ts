import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, filter, skip, Subscription, take } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isOwn } from '../app/state/per-driver-and-fleet';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { toText } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { isLinkFailure, WebsocketService } from '../dispatch/socket/websocket.service';
import { derivedValue, ObservableValue } from '../ui/streams';
import { minutesUntil, nextTime } from './model/home-time';

/** Clears the home time at the dispatch server. */
const none = -1;
/** After so many milliseconds, a shift whose end the phone has not seen is over all the same. */
const longestShift = 12 * 3_600_000;

/** By when the driver wants to be home from this shift, as the dispatch server knows it. */
@Injectable({ providedIn: 'root' })
export class GoingHomeService {
  private readonly websocket = inject(WebsocketService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly time = new BehaviorSubject<Date | null>(null);
  private shiftStart = Date.now();
  /** The link was down when the server was to be told. */
  private waitingForLink?: Subscription;

  readonly goingHomeTime: ObservableValue<Date | null> = this.time;
  readonly hasAHomeTime = derivedValue(this.time, (time) => time !== null, distinctUntilChanged());

  constructor() {
    this.websocket.message
      .pipe(ofMessageType(WsMsg.GoingHomeReject))
      .subscribe(({ reason }) => this.onReject(toText(reason) ?? ''));
    this.appState.isSignedOn
      .pipe(
        skip(1),
        filter((isSignedOn) => !isSignedOn),
      )
      .subscribe(() => {
        this.waitingForLink?.unsubscribe();
        this.time.next(null);
        this.deviceStore.setHomeTime(null);
      });
  }

  /** The driver has signed on: to a new shift or, after a restart of the app, to the one whose home time is stored. */
  async onSignOn(): Promise<void> {
    const choice = this.deviceStore.homeTime.value;
    const isResumed =
      choice && isOwn(choice, this.appState.driverAndFleet) && Date.now() - choice.shiftStart < longestShift;
    this.shiftStart = isResumed ? choice.shiftStart : Date.now();
    if (isResumed) {
      await this.tell(choice.time === null ? null : new Date(choice.time));
    } else {
      this.deviceStore.setHomeTime(null);
    }
  }

  /** The time of most days holds until the driver decides otherwise for this shift. */
  async sendUsualTime(time: Date): Promise<void> {
    if (!this.deviceStore.homeTime.value) {
      await this.tell(nextTime(time));
    }
  }

  /** Today, or tomorrow when it has passed. */
  sendGoingHomeTime(time: Date): Promise<void> {
    return this.decide(nextTime(time));
  }

  clearGoingHomeTime(): Promise<void> {
    return this.decide(null);
  }

  private decide(time: Date | null): Promise<void> {
    const owner = this.appState.driverAndFleet;
    if (owner) {
      const { shiftStart } = this;
      this.deviceStore.setHomeTime({ owner, shiftStart, time: time && time.getTime() });
    }
    return this.tell(time);
  }

  /** Now, or when the link is back: there are fewer minutes left by then. */
  private async tell(time: Date | null): Promise<void> {
    this.waitingForLink?.unsubscribe();
    const minutes = time ? minutesUntil(time) : none;
    // The server counts whole minutes, and takes none for no home time.
    const isAhead = minutes >= 1;
    this.time.next(isAhead ? time : null);
    const request = Object.assign(new WsMsg.GoingHomeReq(), {
      goingHomeMin: String(isAhead ? minutes : none),
    });
    try {
      await this.websocket.send(request);
    } catch (error) {
      if (!isLinkFailure(error) || !this.appState.isSignedOn.value) {
        throw error;
      }
      this.waitingForLink?.unsubscribe();
      this.waitingForLink = this.websocket.reopened
        .pipe(take(1))
        // Only a sign-off on the way keeps it from being sent.
        .subscribe(() => this.tell(this.time.value).catch(() => undefined));
    }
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
