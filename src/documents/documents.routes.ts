import { Routes } from '@angular/router';

export const routes: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./documents.page').then((m) => m.DocumentsPage),
  },
  { path: 'item', loadComponent: () => import('./document-item.page').then((m) => m.DocumentItemPage) },
  {
    path: 'add-document',
    loadComponent: () => import('./add-document.page').then((m) => m.AddDocumentPage),
  },
  {
    path: 'customise-document',
    loadComponent: () => import('../pagecrop/customise-document.page').then((m) => m.CustomiseDocumentPage),
  },
];
