import { inject, Injectable } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { fleetCurrency, formatCurrency } from '../jobs/model/money';

/** The money that the fleet's card terminals take. */
@Injectable({ providedIn: 'root' })
export class FleetMoneyService {
  /** A payment may outlast the shift, and with it the fleet's settings. */
  private readonly lastConfig = toSignal(
    inject(AppStateService).driverConfig.pipe(filter((config) => config !== null)),
  );

  get currency(): 'GBP' | 'EUR' {
    return fleetCurrency(this.lastConfig()?.countryCode);
  }

  text(amount: number): string {
    return formatCurrency(amount, this.currency);
  }
}
