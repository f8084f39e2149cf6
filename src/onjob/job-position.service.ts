import { inject, Injectable } from '@angular/core';
import {
  defer,
  filter,
  ignoreElements,
  merge,
  Observable,
  repeat,
  skip,
  tap,
  throttleTime,
  timer,
} from 'rxjs';

import { LocationEventFilter, LocationProvider } from '../location/location-provider';
import { LocationFix, PositionWatchMode } from '../location/model/location-fix';
import { GpsApproach, GpsSettingsService } from './gps-settings.service';
import { JobDistanceService } from './job-distance.service';

/** How long the phone may look for one position, in milliseconds. */
const patience = 5000;

/** Keeps the job's distances and last position while somebody follows it. */
@Injectable({ providedIn: 'root' })
export class JobPositionService {
  private readonly location = inject(LocationProvider);
  private readonly settings = inject(GpsSettingsService);
  private readonly distance = inject(JobDistanceService);

  /** Runs as long as it is subscribed to, and gives nothing. */
  readonly watchForGpsPosition: Observable<never> = defer(() =>
    this.settings.getCurrApproach() === GpsApproach.GET ? this.askedFixes : this.watchedFixes,
  ).pipe(
    tap((fix) => this.distance.addWaypoint(fix)),
    ignoreElements(),
  );

  private get watchedFixes(): Observable<LocationFix> {
    return this.location.watchPosition().pipe(
      filter((fix) => fix !== null),
      throttleTime(this.settings.getGpsUpdateFreq()),
    );
  }

  /**
   * One question at a time, the next a moment after the last was answered or not. The answers come through the filter
   * that keeps out made-up positions, as do those of a phone that shows another app.
   */
  private get askedFixes(): Observable<LocationFix> {
    const fixes = this.location.watchPosition(LocationEventFilter.VALID_ONLY).pipe(
      // Where the phone was last time says nothing about now.
      skip(1),
      filter((fix) => fix !== null),
      filter(({ provider }) => provider !== PositionWatchMode.FG_WATCH),
    );
    const questions = defer(() => this.ask()).pipe(
      repeat({ delay: () => timer(this.settings.getGpsUpdateFreq()) }),
      ignoreElements(),
    );
    return merge(fixes, questions);
  }

  private async ask(): Promise<void> {
    const options = { enableHighAccuracy: true, timeout: patience };
    await this.location.getCurrentPosition(LocationEventFilter.RAW, options).catch(() => null);
  }
}
