import { provideHttpClient } from '@angular/common/http';
import {
  ApplicationConfig,
  ErrorHandler as AngularErrorHandler,
  LOCALE_ID,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import {
  provideRouter,
  RouteReuseStrategy,
  withDisabledInitialNavigation,
  withPreloading,
} from '@angular/router';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';

import { LazyUnreadMessages } from '../chat/lazy-unread-messages';
import { LazyMessageFilter } from '../dispatch/link/lazy-message-filter';
import { MessageFilter } from '../dispatch/socket/message-filter';
import { ShiftServices } from '../signon/shift-services';
import { appLocale } from '../ui/app-locale';
import { routes } from './app.routes';
import { provideBackOffice } from './backoffice/provide-back-office';
import { ErrorHandler } from './error-handler';
import { HEADER_ERRORS } from './header/header-error';
import { UnreadMessages } from './header/unread-messages';
import { LaunchService } from './launch.service';
import { provideIonic } from './provide-ionic';
import { ShiftPreloading } from './routing/shift-preloading';
import { provideTexts } from './texts';

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: AngularErrorHandler, useExisting: ErrorHandler },
    provideIonic(),
    provideHttpClient(),
    provideBackOffice(),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    // The launch opens the first page, once the stored state is known.
    provideRouter(routes, withDisabledInitialNavigation(), withPreloading(ShiftPreloading)),
    provideTexts(),
    { provide: LOCALE_ID, useValue: appLocale },
    { provide: MessageFilter, useExisting: LazyMessageFilter },
    { provide: ShiftServices, useExisting: LaunchService },
    { provide: UnreadMessages, useExisting: LazyUnreadMessages },
    { provide: HEADER_ERRORS, useValue: () => import('./header-errors').then((m) => m.headerErrors) },
  ],
};
