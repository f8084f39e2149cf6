import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { skip, Subscription, take, takeUntil } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { NoticePresenterService } from '../app/alerts/notice-presenter.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { LoggingService } from '../logging/logging.service';
import { QueueAvailability } from '../queues/model/queue-status';
import { QueueActionService } from '../queues/queue-action.service';
import { QueueListService } from '../queues/queue-list.service';
import { SinBinService } from '../sinbin/sin-bin.service';
import { pluralKey } from '../ui/plural.pipe';
import { ShortBreakTimerService } from './short-break-timer.service';

const minute = 60_000;

/**
 * Breaks of a length that the fleet sets, with a pause between them. The queue keeps the driver's place, and the app
 * takes it again when the time is up.
 */
@Injectable({ providedIn: 'root' })
export class ShortBreakService {
  private readonly logger = inject(LoggingService).getLogger('ShortBreakService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly clock = inject(SteadyClock);
  private readonly timers = inject(ShortBreakTimerService);
  private readonly queues = inject(QueueListService);
  private readonly queueActions = inject(QueueActionService);
  private readonly sinBin = inject(SinBinService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly notices = inject(NoticePresenterService);
  private readonly translate = inject(TranslateService);
  private readonly websocket = inject(WebsocketService);

  /** The link was down at the end of the break. */
  private waitingForLink?: Subscription;

  constructor() {
    this.timers.shortBreakNotification.subscribe((minutes) => {
      const duration = Math.round(minutes);
      const key = pluralKey(
        'home.onBreakReminder.shortBreak.label',
        duration,
        this.translate.getCurrentLang(),
      );
      this.notices.present('BREAK', { key, params: { duration } });
    });
    this.timers.endOfShortBreak.subscribe(() => {
      this.notices.present('BREAK', 'shortBreak.notifications.breakFinished');
      void this.endShortBreak(true);
    });
  }

  get isShortBreakEnabled(): boolean {
    const config = this.appState.driverConfig.value;
    return !!config?.shortBreakEnable && config.shortBreakDuration > 0;
  }

  /** In minutes. */
  get shortBreakDuration(): number {
    return this.appState.driverConfig.value?.shortBreakDuration ?? 0;
  }

  /** When the driver may take the next one, in epoch milliseconds; in the past, or null, when that is now. */
  get nextShortBreak(): number | null {
    const driver = this.deviceStore.user.value?.id;
    return (
      this.deviceStore.lastShortBreak.value?.find(({ driverID }) => driverID === driver)?.endDate ?? null
    );
  }

  get canTakeShortBreak(): boolean {
    return this.appState.currentQueue.value !== null && this.clock.until(this.nextShortBreak ?? 0) < 0;
  }

  /** Does nothing while the driver may not take one. */
  startShortBreak(): void {
    const queue = this.appState.currentQueue.value;
    if (!queue || !this.canTakeShortBreak) {
      return;
    }
    const minutes = this.shortBreakDuration;
    this.appState.setDriverStatus({
      wantsBookingOn: false,
      wantsPromotion: false,
      onBreak: true,
      notify: true,
    });
    this.timers.start({ queue, minutes });
    this.setLastShortBreak(minutes);
  }

  /**
   * Takes the driver back to work, on the queue that the driver left if that is still open. In the sin bin there is
   * none, and only the break ends.
   */
  async endShortBreak(byTimer = false): Promise<void> {
    const shortBreak = this.timers.shortBreak.value;
    if (!shortBreak) {
      return;
    }
    this.timers.stop();
    this.waitingForLink?.unsubscribe();
    // Counted from the real end: who comes back early may also go again earlier.
    this.setLastShortBreak(0);
    const availability = this.queueActions.getUpToDateQueueAvailability(shortBreak.queue);
    const wantsBookingOn = !this.sinBin.getCurrUserInSinBin();
    const backToWork = { wantsBookingOn, wantsBreak: false, onBreak: false };
    if (wantsBookingOn && availability === QueueAvailability.CAN_BOOK_ON) {
      try {
        await this.queues.ackForcedBookOnRequest(shortBreak.queue);
        // The driver may have signed off meanwhile, or taken a job.
        if (this.timers.shortBreak.value === shortBreak) {
          this.appState.setDriverStatus({ ...backToWork, notifyOnChange: true });
        }
      } catch (error) {
        this.logger.warn('endShortBreak', error);
        void this.errors.showToast(ErrorCode.BOOK_ON);
        // A driver whose time is up counts on being back on the queue, and may not look at the phone again.
        this.waitingForLink = this.websocket.reopened
          .pipe(take(1), takeUntil(this.timers.shortBreak.pipe(skip(1))))
          .subscribe(() => void this.endShortBreak(byTimer));
        return;
      }
    } else {
      this.appState.setDriverStatus({ ...backToWork, notify: true });
    }
    if (byTimer) {
      await this.displayShortBreakFinished();
    }
  }

  private async displayShortBreakFinished(): Promise<void> {
    await this.alerts.show({
      header: 'shortBreak.modal.header',
      message: {
        key: 'shortBreak.modal.message',
        params: { nextBreak: dayjs(this.nextShortBreak).format('HH:mm') },
      },
      closesOnJobOffer: true,
    });
  }

  /** The next one may begin after so many minutes, and the fleet's pause. */
  private setLastShortBreak(minutes: number): void {
    const driverID = this.deviceStore.user.value?.id;
    if (driverID == null) {
      return;
    }
    const pause = this.appState.driverConfig.value?.shortBreakInterval || 0;
    const last = { driverID, endDate: this.clock.deadline((minutes + pause) * minute) };
    const others = this.deviceStore.lastShortBreak.value?.filter((record) => record.driverID !== driverID);
    this.deviceStore.setLastShortBreak([...(others ?? []), last]);
  }
}
