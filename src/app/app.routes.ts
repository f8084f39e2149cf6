import { inject, Type } from '@angular/core';
import { CanActivateFn, Route, Router, Routes } from '@angular/router';

import { OnJobGuard } from '../home/on-job.guard';
import { LoginPage } from '../login/login.page';
import type { ChargeGuard } from '../onjob/charge.guard';
import { DocumentCapture } from '../ui/document-capture';
import { injectLazy } from '../ui/inject-lazy';
import { InviteCheckGuard } from './invite-check.guard';
import { LockdownCheckGuard } from './lockdown-check.guard';
import { AppRoute } from './routing/app-route';
import { LoggedOnGuard } from './routing/logged-on.guard';
import { forLogin, forShift } from './routing/shift-preloading';
import { AppStateService } from './state/app-state.service';
import { DeviceStoreService } from './state/device-store.service';
import { Texts } from './texts';
import { VerificationRequiredGuard } from './verification-required.guard';

/** False in release builds, which leave out what hangs on it. */
declare const ngDevMode: unknown;

/** Opens over the page of the job, and over the payment. */
const signature: Route = {
  data: forShift,
  loadComponent: () => import('../payment/signature.page').then((m) => m.SignaturePage),
};

/** Opens over home, over the page of the job, and over the payment. */
const bookReturn: Route = {
  loadComponent: () => import('../bookreturn/book-return.page').then((m) => m.BookReturnPage),
};

/** The login lies behind the home page, where a browser's back button leads. */
const stayInShift: CanActivateFn = () =>
  !inject(AppStateService).isSignedOn.value || inject(Router).parseUrl(AppRoute.Home);

/** A tap may cross the end of the job on its way. */
const stayWithJob: CanActivateFn = () =>
  inject(DeviceStoreService).activeJob.value !== null || inject(Router).parseUrl(AppRoute.Home);

const loadChargeGuard = (): Promise<Type<ChargeGuard>> =>
  import('../onjob/charge.guard').then((m) => m.ChargeGuard);

/** Comes with what completes a job, which the first screen need not wait for. */
const chargeGuard: CanActivateFn = async () => {
  const guard = injectLazy(loadChargeGuard);
  return (await guard()).canActivate();
};

/**
 * Every screen but the first, each loaded when it first opens. The first route that fits an address serves it, so a
 * feature stands below the pages of others that lie under its path.
 */
