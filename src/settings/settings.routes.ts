/*
 * Maps the paths of the settings to their pages, the empty path being the list of settings itself.
 * A page's code is imported when its route is first needed, which keeps it out of the initial
 * download.
 */
import { Routes } from '@angular/router';

import { DeveloperOptionsGuard } from './developer-options.guard';

export const settingsRoutes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./settings.page').then((m) => m.SettingsPage),
  },
  { path: 'going-home', loadComponent: () => import('./going-home.page').then((m) => m.GoingHomePage) },
  { path: 'auto-bid', loadComponent: () => import('./auto-bid.page').then((m) => m.AutoBidPage) },
  { path: 'nightmode', loadComponent: () => import('./night-mode.page').then((m) => m.NightModePage) },
  { path: 'font-size', loadComponent: () => import('./font-size.page').then((m) => m.FontSizePage) },
  {
    path: 'job-layout',
    loadComponent: () => import('./default-on-job-layout.page').then((m) => m.DefaultOnJobLayoutPage),
  },
  {
    path: 'navigation-choice',
    loadComponent: () => import('./navigation-choice.page').then((m) => m.NavigationChoicePage),
  },
  {
    path: 'developer',
    canActivate: [DeveloperOptionsGuard],
    // The router asks the guard before it loads the component, so a refused visit does not import
    // this page.
    loadComponent: () => import('./developer.page').then((m) => m.DeveloperPage),
  },
];
