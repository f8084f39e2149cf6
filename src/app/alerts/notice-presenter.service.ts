import { inject, Injectable } from '@angular/core';

import { LocalNotices } from '../../platform/local-notices';
import { AppBackgroundCoreService } from '../device/app-background-core.service';
import { NotificationChannel } from '../device/notification-channel';
import { AlertText, AlertTexts } from './alert-texts.service';

/** Tells a driver who looks at another app, where no alert appears before the driver is back. */
@Injectable({ providedIn: 'root' })
export class NoticePresenterService {
  private readonly texts = inject(AlertTexts);
  private readonly notices = inject(LocalNotices);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;

  /** Gives false, and shows nothing, while this app is on the screen. */
  present(channel: keyof typeof NotificationChannel, text: AlertText, title?: AlertText): boolean {
    if (!this.inBackground.value) {
      return false;
    }
    void this.notices.show({
      id: NotificationChannel[channel].nextId(),
      title: this.texts.plain(title),
      text: this.texts.plain(text),
      channel: NotificationChannel[channel].name,
      sound: true,
    });
    return true;
  }
}
