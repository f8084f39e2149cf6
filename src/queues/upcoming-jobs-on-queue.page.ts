import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { UpcomingJob } from './model/upcoming-job';
import { QueueHeaderComponent } from './queue-header.component';
import { injectQueueRows } from './queue-rows';
import { TripComponent } from './trip.component';

/** The jobs that wait on a queue. */
@Component({
  selector: 'app-upcoming-jobs-on-queue',
  imports: [IonContent, QueueHeaderComponent, TranslatePipe, TripComponent],
  template: `
    <app-queue-header [queue]="list.queue" />
    <ion-content>
      <h2>
        {{ (list.rows.length > 0 ? 'upcomingJobsOnQueue.header' : 'upcomingJobsOnQueue.noJobs') | translate }}
      </h2>
      <ul>
        @for (job of list.rows; track job) {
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
  protected readonly list = injectQueueRows<UpcomingJob>();

  /** Those of the driver, then those of the vehicle behind a slash. */
  protected getUpcomingJobAttributes({ driverAttributes = '', vehicleAttributes = '' }: UpcomingJob): string {
    const vehicle = vehicleAttributes.trim();
    return `${driverAttributes}${driverAttributes && vehicle ? '/ ' : ''}${vehicle}`.trim();
  }
}
