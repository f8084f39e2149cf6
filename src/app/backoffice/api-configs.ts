import { inject, Injectable } from '@angular/core';

import { NoFleetError } from '../../backoffice/errors';
import { ApiOptionsProvider } from '../../backoffice/http-api.service';
import { AppStateService } from '../state/app-state.service';
import { Environment } from '../state/environment';
import { GoogleMapsService } from './google-maps.service';

abstract class SessionApiConfig extends ApiOptionsProvider {
  protected readonly appState = inject(AppStateService);

  get jwt(): string | null {
    return this.appState.session.value?.jwt ?? null;
  }
}

/** Services that each fleet runs under its own address. */
abstract class FleetApiConfig extends SessionApiConfig {
  protected abstract readonly path: string;

  get apiUrl(): string {
    const fleet = this.appState.session.value?.fleet;
    if (!fleet) {
      throw new NoFleetError();
    }
    return fleet.fleetURL + this.path;
  }
}

@Injectable({ providedIn: 'root' })
export class DriverManagementApiConfig extends SessionApiConfig {
  readonly apiUrl = Environment.driverManagementApi;
}

@Injectable({ providedIn: 'root' })
export class ChatApiConfig extends SessionApiConfig {
  readonly apiUrl = Environment.chatMsgApi;
}

@Injectable({ providedIn: 'root' })
export class DriverPortalApiConfig extends FleetApiConfig {
  protected readonly path = Environment.drvPrtlPostfix;
}

@Injectable({ providedIn: 'root' })
export class ECommerceApiConfig extends FleetApiConfig {
  protected readonly path = Environment.eCommercePostfix;
}

@Injectable({ providedIn: 'root' })
export class ReportsWebApiConfig extends FleetApiConfig {
  protected readonly path = Environment.reportsWebPostfix;
}

@Injectable({ providedIn: 'root' })
export class AddressSearchApiConfig extends FleetApiConfig {
  private readonly maps = inject(GoogleMapsService);

  protected get path(): string {
    return this.maps.effectiveAddressSearchKey
      ? Environment.googleAddressSearchPostfix
      : Environment.addressSearchPostfix;
  }
}

/** The server that follows the fleet's vehicles. Only the configuration of a signed-on driver names it. */
@Injectable({ providedIn: 'root' })
export class HubTrackApiConfig extends SessionApiConfig {
  /** Empty while no server is named. */
  get apiUrl(): string {
    const server = this.appState.driverConfig.value?.trackingServerUrl;
    return server ? `https://${server}${Environment.hubTrackPostfix}` : '';
  }

  get trackingId(): string | number | null {
    return this.appState.session.value?.trackingID ?? null;
  }
}
