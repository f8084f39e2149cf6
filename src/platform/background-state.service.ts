import { inject, Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import { firstValueFrom, from, map, of, timeout } from 'rxjs';

import { LoggingService } from '../logging/logging.service';
import { Bare, unwrap } from './bare-answer';

interface BackgroundStatePlugin {
  isAppInBackground(): Promise<Bare<boolean>>;
}

const name = 'TolvexBackgroundStatePlugin';
const plugin = registerPlugin<BackgroundStatePlugin>(name);

/** Asks the phone's native layer, which also knows what the page sleeps through. */
@Injectable({ providedIn: 'root' })
export class BackgroundStateService {
  private readonly logger = inject(LoggingService).getLogger('BackgroundStateService');

  /** Null when there is no answer in time; never fails. */
  async isInBackground(timeoutMs = 2500): Promise<boolean | null> {
    if (!Capacitor.isPluginAvailable(name)) {
      return null;
    }
    try {
      return await firstValueFrom(
        from(plugin.isAppInBackground()).pipe(
          map(unwrap),
          timeout({ first: timeoutMs, with: () => of(null) }),
        ),
      );
    } catch (error) {
      this.logger.error('isInBackground', error);
      return null;
    }
  }
}
