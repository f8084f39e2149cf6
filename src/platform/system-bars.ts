import { inject, Injectable } from '@angular/core';
import { registerPlugin } from '@capacitor/core';
import { Keyboard, KeyboardStyle } from '@capacitor/keyboard';
import { StatusBar } from '@capacitor/status-bar';

import { Platform } from './platform';

interface SystemBarPlugin {
  /** The colours from 0 to 255, alpha from 0 to 1. */
  setStatusBarColor(color: {
    readonly red: number;
    readonly green: number;
    readonly blue: number;
    readonly alpha: number;
  }): Promise<void>;
}

const plugin = registerPlugin<SystemBarPlugin>('SystemBarPlugin');

/**
 * What the phone draws around the page: its bars, and the keyboard. A browser has neither. The clock and the buttons in
 * the bars are white by day and by night: `capacitor.config.ts` sees to that.
 */
@Injectable({ providedIn: 'root' })
export class SystemBars {
  private readonly platform = inject(Platform);

  /** Only an iPhone lets the app choose how the keyboard looks. */
  async setDark(isDark: boolean): Promise<void> {
    if (this.platform.isIos) {
      await Keyboard.setStyle({ style: isDark ? KeyboardStyle.Dark : KeyboardStyle.Light });
    }
  }

  /** The colour is written as "#" and six digits. */
  async setAndroidBackground(color: string): Promise<void> {
    const [red, green, blue] = [1, 3, 5].map((start) => parseInt(color.slice(start, start + 2), 16));
    // Newer phones heed only the second.
    await Promise.all([
      StatusBar.setBackgroundColor({ color }),
      plugin.setStatusBarColor({ red, green, blue, alpha: 1 }),
    ]);
  }
}
