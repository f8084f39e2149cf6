import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';

import { ButtonFooterComponent } from '../ui/button-footer.component';
import { CalendarTimePipe } from '../ui/calendar-time.pipe';
import type { PlannedJob, SelfAllocatedJob, ShownParts } from './model/planned-job';
import { PlannedRouteComponent } from './planned-route.component';
import { PlannedTermsComponent } from './planned-terms.component';

/** One job that lies ahead, in detail. It closes with the role "confirm" when the driver claims it. */
@Component({
  selector: 'app-upcoming-job-modal',
  imports: [
    ButtonFooterComponent,
    CalendarTimePipe,
    IonButton,
    PlannedRouteComponent,
    PlannedTermsComponent,
    TranslatePipe,
  ],
  template: `
    <h2>{{ title() | translate }}</h2>
    <div class="details ion-content-scroll-host">
      <p class="when">
        @if (job().pickupTime; as time) {
          <strong>{{ time | calendarTime }}</strong>
        }
        @if (duration(); as duration) {
          <span>{{ 'selfAllocation.estimatedDuration' | translate }} {{ duration }}</span>
        }
      </p>
      <app-planned-route [job]="job()" [shown]="shown()" />
      @if (shown().showDriverCharges && job().driverCharges.length > 0) {
        <section>
          <h3>{{ 'components.jobOffer.charges' | translate }}</h3>
          <ul>
            @for (charge of job().driverCharges; track $index) {
              <li>
                <span>{{ charge.chargeName }}</span> <span>{{ charge.amount }}</span>
              </li>
            }
          </ul>
        </section>
      }
      @if (shown().showEarnings && job().driverEarnings) {
        <p>
          <strong>{{
            'components.upcomingJob.earnings' | translate: { earnings: job().driverEarnings }
          }}</strong>
        </p>
      }
      @if (shown().showPoints) {
        <p>{{ 'components.upcomingJob.points' | translate: { points: job().points } }}</p>
      }
      <app-planned-terms [job]="job()" [shown]="shown()" />
      @if (isPreAllocated()) {
        <p class="own">{{ 'components.upcomingJob.preAllocatedMessage' | translate }}</p>
      }
    </div>
    <button-footer>
      @if (canConfirm()) {
        <ion-button expand="block" size="large" (click)="dialog.dismiss(undefined, 'confirm')">{{
          'common.confirm' | translate
        }}</ion-button>
        <ion-button expand="block" color="secondary" (click)="dialog.dismiss()">{{
          'common.cancel' | translate
        }}</ion-button>
      } @else {
        <ion-button expand="block" size="large" (click)="dialog.dismiss()">{{
          'components.upcomingJob.close' | translate
        }}</ion-button>
      }
    </button-footer>
  `,
  styleUrls: ['../ui/sheet.css', '../ui/long-sheet.css', './upcoming-job-modal.component.css'],
})
export class UpcomingJobModalComponent {
  protected readonly dialog = inject(IonModalToken);

  /** The key of its text. */
  readonly title = input('components.upcomingJob.title');
  readonly job = input.required<PlannedJob & Partial<SelfAllocatedJob>>();
  readonly shown = input.required<ShownParts>();
  /** Offers to claim the job. */
  readonly canConfirm = input(false);

  protected readonly duration = computed(() => this.shown().showDuration && this.job().estimatedDuration);
  protected readonly isPreAllocated = computed(() => this.job().isPreAllocated);
}
