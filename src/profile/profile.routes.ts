/*
 * Leads each profile path to its page through a dynamic import, so that a page's code can be
 * fetched on demand; the paths are relative to where the table is mounted.
 */
import { Routes } from '@angular/router';

export const profileRoutes: Routes = [
  { path: '', pathMatch: 'full', loadComponent: () => import('./profile.page').then((m) => m.ProfilePage) },
  {
    path: 'personal-info',
    loadComponent: () => import('./personal-info.page').then((m) => m.PersonalInfoPage),
  },
  {
    path: 'confirm-update',
    loadComponent: () => import('./confirm-update.page').then((m) => m.ConfirmUpdatePage),
  },
  {
    path: 'change-password',
    loadComponent: () => import('./change-password.page').then((m) => m.ChangePasswordPage),
  },
];
