import { Injectable } from '@angular/core';
import { PluginListenerHandle, registerPlugin } from '@capacitor/core';
import { map, merge, Observable } from 'rxjs';

import { pluginEvents } from './plugin-events';

interface BackgroundModePlugin {
  enable(notice: {
    readonly title: string;
    readonly text: string;
    readonly bigText: boolean;
    /** Names a picture of the app's native package. */
    readonly icon: string;
  }): Promise<void>;
  disable(): Promise<void>;
  disableWebViewOptimizations(): Promise<void>;
  addListener(event: 'activate' | 'deactivate', report: () => void): Promise<PluginListenerHandle>;
}

const plugin = registerPlugin<BackgroundModePlugin>('BackgroundModePlugin');

/** Keeps the app at work while another one is on the screen. */
@Injectable({ providedIn: 'root' })
export class BackgroundMode {
  /** True when the phone puts the app into the background, false when it brings it back. */
  readonly isActive: Observable<boolean> = merge(
    pluginEvents<void>((report) => plugin.addListener('activate', report)).pipe(map(() => true)),
    pluginEvents<void>((report) => plugin.addListener('deactivate', report)).pipe(map(() => false)),
  );

  /** The phone shows the notice for as long as this is on. */
  async enable(notice: { readonly title: string; readonly text: string }): Promise<void> {
    await plugin.enable({ ...notice, bigText: false, icon: 'small_icon' });
  }

  async disable(): Promise<void> {
    await plugin.disable();
  }

  /** A web view that nobody sees would slow its timers down. */
  async keepPageAwake(): Promise<void> {
    await plugin.disableWebViewOptimizations();
  }
}
