import { inject, Injectable } from '@angular/core';
import { defer, map, merge, Observable, retry, Subject, switchMap, tap, timer } from 'rxjs';

import { LoggingService } from '../logging/logging.service';
import { DeviceLocation, DevicePosition } from '../platform/device-location';
import { BackgroundLocationWrapperService } from './background-location-wrapper.service';
import { isPositionError, LocationFix, PositionError } from './model/location-fix';
import { toLocation } from './model/to-location';

const longestPause = 30_000;

class InvalidPositionError extends Error {
  override readonly name = 'InvalidPositionError';

  constructor() {
    super('Unable to convert position');
  }
}

/** The phone's positions as they come: from its foreground watch or, behind another app, from its background service. */
@Injectable({ providedIn: 'root' })
export class LocationWatchService {
  private readonly logger = inject(LoggingService).getLogger('LocationWatchService');
  private readonly device = inject(DeviceLocation);
  private readonly background = inject(BackgroundLocationWrapperService);
  private readonly failures = new Subject<PositionError>();
  /** The last one, until there is a position again. */
  private problem?: string;

  /** Why the phone had no position. */
  readonly errors: Observable<PositionError> = this.failures;

  private readonly source = this.background.isInBackground.pipe(
    switchMap((isInBackground) => {
      this.logger.debug('source', `Using ${isInBackground ? 'background' : 'foreground'} location`);
      return isInBackground ? this.backgroundFixes : this.foregroundFixes;
    }),
  );

  private readonly foregroundFixes = defer(() => this.device.watchPosition()).pipe(
    map((position) => toLocation(position, this.logger) ?? this.refuse(position)),
  );

  private readonly backgroundFixes = this.background.watchPosition().pipe(
    map((report) => {
      if (isPositionError(report)) {
        throw report;
      }
      return report;
    }),
  );

  /** Never ends: a failure gives null, and the watch starts again after a pause that grows while it goes on failing. */
  readonly fixes: Observable<LocationFix | null> = defer(() => {
    const lost = new Subject<null>();
    const fixes = this.source.pipe(
      tap(() => (this.problem = undefined)),
      retry({
        resetOnSuccess: true,
        delay: (error: unknown, failures) => {
          this.report(error);
          lost.next(null);
          return timer(Math.min(1000 * 2 ** (failures - 1), longestPause));
        },
      }),
    );
    return merge(lost, fixes);
  });

  /** Passes on what the phone says about a failure, and logs it. Without a position the phone says so each second. */
  report(error: unknown): void {
    if (isPositionError(error)) {
      const problem = `${error.code} ${error.message}`;
      this.logger[problem === this.problem ? 'debug' : 'error']('report', 'PositionError', problem);
      this.problem = problem;
      this.failures.next(error);
    } else {
      this.logger.error('report', error);
    }
  }

  private refuse({ coords, timestamp }: DevicePosition): never {
    this.logger.warn('refuse', 'Location deemed unsafe', { ...coords, timestamp });
    throw new InvalidPositionError();
  }
}
