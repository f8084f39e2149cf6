import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../../app/state/app-state.service';
import { LoggingService } from '../../logging/logging.service';
import { hasNativeWebsocket, NativeWebsocket } from '../../platform/native-websocket';
import { Platform } from '../../platform/platform';

/** While the driver is signed on, lets an Android phone watch for being put to sleep. */
@Injectable({ providedIn: 'root' })
export class IdleModeDetectorService {
  private readonly logger = inject(LoggingService).getLogger('IdleModeDetectorService');
  private readonly appState = inject(AppStateService);
  private readonly platform = inject(Platform);

  onReady(): void {
    if (!this.platform.isAndroid || !hasNativeWebsocket()) {
      return;
    }
    this.appState.isSignedOn.subscribe((isSignedOn) => {
      const switched = isSignedOn
        ? NativeWebsocket.enableIdleModeDetector()
        : NativeWebsocket.disableIdleModeDetector();
      switched.catch((error: unknown) => this.logger.warn('onReady', error));
    });
  }
}
