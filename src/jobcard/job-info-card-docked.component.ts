/*
 * Boils the current stop down to a description, a hint and a queue name, and sets the classes
 * `near` and `long` on its host. All of it is derived from the two inputs and the settings in the
 * base class, so there is nothing to refresh by hand.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { StopAddressPipe } from '../jobs/stop-address.pipe';
import { NavigationIconComponent } from '../ui/navigation-icon.component';
import { JobInfoCardComponent } from './job-info-card.component';
import { sharedJobHint, stopDescription } from './model/stop-progression';

/** Where the driver is heading, to be read at arm's length. */
@Component({
  selector: 'app-job-info-card-docked',
  imports: [NavigationIconComponent, StopAddressPipe, TranslatePipe],
  templateUrl: './job-info-card-docked.component.html',
  styleUrl: './job-info-card-docked.component.css',
  host: { '[class.near]': 'isNearLocation()', '[class.long]': 'hasLongAddress()' },
})
export class JobInfoCardDockedComponent extends JobInfoCardComponent {
  readonly isNearLocation = input(false);

  protected readonly description = computed(() => stopDescription(this.job(), this.isNearLocation()));
  protected readonly hint = computed(() => sharedJobHint(this.job()));
  protected readonly queueName = computed(() =>
    this.showQueueName() ? this.currentStop()?.queue?.name : undefined,
  );
  /**
   * The first test matters: with no queue name and no address, undefined would equal undefined and
   * count as a match.
   */
  protected readonly isOnlyQueue = computed(
    () => !!this.queueName() && this.queueName() === this.currentStop()?.address,
  );
  /**
   * An address of 50 characters is not long yet, one of 51 is; a missing one counts as 0.
   */
  protected readonly hasLongAddress = computed(() => (this.currentStop()?.address?.length ?? 0) > 50);
}
