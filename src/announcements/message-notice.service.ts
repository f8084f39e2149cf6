import { inject, Injectable } from '@angular/core';

import { AlertSoundKey, AlertSoundService } from '../app/device/alert-sound.service';
import { NotificationChannel } from '../app/device/notification-channel';
import { LoggingService } from '../logging/logging.service';
import { LocalNotices } from '../platform/local-notices';
import { TextToSpeechService } from '../speech/text-to-speech.service';

/** Has the phone tell of a message while another app is on the screen. */
@Injectable({ providedIn: 'root' })
export class MessageNoticeService {
  private readonly logger = inject(LoggingService).getLogger('MessageNoticeService');
  private readonly notices = inject(LocalNotices);
  private readonly sounds = inject(AlertSoundService);
  private readonly speech = inject(TextToSpeechService);

  /** An iPhone plays the sound with the notice; Android lets the app itself play it. */
  show(text: string, sound: AlertSoundKey, title?: string): void {
    this.notices
      .show({
        id: NotificationChannel.CHAT.nextId(),
        title,
        text,
        channel: NotificationChannel.CHAT.name,
        sound: !this.speech.shouldSpeakText && this.sounds.getPath(sound),
      })
      .catch((error: unknown) => this.logger.warn('show', error));
  }
}
