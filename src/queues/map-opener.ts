import { Injectable } from '@angular/core';

/** Leads the driver to a place with the navigation app of their choice. Whoever knows those apps provides it. */
@Injectable({ providedIn: 'root', useValue: { navigate: () => Promise.resolve() } })
export abstract class MapOpener {
  abstract navigate(place: { readonly latitude: number; readonly longitude: number }): Promise<unknown>;
}
