import { Routes } from '@angular/router';

export const routes: Routes = [
  { path: '', loadComponent: () => import('./development.page').then((m) => m.DevelopmentPage) },
];
