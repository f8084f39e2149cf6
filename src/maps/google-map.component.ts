import { Component, DestroyRef, ElementRef, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslatePipe } from '@ngx-translate/core';
import { filter, fromEvent, interval, map, merge, Observable, of, Subscription, switchMap, take } from 'rxjs';

import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { JobStop, StopOrder } from '../jobs/model/job-record';
import { LocationEventFilter, LocationProvider } from '../location/location-provider';
import { JobWayService } from './job-way.service';
import { joinedPath } from './model/joined-path';
import { mapFrameAddress } from './model/map-frame-address';
import { placedStops } from './model/placed-stops';
import { MapPoint, RouteLeg } from './model/route-leg';

/** One window message between the app and the map page. */
interface MapFrameMessage {
  readonly channel: 'cef-map';
  readonly type: 'readyPing' | 'readyPong' | 'setPins' | 'setRoute' | 'setUserLocation';
  readonly payload?: object;
}

const pingPeriod = 250;

/** A map page of the fleet's, embedded. It draws what it is told by window messages. */
@Component({
  selector: 'app-google-map',
  imports: [TranslatePipe],
  template: `
    @if (frameAddress) {
      <iframe #frame [src]="frameAddress" [title]="'maps.title' | translate" (load)="startPinging()"></iframe>
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }

    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
    }

    /* The page is always drawn for the day. */
    :host-context(.dark) iframe {
      filter: brightness(0.75);
    }
  `,
})
export class GoogleMapComponent {
  private readonly positions = inject(LocationProvider);
  private readonly way = inject(JobWayService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly frame = viewChild<ElementRef<HTMLIFrameElement>>('frame');
  private readonly address = mapFrameAddress(inject(GoogleMapsService));
  private pinging?: Subscription;
  private isReady = false;

  protected readonly frameAddress =
    this.address && inject(DomSanitizer).bypassSecurityTrustResourceUrl(this.address.href);

  constructor() {
    if (!this.address) {
      return;
    }
    const { origin } = this.address;
    fromEvent<MessageEvent<Partial<MapFrameMessage> | null>>(window, 'message')
      .pipe(
        filter(
          (message) =>
            message.origin === origin &&
            message.data?.channel === 'cef-map' &&
            message.data.type === 'readyPong',
        ),
        take(1),
        switchMap(() => this.messages()),
        takeUntilDestroyed(),
      )
      .subscribe((message) => this.post(message));
    this.startPinging();
  }

  /** The page may take a while until it listens. */
  protected startPinging(): void {
    if (!this.isReady) {
      this.pinging ??= interval(pingPeriod)
        .pipe(takeUntilDestroyed(this.destroyRef))
        .subscribe(() => this.post({ type: 'readyPing' }));
    }
  }

  /** All that the page is told once it listens. */
  private messages(): Observable<Omit<MapFrameMessage, 'channel'>> {
    this.isReady = true;
    this.pinging?.unsubscribe();
    return merge(
      of({ type: 'setPins', payload: {} } as const),
      this.way.stops.pipe(
        switchMap((stops) =>
          merge(this.ownPosition(), of({ type: 'setPins', payload: pinsAt(stops) } as const)),
        ),
      ),
      this.way.route.pipe(switchMap((legs) => routeMessages(legs))),
    );
  }

  /** Where the driver is as the stops change. The page is not kept busy with every move. */
  private ownPosition(): Observable<Omit<MapFrameMessage, 'channel'>> {
    return this.positions.watchPosition(LocationEventFilter.VALID_ONLY).pipe(
      filter((fix) => fix !== null),
      take(1),
      map((fix) => ({ type: 'setUserLocation', payload: { position: framePoint(fix) } })),
    );
  }

  private post(message: Omit<MapFrameMessage, 'channel'>): void {
    this.frame()?.nativeElement.contentWindow?.postMessage(
      { channel: 'cef-map', ...message },
      this.address?.origin ?? '',
    );
  }
}

function pinsAt(stops: readonly JobStop[]): object {
  const placed = placedStops(stops);
  const points = (kind: StopOrder) => placed.filter(({ order }) => order === kind).map(framePoint);
  return {
    pickup: points(StopOrder.PICKUP).at(0),
    dropoff: points(StopOrder.DROPOFF).at(0),
    vias: points(StopOrder.VIA),
  };
}

/** First each leg by itself, then the whole way as one line; a page may draw either. */
function routeMessages(legs: readonly RouteLeg[]): Omit<MapFrameMessage, 'channel'>[] {
  const found = legs.filter(({ path }) => path.length > 0);
  const ways = [found.map(({ path }) => path.map(framePoint)), joinedPath(found).map(framePoint)];
  return ways
    .slice(0, found.length > 0 ? 2 : 1)
    .map((vertices) => ({ type: 'setRoute', payload: { vertices } }));
}

function framePoint({ latitude, longitude }: MapPoint): object {
  return { lat: latitude, lng: longitude };
}
