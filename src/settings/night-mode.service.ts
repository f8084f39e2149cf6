/*
 * Applies the light or dark theme to the body, the phone's system bars and the followers of
 * currentThemeObservable. A fixed preference goes straight to applyAppTheme; the automatic one
 * runs a timer that asks for a position, works out the daylight there and lets that pick the
 * theme. One subscription holds the timer, and setting a preference ends it first. onReady reads
 * the stored preference once, so the device store must have it by then.
 */
import { inject, Injectable, signal } from '@angular/core';
import {
  BehaviorSubject,
  catchError,
  defer,
  distinctUntilChanged,
  map,
  mergeMap,
  of,
  startWith,
  Subscription,
  timer,
} from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { LocationProvider } from '../location/location-provider';
import type { LocationFix } from '../location/model/location-fix';
import { LoggingService } from '../logging/logging.service';
import { Platform } from '../platform/platform';
import { SystemBars } from '../platform/system-bars';
import { ObservableValue } from '../ui/streams';
import { AppTheme } from './model/app-theme';
import { Daylight, isDay, keepDaylight, lastDaylight } from './model/daylight';
import { daylightAt } from './model/daylight-at';
import { NightModePreference } from './model/night-mode-preference';

/** Where the phone is taken to be until it was somewhere. */
const defaultPlace = { latitude: 52.2823688, longitude: -0.0045849 };
/** How often the sun is looked at, in milliseconds. */
const period = 60_000;

/** Decides whether the app is light or dark: as the driver has set it, or by the sun where the phone is. */
@Injectable({ providedIn: 'root' })
export class NightModeService {
  private readonly logger = inject(LoggingService).getLogger('NightModeService');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly locations = inject(LocationProvider);
  private readonly platform = inject(Platform);
  private readonly systemBars = inject(SystemBars);
  private readonly preference = signal(NightModePreference.AUTOMATIC);
  private readonly theme = new BehaviorSubject(AppTheme.LIGHT);
  private dayNightShiftSubscription?: Subscription;

  readonly currentThemeObservable: ObservableValue<AppTheme> = this.theme;

  async onReady(): Promise<void> {
    this.currentStyle = this.deviceStore.devicePreferences.value?.theme ?? NightModePreference.AUTOMATIC;
  }

  get currentStyle(): NightModePreference {
    return this.preference();
  }

  /** In force at once. Whoever sets it also stores it. */
  set currentStyle(preference: NightModePreference) {
    // Left running, the timer of an earlier automatic choice could bring the sun's theme back
    // after the driver has fixed one, and choosing automatic twice would leave two timers.
    this.dayNightShiftSubscription?.unsubscribe();
    if (preference === NightModePreference.ALWAYS_OFF) {
      this.applyAppTheme(AppTheme.LIGHT);
    } else if (preference === NightModePreference.ALWAYS_ON) {
      this.applyAppTheme(AppTheme.DARK);
    } else {
      this.registerAutomaticDayNightShifts();
    }
    this.preference.set(preference);
  }

  applyAppTheme(theme: AppTheme): void {
    const isDark = theme === AppTheme.DARK;
    document.body.classList.toggle('dark', isDark);
    void this.systemBars.setDark(isDark).catch((error: unknown) => this.logger.warn('applyAppTheme', error));
    if (this.platform.isAndroid) {
      // Has to follow the change of class: the colour is read from the body's computed style,
      // which depends on it.
      void this.setAndroidStatusBarColor();
    }
    this.theme.next(theme);
  }

  private registerAutomaticDayNightShifts(): void {
    // Asked anew at each tick. A failed request becomes null in here, because an error that
    // reached the timer's stream would end it and the theme would stop following the sun.
    const position = defer(() => this.locations.getCurrentPosition()).pipe(catchError(() => of(null)));
    // startWith(null) answers while subscribing, so a theme is in force before the first position
    // comes. Later ticks reach applyAppTheme only when day and night have changed places.
    this.dayNightShiftSubscription = timer(0, period)
      .pipe(
        mergeMap(() => position),
        startWith(null),
        map((fix) => (isDay(this.daylight(fix)) ? AppTheme.LIGHT : AppTheme.DARK)),
        distinctUntilChanged(),
      )
      .subscribe((theme) => this.applyAppTheme(theme));
  }

  /** Without a position, that of the last one: a driver far from the default place would see the app flicker. */
  private daylight(fix: LocationFix | null): Daylight {
    if (!fix) {
      return lastDaylight() ?? daylightAt(defaultPlace.latitude, defaultPlace.longitude);
    }
    const daylight = daylightAt(
      fix.latitude || defaultPlace.latitude,
      fix.longitude || defaultPlace.longitude,
    );
    keepDaylight(daylight);
    return daylight;
  }

  private async setAndroidStatusBarColor(): Promise<void> {
    const color = this.getCssVariableColor('--app-band');
    try {
      // Only six hex digits pass: #1a2b3c is used as it is, while #fff or an rgb() value ends as
      // black.
      await this.systemBars.setAndroidBackground(/^#[\da-f]{6}$/i.test(color) ? color : '#000000');
    } catch (error) {
      this.logger.warn('setAndroidStatusBarColor', error);
    }
  }

  private getCssVariableColor(name: string): string {
    return getComputedStyle(document.body).getPropertyValue(name).trim();
  }
}
