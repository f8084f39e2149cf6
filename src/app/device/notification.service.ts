import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { LoggingService } from '../../logging/logging.service';
import { LocalNotices } from '../../platform/local-notices';
import { Platform } from '../../platform/platform';
import { Push } from '../../platform/push';
import { ObservableValue } from '../../ui/streams';
import { Environment } from '../state/environment';
import { DeviceDetailsService } from './device-details.service';
import { NotificationChannel } from './notification-channel';

/** The dispatch server names them in its pushes. The sounds are files of the app's native package. */
const channels = [
  { id: 'jobOffer', text: 'notificationChannels.jobOffer', sound: 'sound_job_offer' },
  {
    id: 'jobOfferRepeatSound',
    text: 'notificationChannels.jobOfferRepeatSound',
    sound: 'sound_job_offer_x4',
  },
];

/** Lets the dispatch server reach a phone that has put the app to sleep. */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  private readonly logger = inject(LoggingService).getLogger('NotificationService');
  private readonly platform = inject(Platform);
  private readonly push = inject(Push);
  private readonly notices = inject(LocalNotices);
  private readonly deviceDetails = inject(DeviceDetailsService);
  private readonly translate = inject(TranslateService);
  private readonly hasAsked = new BehaviorSubject(false);

  /** Turns true once the driver has answered, or where there is nothing to ask. */
  readonly hasAskedForPermissions: ObservableValue<boolean> = this.hasAsked;

  onReady(): void {
    this.notices.channelName = (channel, isSilent) => this.nameOf(channel, isSilent);
    void this.setUp();
  }

  /** Whether the driver lets the app show notices. */
  async checkPermission(): Promise<boolean> {
    return this.notices.areAllowed().catch(() => false);
  }

  private async setUp(): Promise<void> {
    await this.platform.ready();
    const isAllowed = this.platform.isDevice && (await this.push.requestPermission().catch(() => false));
    this.hasAsked.next(true);
    if (isAllowed && (!this.platform.isAndroid || Environment.hasAndroidPushes)) {
      const report = (error: unknown) => this.logger.error('setUp', error);
      const setPushId = (id: string) => (this.deviceDetails.pushId = id);
      const named = channels.map(({ id, text, sound }) => {
        const name = this.translate.instant(text) as string;
        return { id, name, description: name, sound, importance: 4 as const };
      });
      await this.push.register(named, setPushId, report).catch(report);
    }
  }

  private nameOf(channel: string, isSilent: boolean): string {
    const text = Object.values(NotificationChannel).find(({ name }) => name === channel)?.text;
    const name = text ? (this.translate.instant(text) as string) : channel;
    return isSilent ? (this.translate.instant('notificationChannels.silent', { name }) as string) : name;
  }
}
