import { computed, Directive, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';

import { AppStateService } from '../app/state/app-state.service';
import type { ActiveJob } from '../jobs/model/active-job';

/** What every card in the drawer knows: the job, and what the fleet lets the driver see of it. */
@Directive()
export abstract class JobInfoCardComponent {
  readonly job = input.required<ActiveJob>();

  protected readonly driverConfig = toSignal(inject(AppStateService).driverConfig, { requireSync: true });
  protected readonly config = computed(() => this.driverConfig()?.jobConfig);
  protected readonly currentStop = computed(() => this.job().currentStop);
  protected readonly showQueueName = computed(() => !!this.config()?.showQueueNameForStop);
}
