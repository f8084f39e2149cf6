import { inject, Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';

import { Platform } from './platform';

interface SystemSoundPlugin {
  /** The number is the phone's own for the sound. */
  play(options: { readonly soundId: number }): Promise<void>;
}

const plugin = registerPlugin<SystemSoundPlugin>('SystemSoundPlugin');

/** The sounds that an iPhone's driver knows from the phone itself; elsewhere there are none. */
@Injectable({ providedIn: 'root' })
export class SystemSounds {
  private readonly isIos = inject(Platform).isIos;

  async play(sound: 'listening' | 'heard'): Promise<void> {
    if (this.isIos) {
      // Without the sound it works as well.
      await plugin.play({ soundId: sound === 'listening' ? 1110 : 1111 }).catch(() => undefined);
    }
  }
}
