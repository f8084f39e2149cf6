/*
 * Shows the job rows that injectQueueRows supplies and turns a tap on one of them into a bid. The
 * tap hands the queue's id and the tapped job to the message service, reports a failure as a
 * toast, and then steps back unless the app has moved to another URL meanwhile. One instance of
 * the page bids at most once, whatever the outcome.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { BiddableJob } from './model/biddable-job';
import { QueueHeaderComponent } from './queue-header.component';
import { QueueMessageService } from './queue-message.service';
import { injectQueueRows } from './queue-rows';
import { TripComponent } from './trip.component';

/** The jobs of a queue that the driver may bid for. A tap bids. */
@Component({
  selector: 'app-biddable-jobs-on-queue',
  imports: [IonContent, QueueHeaderComponent, SvgIconComponent, TranslatePipe, TripComponent],
  template: `
    <app-queue-header [queue]="list.queue" />
    <ion-content>
      <h2>
        {{ (list.rows.length > 0 ? 'biddableJobsOnQueue.header' : 'biddableJobsOnQueue.noJobs') | translate }}
      </h2>
      <ul>
        @for (job of list.rows; track job) {
          <li>
            <button type="button" (click)="onTapBiddableJob(job)">
              <app-trip [job]="job" />
              <svg-icon name="chevron-forward" />
            </button>
          </li>
        }
      </ul>
    </ion-content>
  `,
  styleUrl: './queue-rows.css',
})
export class BiddableJobsOnQueuePage {
  private readonly messages = inject(QueueMessageService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  protected readonly list = injectQueueRows<BiddableJob>();
  /**
   * Not set back after a failed bid, since the page is left in that case too.
   */
  private hasBid = false;

  protected async onTapBiddableJob(job: BiddableJob): Promise<void> {
    if (this.hasBid) {
      return;
    }
    // Set before the first await, so that a second tap while the bid is under way returns at once.
    this.hasBid = true;
    // Read before the bid goes out, because the URL may change while it is awaited.
    const here = this.router.url;
    try {
      await this.alerts.whileLoading(undefined, () => this.messages.bidOnJob(this.list.queue.id, job));
    } catch {
      // Awaited, so that the URL is compared only once the toast call has settled.
      await this.errors.showToast(ErrorCode.LIST_BIDDABLE_JOBS);
    }
    // An offer may have been accepted meanwhile, and led on to its job.
    if (this.router.url === here) {
      this.navigation.back();
    }
  }
}
