import { Routes } from '@angular/router';

/** False in release builds, which leave out what hangs on it. */
declare const ngDevMode: unknown;

export const routes: Routes = [
  ...(typeof ngDevMode === 'undefined' || ngDevMode
    ? [
        {
          path: 'showcase',
          loadComponent: () => import('./showcase/showcase.page').then((m) => m.ShowcasePage),
        },
      ]
    : []),
  { path: '', loadComponent: () => import('./development.page').then((m) => m.DevelopmentPage) },
];
