import { Routes } from '@angular/router';

/** The way to a new password in builds for all fleets. */
export const passwordRoutes: Routes = [
  {
    path: 'phone',
    loadComponent: () => import('./enter-phone.component').then((m) => m.EnterPhoneComponent),
  },
  {
    path: 'verify/:phone',
    loadComponent: () => import('./verify-code.page').then((m) => m.VerifyCodePage),
  },
  {
    path: 'reset/:phone/:code',
    loadComponent: () => import('./password-recovery.component').then((m) => m.PasswordRecoveryComponent),
  },
  { path: '**', redirectTo: 'phone' },
];
