import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../app/state/app-state.service';
import { QueueBase } from '../queues/model/queue-base';
import { QueueSortOrder } from '../queues/model/queue-sort-order';
import { sortQueues } from '../queues/model/sort-queues';

/** Finds the fleet's queues by what the driver types. */
@Injectable({ providedIn: 'root' })
export class QueueSearchService {
  private readonly appState = inject(AppStateService);

  searchByName(text: string): QueueBase[] {
    const queues = this.appState.driverConfig.value?.queues ?? [];
    const wanted = text.toLocaleLowerCase();
    return sortQueues(queues, QueueSortOrder.ALPHABETICAL).filter(({ name }) =>
      name.toLocaleLowerCase().includes(wanted),
    );
  }
}
