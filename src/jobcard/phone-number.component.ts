import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { AppStateService } from '../app/state/app-state.service';
import { SvgIconComponent } from '../ui/svg-icon.component';

/** The number of a passenger, which the driver can call unless the fleet forbids it. */
@Component({
  selector: 'app-phone-number',
  imports: [SvgIconComponent],
  template: `
    <a [class.off]="!canUsePhoneNumber()" [attr.href]="canUsePhoneNumber() ? address() : null">
      <svg-icon name="phone" />{{ number() }}
    </a>
  `,
  styles: `
    a {
      display: inline-flex;
      gap: var(--app-space-2);
      align-items: center;
      min-height: var(--app-touch);
      padding-inline: var(--app-space-3);
      border-radius: var(--app-radius-button);
      background: var(--ion-color-secondary);
      color: var(--ion-color-secondary-contrast);
      font-weight: 700;
      text-decoration: none;
      white-space: nowrap;
    }

    .off {
      padding-inline: 0;
      background: transparent;
      color: inherit;
    }
  `,
})
export class PhoneNumberComponent {
  readonly number = input.required<string>();

  private readonly config = toSignal(inject(AppStateService).driverConfig);
  protected readonly canUsePhoneNumber = computed(() => this.config()?.jobConfig.cannotUsePhone === false);
  /** The phone's own dialler takes it. */
  protected readonly address = computed(() => `tel:${this.number().replaceAll(/[^\d+*#]/g, '')}`);
}
