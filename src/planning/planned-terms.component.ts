import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { paymentLines } from './model/payment-lines';
import type { PlannedJob, ShownParts } from './model/planned-job';

/** How a job is paid, and what it asks of driver and vehicle. */
@Component({
  selector: 'app-planned-terms',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    @for (line of payment().lines; track line.label) {
      <p>
        <svg-icon size="small" [name]="payment().icon" [class.blank]="!$first" />
        <span>{{ line.label && (line.label | translate) }} {{ line.text }}</span>
      </p>
    }
    @if (job().driverAttributes; as attributes) {
      <p><svg-icon size="small" name="car" />{{ attributes }}</p>
    }
    @if (job().vehicleAttributes; as attributes) {
      <p><svg-icon size="small" name="steering-wheel" />{{ attributes }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      color: var(--app-muted);
      font-size: var(--app-text-s);
    }

    p {
      display: flex;
      gap: var(--app-space-2);
      align-items: center;
      margin: 0;
    }

    .blank {
      visibility: hidden;
    }
  `,
})
export class PlannedTermsComponent {
  readonly job = input.required<PlannedJob>();
  readonly shown = input.required<ShownParts>();

  protected readonly payment = computed(() => paymentLines(this.job(), this.shown()));
}
