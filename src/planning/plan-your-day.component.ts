import { Component, inject, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { NEVER, Observable, switchMap } from 'rxjs';

import { UpcomingJobComponent } from './upcoming-job.component';
import { UpcomingJobsService } from './upcoming-jobs.service';

/** The jobs of the driver's diary, kept up to date while they are in view. */
@Component({
  selector: 'app-plan-your-day',
  imports: [IonSpinner, TranslatePipe, UpcomingJobComponent],
  template: `
    @if (response(); as response) {
      @if (response.jobs.length > 0) {
        <h3>{{ 'home.planDay.listHeader.upcomingJobs' | translate }}</h3>
        <ul>
          @for (job of response.jobs; track $index) {
            <li><app-upcoming-job [upcomingJob]="job" [shown]="response.shown" /></li>
          }
        </ul>
      }
    } @else if (response() === undefined) {
      <ion-spinner />
    }
  `,
  styles: `
    h3 {
      margin: 0;
      padding: var(--app-space-2) var(--app-space-4);
      color: var(--app-muted);
      font-size: var(--app-text-s);
      font-weight: 600;
    }

    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }

    li + li {
      border-block-start: 1px solid var(--app-line);
    }

    ion-spinner {
      display: block;
      margin: var(--app-space-5) auto;
    }
  `,
})
export class PlanYourDayComponent {
  private readonly upcomingJobs = inject(UpcomingJobsService).upcomingJobs;

  readonly isBeingDisplayed = input.required<Observable<boolean>>();

  /** Undefined until the first answer. */
  protected readonly response = toSignal(
    toObservable(this.isBeingDisplayed).pipe(
      switchMap((displayed) => displayed),
      switchMap((isDisplayed) => (isDisplayed ? this.upcomingJobs : NEVER)),
    ),
  );
}
