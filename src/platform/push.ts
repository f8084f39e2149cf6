import { inject, Injectable } from '@angular/core';
import { Channel, PushNotifications } from '@capacitor/push-notifications';

import { Platform } from './platform';

/** Notices that a server sends to this phone. Only phones can get them. */
@Injectable({ providedIn: 'root' })
export class Push {
  private readonly isAndroid = inject(Platform).isAndroid;

  /** Asks the driver where the phone's system wants that, and tells whether the app may show notices. */
  async requestPermission(): Promise<boolean> {
    return (await PushNotifications.requestPermissions()).receive === 'granted';
  }

  /** Calls back with the id that servers reach this phone by, now and whenever it changes. */
  async register(
    channels: readonly Channel[],
    registered: (id: string) => void,
    failed: (error: string) => void,
  ): Promise<void> {
    if (this.isAndroid) {
      await Promise.all(channels.map((channel) => PushNotifications.createChannel(channel)));
    }
    await PushNotifications.addListener('registration', ({ value }) => registered(value));
    await PushNotifications.addListener('registrationError', ({ error }) => failed(error));
    await PushNotifications.register();
  }
}
