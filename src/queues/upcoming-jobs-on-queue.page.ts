import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { UpcomingJob } from './model/upcoming-job';
import { injectQueueRows } from './queue-rows';
import { TripComponent } from './trip.component';

/** The jobs that wait on a queue. */
@Component({
  selector: 'app-upcoming-jobs-on-queue',
  imports: [CommonHeaderComponent, IonContent, TranslatePipe, TripComponent],
  template: `
    <app-header
      color="secondary-header"
      defaultBackRoute="/home"
      [title]="queue.name"
      [shouldTranslateTitle]="false"
    />
    <ion-content>
      <h2>
        {{ (jobs.length > 0 ? 'upcomingJobsOnQueue.header' : 'upcomingJobsOnQueue.noJobs') | translate }}
      </h2>
      <ul>
        @for (job of jobs; track job) {
          <li>
            <div>
              <strong>{{ job.pickupTime }}</strong>
              <span>{{ getUpcomingJobAttributes(job) }}</span>
            </div>
            <app-trip [job]="job" />
          </li>
        }
      </ul>
    </ion-content>
  `,
  styleUrl: './queue-rows.css',
})
export class UpcomingJobsOnQueuePage {
  private readonly list = injectQueueRows<UpcomingJob>();

  protected readonly queue = this.list.queue;
  protected readonly jobs = this.list.rows;

  /** Those of the driver, then those of the vehicle behind a slash. */
  protected getUpcomingJobAttributes({ driverAttributes = '', vehicleAttributes = '' }: UpcomingJob): string {
    const vehicle = vehicleAttributes.trim();
    return `${driverAttributes}${driverAttributes && vehicle ? '/ ' : ''}${vehicle}`.trim();
  }
}
