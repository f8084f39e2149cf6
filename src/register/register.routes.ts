/*
 * Maps each registration step to a page whose code loads on demand. The router takes the first
 * match, so the wildcard has to stay last; it sends unknown paths to the phone step.
 */
import { Routes } from '@angular/router';

import { LoggedOnGuard } from '../app/routing/logged-on.guard';

/** The steps of a registration in builds for all fleets. */
export const registerRoutes: Routes = [
  {
    path: 'phone',
    pathMatch: 'full',
    loadComponent: () => import('./phone-enter.page').then((m) => m.PhoneEnterPage),
  },
  {
    path: 'phone/confirm',
    canActivate: [LoggedOnGuard],
    loadComponent: () => import('./phone-confirm.page').then((m) => m.PhoneConfirmPage),
  },
  {
    path: 'invite',
    loadComponent: () => import('./invite-code.page').then((m) => m.InviteCodePage),
  },
  {
    path: 'details',
    loadComponent: () => import('./details.page').then((m) => m.DetailsPage),
  },
  { path: '**', redirectTo: 'phone' },
];
