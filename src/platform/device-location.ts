import { inject, Injectable } from '@angular/core';
import { Geolocation, Position } from '@capacitor/geolocation';
import {
  defer,
  delay,
  firstValueFrom,
  map,
  Observable,
  race,
  ReplaySubject,
  share,
  switchMap,
  throwError,
  timeout,
  timer,
} from 'rxjs';

import { Platform } from './platform';

/** A position as the phone or the browser gives it. */
export interface DevicePosition {
  /** Epoch milliseconds. */
  readonly timestamp: number;
  readonly coords: {
    readonly latitude: number;
    readonly longitude: number;
    /** Metres. */
    readonly accuracy?: number | null;
    readonly altitude?: number | null;
    /** Where the phone moves to, in degrees. */
    readonly heading?: number | null;
    /** Metres per second. */
    readonly speed?: number | null;
  };
}

const defaultTimeout = 10_000;
/** The driver may leave the question unanswered whether the app may know the position. */
const timeToAnswer = 5_000;

/** How long a browser that is watched may take to report a change. */
const timeForChange = 1_000;

/** Where the phone is, while the app is on the screen. Failures have a code and a message. */
@Injectable({ providedIn: 'root' })
export class DeviceLocation {
  private readonly platform = inject(Platform);

  private readonly phonePositions = new Observable<DevicePosition>((subscriber) => {
    // Android would leave 5 s between two positions.
    const options = { enableHighAccuracy: true, interval: 1000, minimumUpdateInterval: 1000 };
    const watch = this.asAllowed(options).then((allowed) =>
      Geolocation.watchPosition(allowed, (position, error) =>
        position ? subscriber.next(fromPhone(position)) : subscriber.error(error),
      ),
    );
    watch.catch((error: unknown) => subscriber.error(error));
    return () => {
      watch.then((id) => Geolocation.clearWatch({ id })).catch(() => undefined);
    };
  });

  /** One position, asked of the device. */
  getCurrentPosition(options: PositionOptions = {}): Promise<DevicePosition> {
    const limited = { ...options, timeout: options.timeout ?? defaultTimeout };
    return firstValueFrom(
      defer(() => (this.platform.isDevice ? this.askPhone(limited) : askBrowser(limited))).pipe(
        timeout({
          first: limited.timeout + timeToAnswer,
          with: () => throwError(() => ({ code: 'TIMEOUT', message: 'The device does not answer' })),
        }),
      ),
    );
  }

  /** As exact as the device can, about once a second while it moves. Ends with the first failure. */
  watchPosition(): Observable<DevicePosition> {
    return this.platform.isDevice ? this.phonePositions : watchBrowser;
  }

  private async askPhone(options: PositionOptions): Promise<DevicePosition> {
    return fromPhone(await Geolocation.getCurrentPosition(await this.asAllowed(options)));
  }

  /**
   * Android would ask the driver for whatever the app may not know, each time anew and in a window that counts as
   * leaving the app. So nothing more is wanted there than the driver allows. An iPhone asks once, with the first position.
   */
  private async asAllowed<T extends PositionOptions>(options: T): Promise<T> {
    if (!this.platform.isAndroid) {
      return options;
    }
    // Fails while the phone's location is switched off.
    const { location, coarseLocation } = await Geolocation.checkPermissions();
    if (coarseLocation !== 'granted') {
      throw { code: 'PERMISSION_DENIED', message: 'The driver has not allowed it' };
    }
    return { ...options, enableHighAccuracy: !!options.enableHighAccuracy && location === 'granted' };
  }
}

/** What a browser has answered to single questions just now. */
const answers = new ReplaySubject<DevicePosition>(1, timeForChange, performance);

const watchBrowser = new Observable<DevicePosition>((subscriber) => {
  // A browser that has just said where it is reports only the next change: a car that stands would be nowhere.
  const known = answers
    .pipe(delay(timeForChange), map(asOfNow))
    .subscribe((position) => subscriber.next(position));
  const watch = navigator.geolocation.watchPosition(
    (position) => {
      known.unsubscribe();
      subscriber.next(position);
    },
    (error) => subscriber.error(error),
    { enableHighAccuracy: true },
  );
  return () => {
    known.unsubscribe();
    navigator.geolocation.clearWatch(watch);
  };
}).pipe(share({ connector: () => new ReplaySubject(1) }));

/**
 * While a browser is watched, it leaves a single question without an answer until the position changes: then the last
 * one still holds.
 */
function askBrowser(options: PositionOptions): Observable<DevicePosition> {
  const answer = new Observable<DevicePosition>((subscriber) =>
    navigator.geolocation.getCurrentPosition(
      (position) => {
        answers.next(position);
        subscriber.next(position);
      },
      (error) => subscriber.error(error),
      options,
    ),
  );
  const unchanged = timer(timeForChange).pipe(
    switchMap(() => watchBrowser),
    map(asOfNow),
  );
  return race(answer, unchanged);
}

function asOfNow({ coords }: DevicePosition): DevicePosition {
  return { coords, timestamp: Date.now() };
}

/** The phone's own heading is its compass, which tells how it stands in the cradle. */
function fromPhone({ timestamp, coords }: Position): DevicePosition {
  return { timestamp, coords: { ...coords, heading: coords.course ?? coords.heading } };
}
