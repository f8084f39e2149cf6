import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';

import sounds from '../../assets/audio/sounds.json';
import { LoggingService } from '../../logging/logging.service';
import { Platform } from '../../platform/platform';
import { Sounds } from '../../platform/sounds';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { AppBackgroundCoreService } from './app-background-core.service';

export type AlertSoundKey = keyof typeof sounds;

export interface AlertSound {
  readonly path: string;
  /** It sounds until it is stopped. */
  readonly loop: boolean;
}

/** Calls the driver by a sound. The fleet decides which sounds go on until the driver has seen to them. */
@Injectable({ providedIn: 'root' })
export class AlertSoundService {
  private readonly logger = inject(LoggingService).getLogger('AlertSoundService');
  private readonly platform = inject(Platform);
  private readonly sounds = inject(Sounds);
  private readonly appState = inject(AppStateService);
  private readonly activeJob = inject(DeviceStoreService).activeJob;
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly destroyed = inject(DestroyRef);

  /** Those that were started as loops during this shift. */
  private readonly looped = new Set<AlertSoundKey>();

  onReady(): void {
    for (const key of Object.keys(sounds) as AlertSoundKey[]) {
      this.sounds
        .preload(key, sounds[key].path)
        .catch((error: unknown) => this.logger.error('onReady', key, error));
    }
    this.appState.isSignedOn
      .pipe(
        filter((isSignedOn) => !isSignedOn),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe(() => this.stopLoops());
  }

  /** Resolves when the sound has ended, or at once with a sound that goes on until it is stopped. Never fails. */
  async play(key: AlertSoundKey): Promise<AlertSound | undefined> {
    if (this.platform.isIos && this.inBackground.value) {
      // The phone allows it only to the notice that comes with it.
      this.logger.debug('play', 'Ignoring for background on iOS');
      return undefined;
    }
    const report = (error: unknown) => this.logger.error('play', key, error);
    if (!this.isLoop(key)) {
      await this.sounds.play(key).catch(report);
      return undefined;
    }
    this.looped.add(key);
    this.sounds.loop(key).catch(report);
    return { ...sounds[key], loop: true };
  }

  async stop(key: AlertSoundKey): Promise<void> {
    await this.sounds.stop(key).catch((error: unknown) => this.logger.error('stop', key, error));
  }

  /** The sound's address for a notice of the phone, or false on Android, where notices have none of their own. */
  getPath(key: AlertSoundKey): string | false {
    return !this.platform.isAndroid && `file://${sounds[key].path}`;
  }

  private isLoop(key: AlertSoundKey): boolean {
    const config = this.appState.driverConfig.value;
    switch (key) {
      case 'jobOfferAlertSound':
        return !!config?.jobConfig.playJobOfferChime;
      case 'broadcastAlertSound':
      case 'chatAlertSound':
        // On a job the driver cannot always see to messages.
        return !!config?.playMailMessageChime && !this.activeJob.value;
      default:
        return false;
    }
  }

  private stopLoops(): void {
    this.looped.forEach((key) => void this.stop(key));
    this.looped.clear();
  }
}
