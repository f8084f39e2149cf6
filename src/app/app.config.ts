import { provideHttpClient } from '@angular/common/http';
import { ApplicationConfig, provideBrowserGlobalErrorListeners } from '@angular/core';
import { provideRouter, RouteReuseStrategy } from '@angular/router';
import { IonicRouteStrategy, provideIonicAngular } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { provideTranslateHttpLoader } from '@ngx-translate/http-loader';

import { DriverStatusProviderService } from '../dispatch/link/driver-status-provider.service';
import { MessageFilter } from '../dispatch/socket/websocket.service';
import { BrowserLocationProvider } from '../location/browser-location-provider';
import { LocationProvider } from '../location/location-provider';
import { routes } from './app.routes';
import { provideBackOffice } from './backoffice/provide-back-office';

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    provideIonicAngular(),
    provideHttpClient(),
    provideBackOffice(),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideRouter(routes),
    provideTranslateService({ fallbackLang: 'en' }),
    provideTranslateHttpLoader({ prefix: 'assets/i18n/', suffix: '.json' }),
    { provide: MessageFilter, useExisting: DriverStatusProviderService },
    { provide: LocationProvider, useExisting: BrowserLocationProvider },
  ],
};
