import { inject, Injectable } from '@angular/core';
import {
  BehaviorSubject,
  combineLatest,
  concatMap,
  distinctUntilChanged,
  EMPTY,
  filter,
  ignoreElements,
  map,
  merge,
  Observable,
  of,
  pairwise,
  retry,
  share,
  switchMap,
  tap,
  timeout,
  timer,
} from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isOnJob } from '../app/state/driver-state';
import { ShortBreakTimerService } from '../breaks/short-break-timer.service';
import { ParallelFields } from '../dispatch/messages/parallel-fields';
import { DriverConfig } from '../dispatch/model/driver-config';
import { answerTo } from '../dispatch/socket/answer-to';
import { LoggingService } from '../logging/logging.service';
import { SinBinService } from '../sinbin/sin-bin.service';
import { ObservableValue } from '../ui/streams';
import { HeldPosition } from './model/held-position';
import { QueueBaseWithPosition } from './model/queue-base';
import { isSameQueue, queueNumber } from './model/queue-id';
import { QueueListItem, QueueListParts } from './model/queue-list-item';
import { ForcedBookStatusChange, QueuePosition } from './model/queue-position';
import { QueueMessagesBase } from './queue-messages.base';

const definitionsTimeout = 30_000;
const nothingKnown = { positions: [], stats: [], statuses: [] };

/** The fleet's queues as they are now, and the driver's place on them. Nobody else sets the app's current queue. */
@Injectable({ providedIn: 'root' })
export class QueueListService extends QueueMessagesBase {
  private readonly logger = inject(LoggingService).getLogger('QueueListService');
  private readonly clock = inject(SteadyClock);
  private readonly appState = inject(AppStateService);
  private readonly preferences = inject(DeviceStoreService).devicePreferences;
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly sinBin = inject(SinBinService);
  private readonly shortBreakTimers = inject(ShortBreakTimerService);

  private readonly list = new BehaviorSubject<readonly QueueListItem[] | null>(null);
  private parts: QueueListParts = { queues: null, ...nothingKnown };
  /** When the counts were last asked for, by the steady clock. */
  private lastQListReqTime = -Infinity;
  private lastCommand?: ForcedBookStatusChange;

  /** Null while signed off. */
  readonly queueList: ObservableValue<readonly QueueListItem[] | null> = this.list;

  /** The list for who shows it: as long as somebody listens, the counts are asked for as often as the fleet allows. */
  readonly activeQueueList: Observable<readonly QueueListItem[] | null> = merge(
    this.list,
    this.appState.driverConfig.pipe(
      distinctUntilChanged(isSameSchedule),
      switchMap((config) => (config ? this.pollCounts(config) : EMPTY)),
      ignoreElements(),
      share(),
    ),
  );

  /** The list after each message with counts, which alone tells whether jobs to bid for are new. */
  readonly queueBiddableData: Observable<readonly QueueListItem[]> = this.queueStatsMessage.pipe(
    map(() => this.list.value ?? []),
  );

  /** The driver has moved up on the same queue, or come back to it further ahead. Only where that is to be heard. */
  readonly onQueuePositionChange: Observable<void> = combineLatest([
    this.appState.driverConfig,
    this.preferences,
  ]).pipe(
    map(
      ([config, preferences]) =>
        config?.queueConfig.hideQueuePosition === false &&
        (preferences?.playAlertOnCurrentQueueChangeEnabled ?? true),
    ),
    distinctUntilChanged(),
    switchMap((isWanted) => (isWanted ? this.improvements() : EMPTY)),
  );

  constructor() {
    super();
    const { driverConfig, driverStatus, isSignedOn } = this.appState;
    isSignedOn.subscribe(() => {
      this.shouldAnnounceNewBiddableJobs = false;
      this.lastQListReqTime = -Infinity;
      this.lastCommand = undefined;
      this.update(nothingKnown);
    });
    driverConfig
      .pipe(
        map((config) => config?.queues ?? null),
        distinctUntilChanged((last, next) => ParallelFields.shallowCompare(last, next)),
      )
      .subscribe((queues) => this.update({ queues }));
    this.queueStatsMessage.subscribe((stats) => this.update({ stats }));
    this.queueStatusMessage.subscribe((statuses) => this.update({ statuses }));
    this.queuePositionMessage.subscribe((positions) => this.move(positions));
    driverStatus.pipe(map(isOnJob), distinctUntilChanged(), filter(Boolean)).subscribe(() => this.move([]));
  }

  /**
   * Follows the control centre from launch on. What it says of the queues at sign-on it says once, when the driver may
   * be on the way back into a job, with no queue on the screen.
   */
  onReady(): void {
    this.forceBookStatusChangeMessage.subscribe((change) => void this.handleBookOnStatusChange(change));
    this.onNewPolyQueueMessage
      .pipe(
        concatMap(() => this.fetchDefinitions()),
        tap({ error: (error: unknown) => this.logger.warn('onNewPolyQueueMessage', error) }),
        retry(),
      )
      .subscribe((definitions) => this.redefine(definitions));
  }

