import { HttpClient } from '@angular/common/http';
import {
  EnvironmentProviders,
  inject,
  makeEnvironmentProviders,
  Provider,
  ProviderToken,
} from '@angular/core';

import { AddressSearchErrorHandling, AddressSearchWS } from '../../backoffice/address-search-ws.service';
import { ChatErrorHandling, ChatService } from '../../backoffice/chat.service';
import { DriverManagementErrorHandling, FLEET_NAME } from '../../backoffice/driver-management-result';
import { DriverManagementService } from '../../backoffice/driver-management.service';
import { DriverPortalErrorHandling } from '../../backoffice/driver-portal-result';
import { DriverPortalService } from '../../backoffice/driver-portal.service';
import { ECommerceErrorHandling, ECommerceService } from '../../backoffice/e-commerce.service';
import { ErrorHandling } from '../../backoffice/error-handling';
import { ApiOptionsProvider, HttpApiService } from '../../backoffice/http-api.service';
import { ReportWebErrorHandling, ReportWebService } from '../../backoffice/report-web.service';
import { Environment } from '../state/environment';
import {
  AddressSearchApiConfig,
  ChatApiConfig,
  DriverManagementApiConfig,
  DriverPortalApiConfig,
  ECommerceApiConfig,
  ReportsWebApiConfig,
} from './api-configs';

/** The client of each back-office service, with where it answers and what its refusals mean. */
export function provideBackOffice(): EnvironmentProviders {
  return makeEnvironmentProviders([
    { provide: FLEET_NAME, useFactory: () => Environment.fleetName.trim() || 'Tolvex' },
    client(DriverManagementService, DriverManagementApiConfig, DriverManagementErrorHandling),
    client(DriverPortalService, DriverPortalApiConfig, DriverPortalErrorHandling),
    client(ECommerceService, ECommerceApiConfig, ECommerceErrorHandling),
    client(AddressSearchWS, AddressSearchApiConfig, AddressSearchErrorHandling),
    client(ChatService, ChatApiConfig, ChatErrorHandling),
    client(ReportWebService, ReportsWebApiConfig, ReportWebErrorHandling),
  ]);
}

function client(
  service: new (http: HttpClient, options: ApiOptionsProvider, errors: ErrorHandling) => HttpApiService,
  options: ProviderToken<ApiOptionsProvider>,
  errors: ProviderToken<ErrorHandling>,
): Provider {
  return {
    provide: service,
    useFactory: () => new service(inject(HttpClient), inject(options), inject(errors)),
  };
}
