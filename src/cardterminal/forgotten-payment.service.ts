import { inject, Injectable } from '@angular/core';
import { filter, pairwise } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { injectLazy } from '../ui/inject-lazy';
import { isForgotten } from './model/card-attempt';

/**
 * The control centre can end or change a job whose passenger has just paid by card, while the driver still tries to say
 * so. Nobody else would know of the money then.
 */
@Injectable({ providedIn: 'root' })
export class ForgottenPaymentService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly isSignedOn = inject(AppStateService).isSignedOn;
  private readonly payments = injectLazy(() =>
    import('./card-payment.service').then((m) => m.CardPaymentService),
  );

  onReady(): void {
    this.deviceStore.activeJob
      .pipe(
        pairwise(),
        // Before that, another driver's job makes room for this one's.
        filter(() => this.isSignedOn.value),
      )
      .subscribe(([last, now]) => {
        if (last && isForgotten(last, now)) {
          void this.payments().then((payments) => payments.tellOfForgotten(last));
        }
      });
  }
}
