import { inject, Injectable } from '@angular/core';
import dayjs from 'dayjs';

import { AppStateService } from '../state/app-state.service';
import { developerOptions, DevicePreferences } from '../state/device-preferences';
import { DeviceStoreService } from '../state/device-store.service';
import { Environment } from '../state/environment';
import { SessionReplayService } from './session-replay.service';

/** Decides when the driver is asked how likely they are to recommend the app, and passes the answer on. */
@Injectable({ providedIn: 'root' })
export class NpsSurveyService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly replay = inject(SessionReplayService);

  /** A new driver gets to know the app before the first survey. */
  onReady(): void {
    if (this.deviceStore.nextNpsSurveyTime.value === null) {
      this.deviceStore.setNextNpsSurveyTime(this.genNextDisplaySurveyTime());
    }
  }

  /** Starts the session replay, which takes the answer, unless this phone has not yet had a job. Never fails. */
  async shouldShowSurveyForm(): Promise<boolean> {
    if (!this.deviceStore.previousJob.value) {
      return false;
    }
    try {
      this.replay.init();
      await this.replay.identify();
    } catch {
      return false;
    }
    const isPaced = this.preferences.enableNpsSurveyFormPacing;
    return !isPaced || Date.now() >= (this.deviceStore.nextNpsSurveyTime.value ?? 0);
  }

  /** In epoch milliseconds. Drivers wait for days, at the same time of day; who tests the app waits for minutes. */
  genNextDisplaySurveyTime(): number {
    const preferences = this.preferences;
    if (!preferences.enableNpsSurveyFormPacing) {
      return Date.now();
    }
    const wait =
      this.deviceStore.nextNpsSurveyTime.value === null
        ? this.getRandomInteger(
            preferences.minFirstNpsSurveyFormPacingTime,
            preferences.maxFirstNpsSurveyFormPacingTime,
          )
        : this.getRandomInteger(
            preferences.minNextNpsSurveyFormPacingTime,
            preferences.maxNextNpsSurveyFormPacingTime,
          );
    return dayjs()
      .add(wait, Environment.production ? 'days' : 'minutes')
      .valueOf();
  }

  sendEvent(score: number): void {
    const user = this.deviceStore.user.value;
    const session = this.appState.session.value;
    const driver = user?.id
      ? {
          id: String(user.id),
          name: user.name,
          fleetID: session?.fleet?.fleetID,
          fleetName: session?.fleet?.fleetName,
          fleetSystemID: session?.fleet?.fleetSystemID,
          taxiNo: session?.taxiNo,
        }
      : {};
    const known = Object.entries(driver).filter(([, value]) => value);
    const date = new Date().toISOString();
    this.replay.trackEvent('nps-recmnd-score', { score, date, ...Object.fromEntries(known) });
  }

  /** Both ends included. */
  private getRandomInteger(min: number, max: number): number {
    return Math.floor(Math.random() * (max - min + 1)) + min;
  }

  private get preferences(): DevicePreferences {
    return developerOptions(this.deviceStore.devicePreferences.value);
  }
}
