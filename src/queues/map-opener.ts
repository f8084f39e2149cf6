import { Injectable } from '@angular/core';

import { OpenMapService } from '../navigation/open-map.service';

/** Leads the driver to a place with the navigation app of their choice. */
@Injectable({ providedIn: 'root', useExisting: OpenMapService })
export abstract class MapOpener {
  abstract navigate(place: { readonly latitude: number; readonly longitude: number }): Promise<unknown>;
}
