import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { Observable, of } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { JobStop, StopOrder } from './model/job-record';

export type AddressedStop = Partial<JobStop>;

/** Words the address of a stop, in full or as the fleet wants it while the job is on offer. */
@Injectable({ providedIn: 'root' })
export class StopAddressService {
  private readonly appState = inject(AppStateService);
  private readonly translate = inject(TranslateService);

  genDefaultAddress({ address, postcode, order }: AddressedStop, override?: string): Observable<string> {
    const text = override || [address, postcode].filter((part) => part).join(', ');
    return !text && order === StopOrder.DROPOFF
      ? (this.translate.get('flagDown.defaultDropoff') as Observable<string>)
      : of(text);
  }

  /** While the job is on offer. A fleet may show no more than the area, so that drivers don't choose jobs by their addresses. */
  genStopAddress(stop: AddressedStop, override?: string): Observable<string> {
    const config = this.appState.driverConfig.value?.jobConfig;
    const isAreaOnly = stop.order === StopOrder.DROPOFF ? config?.showShortDest : config?.showShortPickup;
    if (!stop.postcode || !isAreaOnly) {
      return this.genDefaultAddress(stop, override);
    }
    const shortAddress = /^[^ ]+/.exec(stop.postcode)?.[0] ?? stop.postcode;
    const queueName = stop.queue?.name;
    return this.translate.get(
      queueName ? 'jobNavigation.abbrevAddressWithQueue' : 'jobNavigation.abbrevAddress',
      { shortAddress, queueName },
    ) as Observable<string>;
  }
}
