import { TestBed } from '@angular/core/testing';

import { DeviceLocation, DevicePosition } from './device-location';
import { Platform } from './platform';

describe('DeviceLocation in a browser', () => {
  const position = { coords: { latitude: 51.5, longitude: -0.12 }, timestamp: 0 } as GeolocationPosition;

  it('reports where a standing car is when the watch starts right after a question', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const geolocation = {
      getCurrentPosition: (answer: PositionCallback) => answer(position),
      // It reports changes alone.
      watchPosition: () => 1,
      clearWatch: () => undefined,
    };
    vi.stubGlobal('navigator', { geolocation });
    onTestFinished(() => void vi.unstubAllGlobals());
    TestBed.configureTestingModule({ providers: [{ provide: Platform, useValue: { isDevice: false } }] });
    const location = TestBed.inject(DeviceLocation);
    await location.getCurrentPosition();
    const reports: DevicePosition[] = [];
    const watching = location.watchPosition().subscribe((report) => reports.push(report));
    await vi.advanceTimersByTimeAsync(1000);
    watching.unsubscribe();
    expect(reports).toEqual([{ coords: position.coords, timestamp: Date.now() }]);

    // An hour later the car may be anywhere.
    await vi.advanceTimersByTimeAsync(3_600_000);
    location
      .watchPosition()
      .subscribe((report) => reports.push(report))
      .unsubscribe();
    await vi.advanceTimersByTimeAsync(2000);
    expect(reports).toHaveLength(1);
  });
});
