import { Component, inject, input } from '@angular/core';

import { CalendarTimePipe } from '../ui/calendar-time.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import type { AdvanceJob, ShownParts } from './model/planned-job';
import { UpcomingJobModalService } from './upcoming-job-modal.service';

/** When and where a job of the driver's diary begins; a tap shows more of it. */
@Component({
  selector: 'app-upcoming-job',
  imports: [CalendarTimePipe, SvgIconComponent],
  template: `
    <button type="button" (click)="dialog.present({ job: upcomingJob(), shown: shown() })">
      <span>
        @if (upcomingJob().pickupTime; as time) {
          <strong>{{ time | calendarTime }}</strong>
        }
        <span>{{ upcomingJob().pickupAddress }}</span>
      </span>
      <svg-icon name="chevron-forward" size="small" />
    </button>
  `,
  styles: `
    button {
      display: flex;
      gap: var(--app-space-3);
      align-items: center;
      width: 100%;
      min-height: var(--app-action);
      padding: var(--app-space-2) var(--app-space-4);
      background: var(--app-surface);
      color: var(--app-text);
      font: inherit;
      text-align: start;
    }

    button:active {
      background: var(--app-sunken);
    }

    button > span {
      flex: 1;
      min-width: 0;
    }

    strong,
    span > span {
      display: block;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    span > span,
    svg-icon {
      color: var(--app-muted);
    }
  `,
})
export class UpcomingJobComponent {
  protected readonly dialog = inject(UpcomingJobModalService);

  readonly upcomingJob = input.required<AdvanceJob>();
  readonly shown = input.required<ShownParts>();
}
