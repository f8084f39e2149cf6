import { TestBed } from '@angular/core/testing';

import { AppInfo } from './app-info';
import { LOCATION_DIAGNOSTICS_PLUGIN, LocationDiagnostics } from './location-diagnostics';
import { Platform } from './platform';

describe('LocationDiagnostics', () => {
  const diagnostics = (systemVersion: number, status: string | null, isIos = false) => {
    const answer = <T>(value: T) =>
      status ? Promise.resolve(value) : Promise.reject(new Error('No plugin'));
    TestBed.configureTestingModule({
      providers: [
        { provide: Platform, useValue: { isAndroid: !isIos, isIos, ready: () => Promise.resolve() } },
        { provide: AppInfo, useValue: { systemVersion: () => Promise.resolve(systemVersion) } },
        {
          provide: LOCATION_DIAGNOSTICS_PLUGIN,
          useValue: {
            getLocationAuthorizationStatus: () => answer({ status }),
            getLocationAccuracyAuthorization: () => answer({ accuracy: 'REDUCED' }),
          },
        },
      ],
    });
    return TestBed.inject(LocationDiagnostics);
  };

  it.each([
    [8.1, 'GRANTED_WHEN_IN_USE', 'GRANTED'],
    [10, 'GRANTED_WHEN_IN_USE', 'GRANTED_WHEN_IN_USE'],
    [10, 'GRANTED', 'GRANTED'],
    [10, null, 'DENIED_ONCE'],
  ])('reads on Android %s what %s allows', async (version, status, state) => {
    await expect(diagnostics(version, status).permissionState()).resolves.toBe(state);
  });

  it.each([
    ['Android 11', 11, false, true],
    ['Android 12', 12, false, false],
    ['iOS 17', 17.4, true, true],
  ])('asks for the accuracy where the driver can choose it: %s', async (_name, version, isIos, isFull) => {
    await expect(diagnostics(version, 'GRANTED', isIos).isAccuracyFull()).resolves.toBe(isFull);
  });
});
