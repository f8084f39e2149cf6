/*
 * Offers the sort orders as a radio group and reports the one tapped. It keeps no choice of its
 * own: the check mark and the arrow follow the current order that the parent passes in, so they
 * move only when the parent adopts the selection.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { QueueConfig } from './model/queue-config';
import { QueueSortOrder } from './model/queue-sort-order';

/** The orders that the driver can choose; those by a count only where the fleet shows it. */
@Component({
  selector: 'app-queue-sorting-options',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    <h2>
      {{ 'home.queueSortOptions.header' | translate }}
      <svg-icon name="arrow-down" size="small" [class.ascending]="isAscending()" />
    </h2>
    @for (option of options(); track option.order) {
      <button
        type="button"
        role="radio"
        [attr.aria-checked]="option.order === chosen()"
        (click)="selected.emit(option.order)"
      >
        {{ option.label | translate }}
        @if (option.order === chosen()) {
          <svg-icon name="check" />
        }
      </button>
    }
  `,
  styleUrl: './queue-sorting-options.component.css',
  host: { role: 'radiogroup' },
})
export class QueueSortingOptionsComponent {
  readonly currentSort = input.required<QueueSortOrder>();
  readonly queueConfig = input<QueueConfig>();
  readonly selected = output<QueueSortOrder>();

  /**
   * The legacy order has no button of its own. Without this mapping, a driver who still has it
   * would see nothing checked.
   */
  protected readonly chosen = computed(() =>
    this.currentSort() === QueueSortOrder.BIDDABLE_JOBS_LEGACY
      ? QueueSortOrder.BIDDABLE_JOBS
      : this.currentSort(),
  );
  protected readonly isAscending = computed(() => ascending.includes(this.currentSort()));
  /**
   * Without a configuration only the default and alphabetical orders remain. If vehicle counts
   * alone are shown, both vehicle orders join them, which makes four.
   */
  protected readonly options = computed(() =>
    options.filter(({ shownWith }) => !shownWith || this.queueConfig()?.[shownWith]),
  );
}

/**
 * Orders missing here, such as MOST_VEHICLES, count as descending. DISTANCE has no button below
 * but can still be the current order, and the arrow is then right while no button is checked.
 */
const ascending: readonly QueueSortOrder[] = [
  QueueSortOrder.DEFAULT,
  QueueSortOrder.DISTANCE,
  QueueSortOrder.ALPHABETICAL,
  QueueSortOrder.LEAST_VEHICLES,
];

/**
 * Buttons appear in this sequence. `shownWith` names the configuration flag that must be truthy;
 * an entry without it is offered in every fleet. The template tracks by `order`, so each order may
 * appear only once.
 */
const options: readonly {
  readonly order: QueueSortOrder;
  readonly label: string;
  readonly shownWith?: 'canShowAvailableJobs' | 'manualBiddingAllowed' | 'canShowVehicleCount';
}[] = [
  { order: QueueSortOrder.DEFAULT, label: 'home.queueSortOptions.default' },
  { order: QueueSortOrder.ALPHABETICAL, label: 'home.queueSortOptions.alphabetical' },
  {
    order: QueueSortOrder.AVAILABLE_JOBS,
    label: 'home.queueSortOptions.jobCount',
    shownWith: 'canShowAvailableJobs',
  },
  {
    order: QueueSortOrder.BIDDABLE_JOBS,
    label: 'home.queueSortOptions.biddableCount',
    shownWith: 'manualBiddingAllowed',
  },
  {
    order: QueueSortOrder.MOST_VEHICLES,
    label: 'home.queueSortOptions.vehicleCountDesc',
    shownWith: 'canShowVehicleCount',
  },
  {
    order: QueueSortOrder.LEAST_VEHICLES,
    label: 'home.queueSortOptions.vehicleCountAsc',
    shownWith: 'canShowVehicleCount',
  },
];
