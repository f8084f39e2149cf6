import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../app/state/app-state.service';
import { fleetCurrency, formatCurrency } from '../jobs/model/money';

/** The money that the fleet's card terminals take. */
@Injectable({ providedIn: 'root' })
export class FleetMoneyService {
  private readonly appState = inject(AppStateService);

  get currency(): 'GBP' | 'EUR' {
    return fleetCurrency(this.appState.driverConfig.value?.countryCode);
  }

  text(amount: number): string {
    return formatCurrency(amount, this.currency);
  }
}
