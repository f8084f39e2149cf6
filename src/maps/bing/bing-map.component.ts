import { afterNextRender, Component, DestroyRef, ElementRef, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, withLatestFrom } from 'rxjs';

import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import type { JobStop } from '../../jobs/model/job-record';
import { LocationEventFilter, LocationProvider } from '../../location/location-provider';
import { LoggingService } from '../../logging/logging.service';
import { JobWayService } from '../job-way.service';
import { placedStops } from '../model/placed-stops';
import { MapPoint, RouteLeg } from '../model/route-leg';
import { BingControl, BingLayer, BingMap } from './bing-control';
import { BingMapsService } from './bing-maps.service';
import { BingDarkMapStyle } from './dark-map-style';
import { myLocationIcon, pathColor, stopColors, stopIcon } from './map-pictures';

const zoom = 15;

/** The job on the map of an outside control: its stops, the road, and where the driver is. */
@Component({
  selector: 'app-bing-map',
  template: '<div class="map-canvas" #canvas [class.dark]="useDarkMapStyle"></div>',
  styles: `
    :host,
    .map-canvas {
      display: block;
      position: relative;
      width: 100%;
      height: 100%;
    }
  `,
})
export class BingMapComponent {
  private readonly logger = inject(LoggingService).getLogger('BingMapComponent');
  private readonly bing = inject(BingMapsService);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly positions = inject(LocationProvider);
  private readonly way = inject(JobWayService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly canvas = viewChild.required<ElementRef<HTMLElement>>('canvas');
  private map?: BingMap;

  /** The control cannot change it later. */
  protected readonly useDarkMapStyle = document.body.classList.contains('dark');

  constructor() {
    afterNextRender(() => {
      this.create().catch((error: unknown) => this.logger.warn('create', error));
    });
    this.destroyRef.onDestroy(() => {
      this.map?.dispose();
      this.bing.setBingSessionKey('');
    });
  }

  private async create(): Promise<void> {
    const control = await this.bing.preLoad(this.appState.driverConfig.value?.bingMapsKey ?? '');
    const centre = await this.positions.getCurrentPosition(undefined, { timeout: 200 }).catch(() => null);
    // The driver may have left the page long ago.
    if (this.destroyRef.destroyed) {
      return;
    }
    const map = new control.Map(this.canvas().nativeElement, {
      customMapStyle: this.useDarkMapStyle ? BingDarkMapStyle : undefined,
      showDashboard: false,
      showBreadcrumb: false,
      showLogo: false,
      center: centre ? new control.Location(centre.latitude, centre.longitude) : undefined,
      zoom,
      disableStreetside: true,
      disableStreetsideAutoCoverage: true,
    });
    this.map = map;
    map.getCredentials((key) => {
      if (!this.destroyRef.destroyed) {
        this.bing.setBingSessionKey(key);
      }
    });
    const ownPosition = new control.HtmlPushpinLayer();
    const waypoints = new control.Layer('waypoints');
    const route = new control.Layer('route');
    [ownPosition, waypoints, route].forEach((layer) => map.layers.insert(layer));

    const untilGone = <T>() => takeUntilDestroyed<T>(this.destroyRef);
    this.way.stops
      .pipe(withLatestFrom(this.positions.watchPosition(LocationEventFilter.VALID_ONLY)), untilGone())
      .subscribe(([stops, fix]) => {
        const places = drawStops(control, waypoints, stops);
        show(control, map, fix ? [...places, fix] : places);
      });
    if (this.deviceStore.devicePreferences.value?.isMapRoutingEnabled) {
      this.way.route.pipe(untilGone()).subscribe((legs) => drawRoute(control, route, legs));
    }
    const here = new control.HtmlPushpin(null, myLocationIcon, { anchor: new control.Point(25, 25) });
    ownPosition.add(here);
    this.positions
      .watchPosition()
      .pipe(
        filter((fix) => fix !== null),
        untilGone(),
      )
      .subscribe(({ latitude, longitude }) => here.setLocation(new control.Location(latitude, longitude)));
  }
}

/** Gives the places that have a pin now. */
function drawStops(control: BingControl, layer: BingLayer, stops: readonly JobStop[]): MapPoint[] {
  const placed = placedStops(stops);
  layer.clear();
  layer.add(
    placed.map(
      ({ address, latitude, longitude, order }) =>
        new control.Pushpin(new control.Location(latitude, longitude), {
          title: address,
          icon: stopIcon,
          color: stopColors[order],
          // Its tip.
          anchor: new control.Point(20, 39),
        }),
    ),
  );
  return placed;
}

function drawRoute(control: BingControl, layer: BingLayer, legs: readonly RouteLeg[]): void {
  layer.clear();
  layer.add(
    legs
      .filter(({ path }) => path.length > 0)
      .map(
        ({ path }) =>
          new control.Polyline(
            path.map(({ latitude, longitude }) => new control.Location(latitude, longitude)),
            { strokeColor: pathColor, strokeThickness: 6 },
          ),
      ),
  );
}

function show(control: BingControl, map: BingMap, places: readonly MapPoint[]): void {
  const locations = places.map(({ latitude, longitude }) => new control.Location(latitude, longitude));
  if (locations.length > 1) {
    const bounds = control.LocationRect.fromLocations(locations);
    bounds.buffer(0.2);
    map.setView({ bounds });
  } else if (locations.length === 1) {
    map.setView({ center: locations[0], zoom });
  }
}
