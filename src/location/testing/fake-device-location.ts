import { defer, finalize, Observable, Subject, tap, throwError } from 'rxjs';

import { DeviceLocation, DevicePosition } from '../../platform/device-location';

const refusal = { code: 1, message: 'Not allowed' };

/** A phone in the hands of a test. It stands still, and says where only when it is asked or told to. */
export class FakeDeviceLocation implements Pick<DeviceLocation, keyof DeviceLocation> {
  latitude = 51.5;
  /** How often it was asked for a single position. */
  questions = 0;
  /** How often a watch was started, and how many run now. */
  watches = 0;
  running = 0;
  /** The driver does not let the app know the position. */
  isForbidden = false;
  private readonly current = new Subject<DevicePosition>();

  getCurrentPosition(): Promise<DevicePosition> {
    this.questions++;
    return this.isForbidden ? Promise.reject(refusal) : Promise.resolve(this.position);
  }

  watchPosition(): Observable<DevicePosition> {
    return defer(() => (this.isForbidden ? throwError(() => refusal) : this.current)).pipe(
      tap({ subscribe: () => (this.watches++, this.running++) }),
      finalize(() => this.running--),
    );
  }

  /** The watch reports a position, `metres` north of the last. */
  report(metres = 0, coords: Partial<DevicePosition['coords']> = {}): void {
    this.latitude += metres / 111_270;
    this.current.next({ ...this.position, coords: { ...this.position.coords, ...coords } });
  }

  private get position(): DevicePosition {
    return {
      timestamp: Date.now(),
      coords: { latitude: this.latitude, longitude: -0.12, accuracy: 10, speed: 10, heading: 90 },
    };
  }
}
