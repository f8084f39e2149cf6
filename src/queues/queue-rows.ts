import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';

import { AppRoute } from '../app/routing/app-route';
import { QueueBase } from './model/queue-base';

/** A list of one queue, as the navigation hands it to the page that shows it. */
export interface QueueRows<Row> {
  readonly queue: Pick<QueueBase, 'id' | 'name'>;
  readonly rows: readonly Row[];
}

/** What a page that is being opened shows. One that is opened without a list, as after a reload, leads back home. */
export function injectQueueRows<Row>(): QueueRows<Row> {
  const list = inject(Router).currentNavigation()?.extras.info as QueueRows<Row> | undefined;
  if (list) {
    return list;
  }
  void inject(NavController).navigateBack(AppRoute.Home);
  return { queue: { id: NaN, name: '' }, rows: [] };
}
