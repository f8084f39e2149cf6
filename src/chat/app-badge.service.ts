import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { combineLatest, concatMap, distinctUntilChanged, map } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { IconBadge } from '../platform/icon-badge';
import { Platform } from '../platform/platform';
import { UnreadMessagesService } from './unread-messages.service';

/** Has the app's icon tell a logged-in driver how many messages wait. */
@Injectable({ providedIn: 'root' })
export class AppBadgeService {
  private readonly logger = inject(LoggingService).getLogger('AppBadgeService');
  private readonly platform = inject(Platform);
  private readonly badge = inject(IconBadge);
  private readonly isLoggedOn = inject(AppStateService).isLoggedOn;
  private readonly unread = inject(UnreadMessagesService).count;
  private readonly destroyed = inject(DestroyRef);

  async onReady(): Promise<void> {
    await this.platform.ready();
    combineLatest([this.isLoggedOn, this.unread])
      .pipe(
        map(([isLoggedOn, count]) => (isLoggedOn ? count : 0)),
        distinctUntilChanged(),
        concatMap((count) =>
          this.badge.show(count).catch((error: unknown) => this.logger.warn('onReady', error)),
        ),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }
}