const pages: Routes = [
  ...(typeof ngDevMode === 'undefined' || ngDevMode
    ? [
        {
          path: 'showcase',
          loadChildren: async () => {
            const [{ ShowcasePage }, { DocumentCaptureService }] = await Promise.all([
              import('./showcase/showcase.page'),
              import('../documents/document-capture.service'),
            ]);
            const capture = { provide: DocumentCapture, useExisting: DocumentCaptureService };
            return [{ path: '', component: ShowcasePage, providers: [capture] }];
          },
        },
      ]
    : []),

  {
    path: '',
    pathMatch: 'full',
    redirectTo: () =>
      inject(AppStateService).isLoggedOn.value ? AppRoute.Home : inject(LoggedOnGuard).signInRoute,
  },
  // What lies before a shift
  {
    path: '',
    canActivateChild: [stayInShift],
    children: [
      {
        path: 'lockdown',
        loadComponent: () => import('../login/lockdown-code.page').then((m) => m.LockdownCodePage),
      },
      {
        path: 'signup/details/documents',
        canActivate: [LoggedOnGuard],
        loadComponent: () => import('../documents/documents.page').then((m) => m.DocumentsPage),
      },
      {
        path: 'signup',
        loadChildren: () => import('../register/register.routes').then((m) => m.registerRoutes),
      },
      {
        path: 'password',
        loadChildren: () => import('../password/password.routes').then((m) => m.passwordRoutes),
      },

      // The pages of builds for one fleet
      { path: 'new', pathMatch: 'full', redirectTo: 'new/signup' },
      {
        path: 'new/login',
        loadComponent: () => import('../login/new-ui-login.page').then((m) => m.NewUiLoginPage),
      },
      {
        path: 'new/signup',
        loadComponent: () => import('../register/welcome.page').then((m) => m.WelcomePage),
      },
      {
        path: 'new/signup/verify',
        loadComponent: () => import('../register/verify-phone.page').then((m) => m.VerifyPhonePage),
      },
      {
        path: 'new/forgotten-password/enter-phone',
        loadComponent: () => import('../password/enter-phone.page').then((m) => m.EnterPhonePage),
      },
      {
        path: 'new/forgotten-password/verify-code/:phone',
        loadComponent: () => import('../password/new-ui-verify-code.page').then((m) => m.NewUiVerifyCodePage),
      },
      {
        path: 'new/forgotten-password/reset-password/:phone/:code',
        loadComponent: () => import('../password/reset-password.page').then((m) => m.ResetPasswordPage),
      },
    ],
  },
  {
    path: 'new/onboarding/tasks',
    canActivate: [LoggedOnGuard],
    loadChildren: () => import('../onboarding/onboarding.routes').then((m) => m.onboardingRoutes),
  },

  {
    path: 'home',
    canActivate: [LoggedOnGuard, VerificationRequiredGuard, InviteCheckGuard, LockdownCheckGuard],
    children: [
      {
        path: '',
        pathMatch: 'full',
        canActivate: [OnJobGuard],
        data: forLogin,
        loadComponent: () => import('../home/home.page').then((m) => m.HomePage),
      },
      {
        // The job's number, or "streethire" while it has none.
        path: 'job/:id',
        canActivateChild: [stayWithJob],
        children: [
          {
            path: '',
            pathMatch: 'full',
            data: forShift,
            loadComponent: () => import('../onjob/navigation.component').then((m) => m.NavigationComponent),
          },
          {
            path: 'pay',
            canActivate: [chargeGuard],
            data: forShift,
            loadComponent: async () => {
              const [{ PaymentPage }] = await Promise.all([
                import('../payment/payment.page'),
                loadChargeGuard(),
              ]);
              return PaymentPage;
            },
          },
          { path: 'pay/book-return', ...bookReturn },
          { path: 'pay/signature', ...signature },
          { path: 'book-return', ...bookReturn },
          { path: 'signature', ...signature },
        ],
      },
      {
        path: 'loading-hold',
        loadComponent: () => import('../onjob/loading-hold.page').then((m) => m.LoadingHoldPage),
      },
      {
        path: 'upcoming-jobs-on-queue',
        loadComponent: () =>
          import('../queues/upcoming-jobs-on-queue.page').then((m) => m.UpcomingJobsOnQueuePage),
      },
      {
        path: 'drivers-booked-on-queue',
        loadComponent: () =>
          import('../queues/drivers-booked-on-queue.page').then((m) => m.DriversBookedOnQueuePage),
      },
      {
        path: 'biddable-jobs-on-queue',
        loadComponent: () =>
          import('../queues/biddable-jobs-on-queue.page').then((m) => m.BiddableJobsOnQueuePage),
      },
      { path: 'book-return', ...bookReturn },
    ],
  },
  {
    path: 'vehicles-control',
    canActivate: [LoggedOnGuard],
    loadComponent: () =>
      import('../signon/vehicles-control.page').then((m) => m.VehiclesControlPageComponent),
  },
  { path: 'messages', redirectTo: 'dispatch' },
  {
    path: 'dispatch',
    canActivate: [LoggedOnGuard],
    data: forShift,
    loadComponent: () => import('../chat/dispatch.page').then((m) => m.DispatchPage),
  },
  {
    path: 'self-allocation',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../planning/self-allocation.page').then((m) => m.SelfAllocationPage),
  },

  {
    path: 'dashboard',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../earnings/dashboard.page').then((m) => m.DashboardPage),
  },
  {
    path: 'statistics',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../earnings/statistics/statistics.page').then((m) => m.StatisticsPage),
  },
  {
    path: 'statistics-detail',
    canActivate: [LoggedOnGuard],
    loadComponent: () =>
      import('../earnings/statements/statistics-detail.page').then((m) => m.StatisticsDetailPage),
  },
  {
    path: 'history',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../earnings/history/history.page').then((m) => m.HistoryPage),
  },
  {
    path: 'payment',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../finances/financial.page').then((m) => m.FinancialPage),
  },
  {
    path: 'financial-payment',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../finances/financial-payment.page').then((m) => m.FinancialPaymentPage),
  },
  {
    path: 'add-card',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('../finances/add-card.page').then((m) => m.AddCardPage),
  },

  {
    path: 'profile/documents',
    canActivate: [LoggedOnGuard],
    loadChildren: () => import('../documents/documents.routes').then((m) => m.routes),
  },
  {
    path: 'profile',
    canActivate: [LoggedOnGuard],
    loadChildren: () => import('../profile/profile.routes').then((m) => m.profileRoutes),
  },
  {
    path: 'settings',
    canActivate: [LoggedOnGuard],
    loadChildren: () => import('../settings/settings.routes').then((m) => m.settingsRoutes),
  },
];

/** The first screen comes with the app itself, and with its own texts alone. */
const allTexts: CanActivateFn = async () => {
  await inject(Texts).loadAll();
  return true;
};

export const routes: Routes = [
  { path: 'login', canActivate: [stayInShift], component: LoginPage },
  { path: '', canActivate: [allTexts], children: pages },
];
