import { provideHttpClient } from '@angular/common/http';
import {
  ApplicationConfig,
  ErrorHandler as AngularErrorHandler,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import { provideRouter, RouteReuseStrategy, withDisabledInitialNavigation } from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { provideIonicAngular } from '@ionic/angular/provide';

import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { MessageFilter } from '../dispatch/socket/websocket.service';
import { LazyJobMeter } from '../faremeter/lazy-job-meter';
import { JobMeter } from '../jobs/job-meter';
import { PostJobCompletion } from '../jobs/post-job-completion';
import { StopAddressService } from '../jobs/stop-address.service';
import { GeoLocationWrapper } from '../location/geo-location-wrapper';
import { locationAccuracyError, locationPermissionError } from '../location/location-errors';
import { LocationProvider } from '../location/location-provider';
import { LazyPostJobCompletion } from '../payment/lazy-post-job-completion';
import { sinBinError } from '../sinbin/sin-bin-error';
import { StopAddressSource } from '../ui/stop-address.pipe';
import { routes } from './app.routes';
import { provideBackOffice } from './backoffice/provide-back-office';
import { ErrorHandler } from './error-handler';
import { connectionError } from './header/connection-error';
import { HEADER_ERROR } from './header/header-error';
import { noFleetError } from './header/no-fleet-error';
import { provideTexts } from './texts';

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: AngularErrorHandler, useExisting: ErrorHandler },
    // Dialogs get what they are opened with as inputs.
    provideIonicAngular({ useSetInputAPI: true }),
    provideHttpClient(),
    provideBackOffice(),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    // The launch opens the first page, once the stored state is known.
    provideRouter(routes, withDisabledInitialNavigation()),
    provideTexts(),
    { provide: MessageFilter, useExisting: DriverStatusProviderService },
    { provide: LocationProvider, useExisting: GeoLocationWrapper },
    { provide: JobMeter, useExisting: LazyJobMeter },
    { provide: PostJobCompletion, useExisting: LazyPostJobCompletion },
    { provide: StopAddressSource, useExisting: StopAddressService },
    { provide: HEADER_ERROR, useFactory: sinBinError, multi: true },
    { provide: HEADER_ERROR, useFactory: connectionError, multi: true },
    { provide: HEADER_ERROR, useFactory: noFleetError, multi: true },
    { provide: HEADER_ERROR, useFactory: locationPermissionError, multi: true },
    { provide: HEADER_ERROR, useFactory: locationAccuracyError, multi: true },
  ],
};
