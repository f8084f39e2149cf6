import { inject, Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import { LoggingService } from '../../logging/logging.service';
import { LocalNotices } from '../../platform/local-notices';
import { Platform } from '../../platform/platform';
import { Push } from '../../platform/push';
import { ObservableValue } from '../../ui/streams';
import { DeviceDetailsService } from './device-details.service';

/** The dispatch server names them in its pushes. The sounds are files of the app's native package. */
const channels = [
  { id: 'jobOffer', description: 'Job Offer Notifications', sound: 'sound_job_offer' },
  {
    id: 'jobOfferRepeatSound',
    description: 'Job Offer Notifications with repeating sound',
    sound: 'sound_job_offer_x4',
  },
].map((channel) => ({ ...channel, name: channel.description, importance: 4 as const }));

/** Lets the dispatch server reach a phone that has put the app to sleep. */
@Injectable({ providedIn: 'root' })
export class NotificationService {
  private readonly logger = inject(LoggingService).getLogger('NotificationService');
  private readonly platform = inject(Platform);
  private readonly push = inject(Push);
  private readonly notices = inject(LocalNotices);
  private readonly deviceDetails = inject(DeviceDetailsService);
  private readonly hasAsked = new BehaviorSubject(false);

  /** Turns true once the driver has answered, or where there is nothing to ask. */
  readonly hasAskedForPermissions: ObservableValue<boolean> = this.hasAsked;

  onReady(): void {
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
    if (isAllowed) {
      const report = (error: unknown) => this.logger.error('setUp', error);
      const setPushId = (id: string) => (this.deviceDetails.pushId = id);
      await this.push.register(channels, setPushId, report).catch(report);
    }
  }
}
