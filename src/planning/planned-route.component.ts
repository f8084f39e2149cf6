import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { StopListItemComponent } from '../ui/stop-list-item.component';
import type { PlannedJob, ShownParts } from './model/planned-job';

/** Where a job leads, as much of it as the fleet shows beforehand. */
@Component({
  selector: 'app-planned-route',
  imports: [StopListItemComponent, TranslatePipe],
  template: `
    @if (job().pickupAddress; as address) {
      <app-stop-list-item icon="on-route" [join]="vias().length > 0 || !!dropoff()">{{
        address
      }}</app-stop-list-item>
    }
    @if (isShort() && vias().length > 1) {
      <app-stop-list-item icon="final" [join]="!!dropoff()">{{
        'selfAllocation.aggregatedVias' | translate: { count: vias().length }
      }}</app-stop-list-item>
    } @else {
      @for (via of vias(); track $index) {
        <app-stop-list-item icon="final" [join]="!$last || !!dropoff()">{{ via }}</app-stop-list-item>
      }
    }
    @if (dropoff(); as address) {
      <app-stop-list-item icon="final">{{ address }}</app-stop-list-item>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    app-stop-list-item:last-of-type {
      padding-block-end: 0;
    }
  `,
})
export class PlannedRouteComponent {
  readonly job = input.required<PlannedJob>();
  readonly shown = input.required<ShownParts>();
  /** Counts the stops on the way where there are several. */
  readonly isShort = input(false);

  protected readonly vias = computed(() => (this.shown().showVias ? this.job().viaAddress : []));
  protected readonly dropoff = computed(() => (this.shown().showDropoff ? this.job().dropoffAddress : ''));
}
