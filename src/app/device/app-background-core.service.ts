import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import {
  BehaviorSubject,
  distinctUntilChanged,
  EMPTY,
  filter,
  merge,
  Observable,
  repeat,
  switchMap,
  tap,
  timer,
} from 'rxjs';

import { LoggingService } from '../../logging/logging.service';
import { AppVisibility } from '../../platform/app-visibility';
import { BackgroundMode } from '../../platform/background-mode';
import { BackgroundStateService } from '../../platform/background-state.service';
import { Platform } from '../../platform/platform';
import { ObservableValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
import { Environment } from '../state/environment';

/**
 * Whether another app is on the screen. The page itself hears when the driver leaves and comes back, but may sleep
 * through it, so that the phone's native layer is asked too. Whichever last reported a change is believed.
 */
@Injectable({ providedIn: 'root' })
export class AppBackgroundCoreService {
  private readonly logger = inject(LoggingService).getLogger('AppBackgroundCoreService');
  private readonly platform = inject(Platform);
  private readonly appState = inject(AppStateService);
  private readonly visibility = inject(AppVisibility);
  private readonly backgroundMode = inject(BackgroundMode);
  private readonly backgroundState = inject(BackgroundStateService);
  private readonly translate = inject(TranslateService);
  private readonly destroyed = inject(DestroyRef);

  private readonly state = new BehaviorSubject<boolean | null>(null);
  private isPaused?: boolean;
  private disagreements = 0;

  /** Null until it is known, and for good in a browser, where the app is always in reach. */
  readonly inBackground: ObservableValue<boolean | null> = this.state;

  onReady(): void {
    if (!this.platform.isDevice) {
      return;
    }
    const { isLoggedOn, isSignedOn } = this.appState;
    if (this.platform.isAndroid) {
      isLoggedOn.pipe(takeUntilDestroyed(this.destroyed)).subscribe((isOn) => this.keepAtWork(isOn));
    }
    const pauses = this.visibility.isPaused.pipe(
      tap((isPaused) => {
        this.logger.info('onBackgroundStateChanged', isPaused);
        this.isPaused = isPaused;
      }),
    );
    const checks = isSignedOn.pipe(switchMap((isOn) => (isOn ? this.checks() : EMPTY)));
    merge(pauses, merge(this.backgroundMode.isActive, checks).pipe(distinctUntilChanged()))
      .pipe(distinctUntilChanged(), takeUntilDestroyed(this.destroyed))
      .subscribe((inBackground) => this.publish(inBackground));
  }

  /** Has the phone keep the app running behind others, and tell the driver so. */
  private keepAtWork(isLoggedOn: boolean): void {
    const title = this.translate.instant('backgroundMode.title') as string;
    const text = this.translate.instant('backgroundMode.text') as string;
    this.try(isLoggedOn ? this.backgroundMode.enable({ title, text }) : this.backgroundMode.disable());
  }

  private checks(): Observable<boolean> {
    return timer(Environment.backgroundStatusCheckInterval).pipe(
      switchMap(() => this.backgroundState.isInBackground()),
      repeat(),
      filter((answer) => answer !== null),
      tap((inBackground) => this.compare(inBackground)),
    );
  }

  private compare(inBackground: boolean): void {
    const isInSync = this.isPaused === undefined || this.isPaused === inBackground;
    this.disagreements = isInSync ? 0 : this.disagreements + 1;
    // The page may just not have heard of it yet.
    if (this.disagreements > 1) {
      this.logger.info(
        'compare',
        'inBackground state out of sync, state from platform:',
        this.isPaused,
        'currentState:',
        inBackground,
      );
    }
  }

  private publish(inBackground: boolean): void {
    this.logger.info('publish', 'background state changed, is now', inBackground);
    this.appState.setDriverStatus({ inBackground, notifyOnChange: true });
    this.state.next(inBackground);
    if (this.platform.isAndroid && inBackground) {
      this.try(this.backgroundMode.keepPageAwake());
    }
  }

  private try(work: Promise<unknown>): void {
    work.catch((error: unknown) => this.logger.warn('try', error));
  }
}
