import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { combineLatest, concatMap, distinctUntilChanged, map, Observable, of, switchMap } from 'rxjs';

import { LoggingService } from '../../logging/logging.service';
import { LocalNotices } from '../../platform/local-notices';
import { Network } from '../../platform/network';
import { AppStateService } from '../state/app-state.service';
import { AppBackgroundCoreService } from './app-background-core.service';
import { NotificationChannel } from './notification-channel';

/** A notice that stands for as long as something is wrong. */
export interface BackgroundNotice {
  /** Always the same, so that it is found again after a restart of the app. */
  readonly id: number;
  /** For the log. */
  readonly kind: string;
  /** The key of what is wrong, and null while all is well. */
  readonly problem: Observable<string | null>;
}

/** Tells a driver who works with another app on the screen what this one would show under its header. */
@Injectable({ providedIn: 'root' })
export class BackgroundNoticeService {
  private readonly logger = inject(LoggingService).getLogger('BackgroundNoticeService');
  private readonly notices = inject(LocalNotices);
  private readonly network = inject(Network);
  private readonly translate = inject(TranslateService);
  private readonly destroyed = inject(DestroyRef);

  /** Whether the driver is at work and cannot see the app. */
  private readonly isUnseen = combineLatest([
    inject(AppBackgroundCoreService).inBackground,
    inject(AppStateService).isSignedOn,
  ]).pipe(
    map(([inBackground, isSignedOn]) => inBackground === true && isSignedOn),
    distinctUntilChanged(),
  );

  /** Follows the problem only while the driver cannot see the app, and takes the notice away afterwards. */
  keep(notice: BackgroundNotice): void {
    this.isUnseen
      .pipe(
        switchMap((isUnseen) => (isUnseen ? notice.problem : of(null))),
        distinctUntilChanged(),
        // One after the other: what the phone shows depends on the last step.
        concatMap((problem) =>
          this.update(notice, problem).catch((error: unknown) =>
            this.logger.error('keep', notice.kind, error),
          ),
        ),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }

  private async update({ id, kind }: BackgroundNotice, problem: string | null): Promise<void> {
    if (!problem) {
      await this.notices.remove(id);
      return;
    }
    const text = this.translate.instant(problem) as string;
    await this.notices.show({ id, text, channel: NotificationChannel.ERROR.name, sound: true });
    const connection = await this.network.connectionType();
    this.logger.info('presentSingleNotification', kind, `Network connection: ${connection}`);
  }
}
