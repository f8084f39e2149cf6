import { inject, Injectable } from '@angular/core';
import { LocalNotifications } from '@capacitor/local-notifications';

import { Platform } from './platform';

export interface LocalNotice {
  readonly id: number;
  readonly title?: string;
  readonly text: string;
  /** Groups notices: Android lets the driver silence each group in its settings. */
  readonly channel: string;
  /** The phone's own sound, or the address of a sound file, which only an iPhone plays. */
  readonly sound?: true | string | false;
}

const shownOverOtherApps = 4;

/** Notices that the phone shows outside the app. A browser shows none: there the app itself is always in reach. */
@Injectable({ providedIn: 'root' })
export class LocalNotices {
  private readonly platform = inject(Platform);
  private readonly channels = new Map<string, Promise<void>>();

  /** What the phone's settings call a channel: whoever knows the driver's language sets it. */
  channelName = (channel: string, _isSilent: boolean): string => channel;

  /** Whether the driver lets the app show any. */
  async areAllowed(): Promise<boolean> {
    return this.platform.isDevice && (await LocalNotifications.areEnabled()).value;
  }

  /** Takes the place of a notice with the same id. */
  async show({ id, title = '', text, channel, sound }: LocalNotice): Promise<void> {
    if (!this.platform.isDevice) {
      return;
    }
    // Android plays what belongs to the channel, so that silent notices need one of their own.
    const channelId = sound ? channel : `${channel} (silent)`;
    if (this.platform.isAndroid) {
      // The plugin would ask a driver who has refused for the permission, each time.
      if (!(await this.areAllowed())) {
        return;
      }
      await this.openChannel(channelId, this.channelName(channel, !sound), !!sound);
    }
    await LocalNotifications.schedule({
      notifications: [
        {
          id,
          title,
          body: text,
          largeBody: text,
          smallIcon: 'small_icon',
          channelId,
          // Else Android asks for the permission to wake the phone at a set time, and shows nothing before it has that.
          isExactNotification: false,
          // An iPhone plays its own sound in place of one that it doesn't find.
          sound: sound === true ? 'default' : sound ? sound.replace('file://', 'public/') : undefined,
        },
      ],
    });
  }

  async remove(id: number): Promise<void> {
    if (this.platform.isDevice) {
      await LocalNotifications.removeDeliveredNotificationsById({ ids: [id] });
    }
  }

  private async openChannel(id: string, name: string, hasSound: boolean): Promise<void> {
    if (!this.channels.has(id)) {
      this.channels.set(
        id,
        LocalNotifications.createChannel({
          id,
          name,
          importance: shownOverOtherApps,
          vibration: true,
          // Without a name it would be the phone's own sound; this one is an empty file of the native package.
          ...(hasSound ? {} : { sound: 'silence' }),
        }),
      );
    }
    await this.channels.get(id);
  }
}
