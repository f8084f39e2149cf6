import { Component, computed, DestroyRef, inject, input, signal } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { delay, interval, Subscription } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';
import { clockText } from './model/clock-text';
import { defaultLockout, RegisterService } from './register.service';

/** How long the link stays dimmed at least, so that the driver sees that the tap has arrived: in milliseconds. */
const pause = 500;

/** Sends the code of a registration again, once the server allows it. The page starts the countdown when it shows. */
@Component({
  selector: 'app-resend-code',
  imports: [TranslatePipe],
  template: `
    <button type="button" class="link" [disabled]="!canResend()" (click)="onResend()">
      {{ 'signup.phone.resend' | translate }}
      @if (resendCountdown(); as countdown) {
        <span>({{ countdown }})</span>
      }
    </button>
    @if (error(); as error) {
      <p class="hint" role="alert">{{ error }}</p>
    }
  `,
  styleUrls: ['../login/login-form.css', '../ui/hint.css'],
  styles: `
    button:disabled {
      color: var(--app-muted);
    }

    span {
      font-variant-numeric: tabular-nums;
    }

    .hint {
      margin-inline: 0;
    }
  `,
})
export class ResendCodeComponent {
  /** Without it, a new code can be asked for as soon as the last request is answered. */
  readonly hasLockout = input(true);

  private readonly logger = inject(LoggingService).getLogger('ResendCodeComponent');
  private readonly session = inject(AppStateService).session;
  private readonly registration = inject(RegisterService);
  private readonly translate = inject(TranslateService);

  /** In milliseconds; above 0 it is too early for a new code. */
  private readonly lockout = signal(0);
  private readonly resendDisabled = signal(false);
  protected readonly error = signal('');
  protected readonly canResend = computed(() => !this.resendDisabled() && this.lockout() <= 0);
  protected readonly resendCountdown = computed(() =>
    this.lockout() > 0 ? clockText(Math.floor(this.lockout() / 1000)) : '',
  );

  private readonly destroyRef = inject(DestroyRef);
  private ticks?: Subscription;

  constructor() {
    this.destroyRef.onDestroy(() => this.stopCountdown());
  }

  startCountdown(): void {
    this.stopCountdown();
    if (!this.hasLockout()) {
      return;
    }
    const end = Date.parse(this.session.value?.verifyLockoutTS ?? defaultLockout());
    const update = () => {
      this.lockout.set(end - Date.now());
      if (this.lockout() <= 0) {
        this.stopCountdown();
      }
    };
    this.ticks = interval(1000).subscribe(update);
    update();
  }

  stopCountdown(): void {
    this.ticks?.unsubscribe();
  }

  protected async onResend(): Promise<void> {
    this.resendDisabled.set(true);
    this.error.set('');
    try {
      const refusal = await firstValue(this.registration.resendVerificationCode().pipe(delay(pause)));
      if (refusal) {
        this.logger.warn('onResend', refusal.name);
        this.error.set(String(refusal));
      }
    } catch (failure) {
      this.logger.error('onResend', failure);
      this.error.set(this.translate.instant('error.generic') as string);
    }
    if (!this.destroyRef.destroyed) {
      this.startCountdown();
      this.resendDisabled.set(false);
    }
  }
}
