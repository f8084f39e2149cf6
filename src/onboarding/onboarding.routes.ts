import { Routes } from '@angular/router';

export const onboardingRoutes: Routes = [
  { path: '', pathMatch: 'full', loadComponent: () => import('./tasks.page').then((m) => m.TasksPage) },
  {
    path: '0',
    loadComponent: () => import('./personal-details.page').then((m) => m.PersonalDetailsPage),
  },
  { path: '1', loadComponent: () => import('./vehicle-details.page').then((m) => m.VehicleDetailsPage) },
  {
    path: '2',
    loadComponent: () => import('./billing-information.page').then((m) => m.BillingInformationPage),
  },
  {
    path: '3',
    loadComponent: () => import('./upload-your-documents.page').then((m) => m.UploadYourDocumentsPage),
  },
];
