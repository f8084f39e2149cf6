import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { documentStatus, DriverDocument } from './model/driver-document';

/** Where a document stands with the fleet. */
@Component({
  selector: 'app-document-status',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    @if (status(); as status) {
      <span [class]="status.look"
        ><svg-icon size="small" [name]="status.icon" />{{ status.text | translate }}</span
      >
    }
  `,
  styles: `
    span {
      display: inline-flex;
      align-items: center;
      gap: var(--app-space-1);
      padding: 2px var(--app-space-3) 2px var(--app-space-2);
      border-radius: 99px;
      background: var(--app-sunken);
      color: var(--app-text);
      font-size: var(--app-text-s);
      font-weight: 600;
      white-space: nowrap;
    }

    .good {
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
    }

    .bad {
      background: var(--ion-color-danger);
      color: var(--ion-color-danger-contrast);
    }

    .expired {
      background: var(--ion-color-warning);
      color: var(--ion-color-warning-contrast);
    }
  `,
})
export class DocumentStatusComponent {
  readonly document = input.required<DriverDocument>();

  protected readonly status = computed(() => documentStatus(this.document()));
}
