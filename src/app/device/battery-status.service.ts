import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { distinctUntilChanged, EMPTY, finalize, map, Observable, switchMap } from 'rxjs';

import { LoggingService } from '../../logging/logging.service';
import { Battery, BatteryStatus } from '../../platform/battery';
import { AppStateService } from '../state/app-state.service';

/** Whether the phone is on charge, which a fleet can ask of drivers who want offers: it then sits in its cradle. */
@Injectable({ providedIn: 'root' })
export class BatteryStatusService {
  private readonly logger = inject(LoggingService).getLogger('BatteryStatusService');
  private readonly driverConfig = inject(AppStateService).driverConfig;
  private readonly destroyed = inject(DestroyRef);
  private isPlugged = false;

  /** How it is now, and then every change. */
  readonly batteryStatus$: Observable<BatteryStatus> = inject(Battery).status;

  /** As last seen while the driver was signed on with a fleet that asks for it. */
  get isOnCharge(): boolean {
    return this.isPlugged;
  }

  onReady(): void {
    this.driverConfig
      .pipe(
        map((config) => !!config?.jobConfig.mustBeInCradleToAccept),
        distinctUntilChanged(),
        switchMap((isAsked) => (isAsked ? this.watch() : EMPTY)),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe(({ isPlugged }) => {
        this.isPlugged = isPlugged;
        this.logger.info('onReady', 'is device in cradle:', isPlugged);
      });
  }

  private watch(): Observable<BatteryStatus> {
    this.logger.info('watch', 'start listening for changes in the battery state');
    return this.batteryStatus$.pipe(
      finalize(() => this.logger.info('watch', 'stopped listening for changes in the battery state')),
    );
  }
}
