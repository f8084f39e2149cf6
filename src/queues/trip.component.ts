import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { LocaleDistanceService } from '../ui/locale-distance.service';
import { StopListItemComponent } from '../ui/stop-list-item.component';
import type { BiddableJob } from './model/biddable-job';
import type { UpcomingJob } from './model/upcoming-job';

/** Where a job begins and ends, and how far that is, as much of it as the fleet tells. */
@Component({
  selector: 'app-trip',
  imports: [StopListItemComponent, TranslatePipe],
  template: `
    @if (job().pickupAddress; as address) {
      <app-stop-list-item icon="on-route" [join]="!!job().destAddress">{{ address }}</app-stop-list-item>
    }
    @if (job().destAddress; as address) {
      <app-stop-list-item icon="final">{{ address }}</app-stop-list-item>
    }
    @if (distance(); as distance) {
      <p>{{ 'upcomingJobsOnQueue.tripDistance' | translate: { distance, unit: unit | translate } }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    app-stop-list-item:last-of-type {
      padding-block-end: 0;
    }

    p {
      margin: var(--app-space-1) 0 0 24px;
      color: var(--app-muted);
      font-size: var(--app-text-s);
    }
  `,
})
export class TripComponent {
  private readonly distances = inject(LocaleDistanceService);

  readonly job =
    input.required<Pick<UpcomingJob & BiddableJob, 'pickupAddress' | 'destAddress' | 'tripDistance'>>();

  protected readonly unit = this.distances.localizedUnit;
  protected readonly distance = computed(() =>
    this.distances.convertToLocalizedDistance(this.job().tripDistance / 1000),
  );
}
