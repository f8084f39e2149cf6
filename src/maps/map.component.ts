import { Component, inject, Type, ViewContainerRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { distinctUntilChanged, map, of, switchMap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { DriverConfig } from '../dispatch/model/driver-config';
import { untilLoaded } from '../ui/inject-lazy';
import { isMapsDisabled } from './is-maps-disabled';

const loadMap: Readonly<Record<string, () => Promise<Type<unknown>>>> = {
  google: () => import('./google-map.component').then((m) => m.GoogleMapComponent),
  bing: () => import('./bing/bing-map.component').then((m) => m.BingMapComponent),
};

/**
 * Puts the map of the active job in its place, if the driver wants one: of the provider that the fleet has a key for.
 * The map begins with this element and gives everything back with its end, so take it off a page that is covered.
 */
@Component({ selector: 'app-map', template: '', styles: ':host { display: none }' })
export class MapComponent {
  constructor() {
    if (isMapsDisabled(inject(DeviceStoreService).devicePreferences.value)) {
      return;
    }
    const place = inject(ViewContainerRef);
    inject(AppStateService)
      .driverConfig.pipe(
        // After a restart, the page may be there before the fleet's settings.
        map(provider),
        distinctUntilChanged(),
        switchMap((name) => (name ? untilLoaded(loadMap[name]) : of(undefined))),
        takeUntilDestroyed(),
      )
      .subscribe((component) => {
        place.clear();
        if (component) {
          place.createComponent(component);
        }
      });
  }
}

function provider(config: DriverConfig | null): string {
  return config?.googleMapsKey ? 'google' : config?.bingMapsKey ? 'bing' : '';
}
