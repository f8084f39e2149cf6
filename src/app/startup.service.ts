/*
 * Starts the services that have to work from launch on, going through one ordered list. Each is
 * fetched from the injector, which creates it if nobody has needed it before, and its `onReady` is
 * called. The list fixes the order in which they begin, not the order in which they finish: none
 * waits for the one before it. Errors are caught for each service on its own and go to Angular's
 * error handler, so the caller just learns when all have settled.
 */
import { ErrorHandler, inject, Injectable, Injector, Type } from '@angular/core';

import { ChatAnnouncementService } from '../announcements/chat-announcement.service';
import { OnBreakTimeService } from '../breaks/on-break-time.service';
import { BroadcastModalController } from '../broadcasts/broadcast-modal.controller';
import { ForgottenPaymentService } from '../cardterminal/forgotten-payment.service';
import { AppBadgeService } from '../chat/app-badge.service';
import { ChatMessagesService } from '../chat/chat-messages.service';
import { RecurringJobService } from '../cradle/recurring-job.service';
import { IdleModeDetectorService } from '../dispatch/link/idle-mode-detector.service';
import { KeepAliveService } from '../dispatch/link/keep-alive.service';
import { BluetoothMeterService } from '../faremeter/bluetooth-meter.service';
import { FloatingWidgetPermissionService } from '../faremeter/floating-widget-permission.service';
import { JobUpdateService } from '../jobs/job-update.service';
import { FojOfferModalService } from '../jobs/offer/foj-offer-modal.service';
import { JobOfferModalService } from '../jobs/offer/job-offer-modal.service';
import { StopReportService } from '../jobs/stop-report.service';
import { GeoLocationWrapper } from '../location/geo-location-wrapper';
import { GpsNoticeService } from '../location/gps-notice.service';
import { LocationPermissionService } from '../location/location-permission.service';
import { StatusRequestListenerService } from '../location/status-request-listener.service';
import { JwtManagerService } from '../login/jwt-manager.service';
import { PaxRegReportService } from '../paxregister/pax-reg-report.service';
import { PostJobCompletionService } from '../payment/post-job-completion.service';
import { QueueListService } from '../queues/queue-list.service';
import { FontSizeService } from '../settings/font-size.service';
import { NightModeService } from '../settings/night-mode.service';
import { ForcedSignOffService } from '../signon/forced-sign-off.service';
import { SinBinHandlerService } from '../sinbin/sin-bin-handler.service';
import { AlertPresenterService } from './alerts/alert-presenter.service';
import { SecondTapFilter } from './alerts/second-tap-filter';
import { AlertSoundService } from './device/alert-sound.service';
import { AppBackgroundCoreService } from './device/app-background-core.service';
import { AppBackgroundService } from './device/app-background.service';
import { BatteryStatusService } from './device/battery-status.service';
import { MediaPermissionService } from './device/media-permission.service';
import { NotificationService } from './device/notification.service';
import { DeviceConfigService } from './logging/device-config.service';
import { NpsSurveyService } from './survey/nps-survey.service';

/** A service that works from launch on. It starts once the stored state is known. */
interface StartsAtLaunch {
  /**
   * May return a promise or nothing at all. A promise is waited for, and its value is ignored.
   */
  onReady(): unknown;
}

/** In the order in which they start. Every other service starts when somebody first needs it. */
export const startupServices: readonly Type<StartsAtLaunch>[] = [
  SecondTapFilter,
  NightModeService,
  AlertPresenterService,
  StatusRequestListenerService,
  JobOfferModalService,
  FojOfferModalService,
  BatteryStatusService,
  BroadcastModalController,
  AlertSoundService,
  SinBinHandlerService,
  QueueListService,
  JobUpdateService,
  PostJobCompletionService,
  StopReportService,
  ForgottenPaymentService,
  PaxRegReportService,
  DeviceConfigService,
  OnBreakTimeService,
  FontSizeService,
  BluetoothMeterService,
  JwtManagerService,
  ChatMessagesService,
  ChatAnnouncementService,
  ForcedSignOffService,
  KeepAliveService,
  GeoLocationWrapper,
  NotificationService,
  FloatingWidgetPermissionService,
  LocationPermissionService,
  AppBadgeService,
  MediaPermissionService,
  IdleModeDetectorService,
  RecurringJobService,
  AppBackgroundService,
  AppBackgroundCoreService,
  GpsNoticeService,
  NpsSurveyService,
];

@Injectable({ providedIn: 'root' })
export class StartupService {
  /**
   * Kept so that the services can be looked up one by one in `start`. Injecting them as fields
   * would create them all together with this class, and one failing constructor would then stop
   * the whole start.
   */
  private readonly injector = inject(Injector);
  private readonly errors = inject(ErrorHandler);

  /** Ends when all are ready. One that fails is reported and keeps no other from starting. */
  async onReady(): Promise<void> {
    // `map` runs each `start` up to its first `await` before it goes on to the next, so the calls
    // to `onReady` happen in list order within one go. A service that needs the asynchronous
    // result of an earlier one can't rely on its place in the list. `Promise.all` would give up at
    // the first rejection, which is why `start` catches errors itself. A promise that never
    // settles keeps this one pending, though the other services have started by then.
    await Promise.all(startupServices.map((service) => this.start(service)));
  }

  private async start(service: Type<StartsAtLaunch>): Promise<void> {
    try {
      // The lookup belongs inside the `try` as well, since it may run a constructor that throws.
      // The `await` is what brings a later rejection into the `catch`; with a plain call, only
      // errors thrown at once would get there.
      await this.injector.get(service).onReady();
    } catch (error) {
      // Not thrown again, so this promise still resolves and a failed service counts as settled.
      this.errors.handleError(error);
    }
  }
}