  /** Does what the control centre has decided, and tells the driver. */
  async handleBookOnStatusChange(change: ForcedBookStatusChange): Promise<void> {
    const { currentQueue, driverStatus } = this.appState;
    const isNews = change.isBookedOn || (currentQueue.value !== null && !isOnJob(driverStatus.value));
    this.lastCommand = change;
    this.shortBreakTimers.clearTimers();
    if (!change.isBookedOn) {
      // Before the place is given up: a driver on no queue who wants to be on one is booked on again.
      this.appState.setDriverStatus({ wantsBookingOn: false, wantsPromotion: false, notify: true });
    }
    this.move(change.queue ?? []);
    await Promise.all([change.isBookedOn && this.confirmBookOn(change), isNews && this.tell(change)]);
  }

  private async confirmBookOn(change: ForcedBookStatusChange): Promise<void> {
    if (this.sinBin.getCurrUserInSinBin()) {
      this.sinBin.addCurrUserToSinBin(0);
      return;
    }
    const place = change.queue?.[0];
    if (!place) {
      return;
    }
    try {
      await this.ackForcedBookOnRequest(place);
    } catch {
      // The link has logged it, and the driver keeps what was wanted before.
      return;
    }
    // Another command, or a sign-off, may have overtaken the message.
    if (this.lastCommand === change) {
      this.appState.setDriverStatus({ wantsBookingOn: true, onBreak: false, notify: true });
    }
  }

  private async tell({ isBookedOn, reason }: ForcedBookStatusChange): Promise<void> {
    await this.alerts.show({
      header: `forceBookOnChange.title.${isBookedOn ? 'on' : 'off'}`,
      message: { text: reason ?? '' },
      hasNotice: !isBookedOn,
    });
  }

  private move(positions: readonly QueuePosition[]): void {
    const isShownAsSent = this.appState.driverConfig.value?.queueConfig.useOverallClearTime;
    this.update({
      positions: isShownAsSent ? positions : HeldPosition.hold(this.parts.positions, positions),
    });
  }

  private update(changes: Partial<QueueListParts>): void {
    this.parts = { ...this.parts, ...changes };
    const list = QueueListItem.merge(this.parts);
    if (!ParallelFields.shallowCompare(list, this.list.value)) {
      this.list.next(list);
      this.followCurrentQueue();
    }
  }

  private followCurrentQueue(): void {
    const queue = QueueListItem.current(this.list.value);
    const hasMoved = !Object.is(queueNumber(queue?.id), queueNumber(this.appState.currentQueue.value?.id));
    const { isBookedOn, isSignedOn, isOnDespatchedJob, isOnFlagDownJob } = this.appState.driverStatus.value;
    const isFree = isSignedOn && this.appState.isOnJobOffer.value === 0 && !isOnFlagDownJob;
    this.appState.setCurrentQueue(queue);
    if (hasMoved || isBookedOn !== (queue !== null)) {
      this.appState.setDriverStatus({ isBookedOn: queue !== null, notify: isFree });
    }
    if (
      hasMoved &&
      isFree &&
      !isOnDespatchedJob &&
      this.appState.driverConfig.value?.queueConfig.hideQueuePosition === false &&
      this.preferences.value?.playAlertOnCurrentQueueChangeEnabled
    ) {
      void this.sounds.play('genericAlert');
    }
  }

  private improvements(): Observable<void> {
    return this.list.pipe(
      map(QueueListItem.current),
      filter((queue) => queue !== null),
      pairwise(),
      filter(([last, next]) => isSameQueue(last.id, next.id) && (next.position ?? 0) < (last.position ?? 0)),
      map(() => undefined),
    );
  }

  private pollCounts({ queues, queueConfig }: DriverConfig): Observable<unknown> {
    const period = queueConfig.queueListPollingInterval * 1000;
    const wait = Math.max(this.lastQListReqTime + period - this.clock.now(), 0);
    return (period > 0 ? timer(wait, period) : of(0)).pipe(
      tap(() => {
        this.lastQListReqTime = this.clock.now();
        this.sendQueueListRequest(queues);
      }),
    );
  }

  private fetchDefinitions(): Observable<readonly QueueBaseWithPosition[]> {
    const taxiNo = this.appState.session.value?.taxiNo ?? null;
    return answerTo(() => this.sendUpdatedQueueListRequest(taxiNo), this.updatedQueueDataMessage).pipe(
      timeout(definitionsTimeout),
    );
  }

  /** Shows the new queues at once, and gives them to everybody else who works with the fleet's queues. */
  private redefine(definitions: readonly QueueBaseWithPosition[]): void {
    const { driverConfig, taxiNo } = this.appState.session.value ?? {};
    if (!driverConfig) {
      return;
    }
    const queues = definitions.map(({ id, name, center }) => ({ id, name, center }));
    const positions = definitions.map(({ id, position }) => ({ id: queueNumber(id), position }));
    this.update({ queues, positions });
    this.appState.setSession({ driverConfig: { ...driverConfig, queues } });
    if (!QueueListItem.current(this.list.value)) {
      // The definitions may have come without the driver's place. A failure is logged by the link.
      this.sendBookedOnSyncRequest(taxiNo ?? null).catch(() => undefined);
    }
  }
}

/** The app repeats the configuration whenever anything in the session changes. */
function isSameSchedule(a: DriverConfig | null, b: DriverConfig | null): boolean {
  return (
    a?.queueConfig.queueListPollingInterval === b?.queueConfig.queueListPollingInterval &&
    ParallelFields.shallowCompare(a?.queues, b?.queues)
  );
}
