import { inject, Injectable } from '@angular/core';
import { filter, map, merge, skip } from 'rxjs';

import { BackgroundNoticeService } from '../app/device/background-notice.service';
import { LocationEventFilter, LocationProvider } from './location-provider';

/** Tells a driver who works with another app on the screen that the phone has lost its position. */
@Injectable({ providedIn: 'root' })
export class GpsNoticeService {
  private readonly location = inject(LocationProvider);
  private readonly notices = inject(BackgroundNoticeService);

  onReady(): void {
    const failures = this.location.errors.pipe(map(() => 'error.noGPSFixNotification'));
    const fixes = this.location.watchPosition(LocationEventFilter.VALID_ONLY).pipe(
      // The one from before the driver left the app.
      skip(1),
      filter((fix) => fix !== null),
      map(() => null),
    );
    this.notices.keep({ id: 102, kind: 'GPS', problem: merge(failures, fixes) });
  }
}
