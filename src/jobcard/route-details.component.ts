import { Component, computed, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { JobProgression } from '../jobs/model/job-record';
import { StopAddressPipe } from '../jobs/stop-address.pipe';
import { StopListItemComponent } from '../ui/stop-list-item.component';
import { CardHeadingComponent } from './card-heading.component';
import { JobInfoCardComponent } from './job-info-card.component';
import { iconForStopIndex } from './model/stop-progression';
import { PhoneNumberComponent } from './phone-number.component';

/** Every stop that the driver may know of, with its note and whom to call there. */
@Component({
  selector: 'app-route-details',
  imports: [
    CardHeadingComponent,
    PhoneNumberComponent,
    StopAddressPipe,
    StopListItemComponent,
    TranslatePipe,
  ],
  templateUrl: './route-details.component.html',
  styleUrl: './route-details.component.css',
})
export class RouteDetailsComponent extends JobInfoCardComponent {
  readonly backButtonPressed = output();

  protected readonly jobNumber = computed(() => this.job().id);

  protected readonly displayedStops = computed(() => {
    const job = this.job();
    const isShown =
      job.jobProgression >= JobProgression.POB || (this.driverConfig()?.shouldShowDestBeforePOB ?? true);
    const stops = job.stops?.slice(0, isShown ? undefined : job.currentDestinationIndex + 1) ?? [];
    return stops.map((stop, index) => {
      const queueName = this.showQueueName() ? stop.queue?.name : undefined;
      return {
        stop,
        queueName,
        isOnlyQueue: !!queueName && queueName === stop.address,
        icon: iconForStopIndex(index, job),
        note: job.driverNotes?.[index],
        phone: this.config()?.showPassengerTel ? job.passengers?.[index]?.telephoneNumber : undefined,
      };
    });
  });
}
