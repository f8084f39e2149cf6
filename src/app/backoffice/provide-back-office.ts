import { EnvironmentProviders, makeEnvironmentProviders } from '@angular/core';

import { FLEET_NAME } from '../../backoffice/driver-management-result';
import { BACK_OFFICE } from '../../backoffice/http-api.service';
import { Environment } from '../state/environment';
import {
  AddressSearchApiConfig,
  ChatApiConfig,
  DriverManagementApiConfig,
  DriverPortalApiConfig,
  ECommerceApiConfig,
  ReportsWebApiConfig,
} from './api-configs';

/** Where each back-office service answers. */
export function provideBackOffice(): EnvironmentProviders {
  return makeEnvironmentProviders([
    { provide: FLEET_NAME, useFactory: () => Environment.fleetName.trim() || 'Tolvex' },
    {
      provide: BACK_OFFICE,
      useValue: {
        addressSearch: AddressSearchApiConfig,
        chat: ChatApiConfig,
        driverManagement: DriverManagementApiConfig,
        driverPortal: DriverPortalApiConfig,
        eCommerce: ECommerceApiConfig,
        reportWeb: ReportsWebApiConfig,
      },
    },
  ]);
}
