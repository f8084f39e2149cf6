import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CalendarTimePipe } from '../ui/calendar-time.pipe';
import { PluralPipe } from '../ui/plural.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import type { SelfAllocatedJob, ShownParts } from './model/planned-job';
import { PlannedRouteComponent } from './planned-route.component';
import { PlannedTermsComponent } from './planned-terms.component';

/** A job that can be claimed, or that the driver has already. */
@Component({
  selector: 'app-self-allocated-job',
  imports: [
    CalendarTimePipe,
    PlannedRouteComponent,
    PlannedTermsComponent,
    PluralPipe,
    SvgIconComponent,
    TranslatePipe,
  ],
  template: `
    <button type="button" [class.own]="job().isPreAllocated" (click)="opened.emit()">
      <span class="facts">
        <span class="top">
          <strong>{{ job().pickupTime ? (job().pickupTime | calendarTime) : '' }}</strong>
          @if (shown().showEarnings && job().driverEarnings) {
            <strong>{{ 'selfAllocation.earnings' | translate: { earnings: job().driverEarnings } }}</strong>
          }
        </span>
        @if (extras(); as extras) {
          <span class="extras">
            @if (extras.duration) {
              <span>{{ 'selfAllocation.estimatedDuration' | translate }} {{ extras.duration }}</span>
            }
            @if (extras.showsPoints) {
              <span>{{
                'selfAllocation.points' | plural: job().points | translate: { count: job().points }
              }}</span>
            }
          </span>
        }
        <app-planned-route [isShort]="true" [job]="job()" [shown]="shown()" />
        <app-planned-terms [job]="job()" [shown]="shown()" />
        @if (shown().showDriverCharges && job().driverCharges.length > 0) {
          <span class="extras">{{ 'selfAllocation.tapToSeeCharges' | translate }}</span>
        }
      </span>
      <svg-icon [name]="job().isPreAllocated ? 'check' : 'chevron-forward'" size="small" />
    </button>
  `,
  styles: `
    button {
      display: flex;
      gap: var(--app-space-3);
      align-items: center;
      width: 100%;
      padding: var(--app-space-3) var(--app-space-4);
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }

    button:active,
    .own {
      background: var(--app-sunken);
    }

    .own > svg-icon {
      color: var(--ion-color-primary);
    }

    .facts {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: var(--app-space-2);
      min-width: 0;
    }

    .top,
    .extras {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--app-space-4);
      justify-content: space-between;
    }

    .extras {
      color: var(--app-muted);
      font-size: var(--app-text-s);
    }
  `,
})
export class SelfAllocatedJobComponent {
  readonly job = input.required<SelfAllocatedJob>();
  readonly shown = input.required<ShownParts>();
  readonly opened = output();

  protected readonly extras = computed(() => {
    const { showDuration, showPoints } = this.shown();
    const duration = showDuration ? this.job().estimatedDuration : '';
    return duration || showPoints ? { duration, showsPoints: showPoints } : null;
  });
}
