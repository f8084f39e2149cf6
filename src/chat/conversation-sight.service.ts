import { computed, inject, Injectable, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';

/** Whether the driver has the conversation before his eyes: only then are messages read, and need no other call. */
@Injectable({ providedIn: 'root' })
export class ConversationSightService {
  private readonly appState = inject(AppStateService);
  private readonly inBackground = toSignal(inject(AppBackgroundCoreService).inBackground);
  private readonly offer = toSignal(this.appState.isOnJobOffer, { requireSync: true });
  private readonly followOnOffer = toSignal(this.appState.isOnFojOffer, { requireSync: true });

  /** Its page is the current one. An offer or another app may still cover it. */
  readonly isPageOpen = signal(false);
  readonly isInSight = computed(
    () => this.isPageOpen() && !this.inBackground() && !this.offer() && !this.followOnOffer(),
  );
}
