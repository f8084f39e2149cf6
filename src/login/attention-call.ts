import { inject, Injectable } from '@angular/core';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { NotificationChannel } from '../app/device/notification-channel';
import { LocalNotices } from '../platform/local-notices';

/** Calls a driver who may not be looking: by a sound, or by a notification while the app is in the background. */
@Injectable({ providedIn: 'root' })
export class AttentionCall {
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly sounds = inject(AlertSoundService);
  private readonly notices = inject(LocalNotices);

  async callForAttention(title: string, text: string): Promise<void> {
    if (!this.inBackground.value) {
      await this.sounds.play('genericAlert');
      return;
    }
    await this.notices.show({
      id: NotificationChannel.ERROR.nextId(),
      title,
      text,
      channel: NotificationChannel.ERROR.name,
      sound: this.sounds.getPath('genericAlert') || true,
    });
  }
}
