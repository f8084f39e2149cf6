import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import {
  catchError,
  combineLatest,
  defer,
  distinctUntilChanged,
  EMPTY,
  filter,
  map,
  Observable,
  switchMap,
} from 'rxjs';

import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { FareMeterWidget, FareMeterWidgetConfig, FareMeterWidgetUpdate } from '../platform/fare-meter-widget';
import { Platform } from '../platform/platform';
import { FareMeterService } from './fare-meter.service';
import { FareMeterReading, FareMeterRunState } from './model/fare-meter-reading';

/** Shows the running meter over the navigation app, or whichever the driver has on the screen. */
@Injectable({ providedIn: 'root' })
export class FareMeterOverlayService {
  private readonly logger = inject(LoggingService).getLogger('FareMeterOverlayService');
  private readonly appState = inject(AppStateService);
  private readonly platform = inject(Platform);
  private readonly meter = inject(FareMeterService);
  private readonly widget = inject(FareMeterWidget);
  private readonly translate = inject(TranslateService);
  private readonly inBackground = inject(AppBackgroundCoreService).inBackground;
  private readonly destroyed = inject(DestroyRef);

  /** Whatever becomes of the overlay, the meter runs on. */
  followMeter(): void {
    if (!this.platform.isAndroid) {
      return;
    }
    combineLatest([this.inBackground, this.meter.reading])
      .pipe(
        // A meter that has stopped keeps its fare on the screen until the driver comes back.
        filter(([isHidden, { runState }]) => !isHidden || runState !== FareMeterRunState.STOPPED),
        map(([isHidden, { runState }]) => !!isHidden && runState === FareMeterRunState.RUNNING),
        distinctUntilChanged(),
        switchMap((isWanted) =>
          (isWanted ? this.show() : defer(() => this.widget.close())).pipe(
            catchError((error: unknown) => {
              this.logger.warn('followMeter', error);
              return EMPTY;
            }),
          ),
        ),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }

  private show(): Observable<void> {
    return defer(() => this.isAllowed()).pipe(
      filter(Boolean),
      switchMap(() => this.widget.open(this.config())),
      switchMap(() => this.meter.reading),
      switchMap((reading) =>
        this.widget.update(toUpdate(reading)).catch((error: unknown) => this.logger.warn('show', error)),
      ),
    );
  }

  private async isAllowed(): Promise<boolean> {
    return (
      (await this.widget.androidOSVersion()) >= FareMeterWidget.firstVersion &&
      (await this.widget.hasPermission())
    );
  }

  private config(): FareMeterWidgetConfig {
    const text = (key: string): string => this.translate.instant(key) as string;
    return {
      countryCode: this.appState.driverConfig.value?.countryCode ?? 'GBR',
      distanceLabel: text('fareMeter.distance'),
      waitingTimeLabel: text('fareMeter.waitingTime'),
      waitingModeLabel: text('fareMeter.waitingModeIsOn'),
      frozenModeLabel: text('fareMeter.fareMeterStopped'),
      distanceUnitKm: text('settings.autoBid.kilometers'),
      distanceUnitMiles: text('settings.autoBid.miles'),
      useDarkModeStyle: getComputedStyle(document.body).colorScheme === 'dark',
      canUseMeteredBreakdown: this.meter.reading.value.canUseMeteredBreakdown,
    };
  }
}

function toUpdate(reading: FareMeterReading): FareMeterWidgetUpdate {
  return {
    fareMeterName: reading.canUseTariffLabel ? reading.currChargeName : '',
    distanceKm: reading.distance / 1000,
    farePrice: reading.price,
    waitingTimeSecs: reading.waitingTime,
    isInWaitingMode: reading.isInWaitingMode,
    isInFrozenMode: reading.isFrozen,
  };
}
