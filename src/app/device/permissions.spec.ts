import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';

import { AndroidPermissions } from '../../platform/android-permissions';
import { AppInfo } from '../../platform/app-info';
import { Platform } from '../../platform/platform';
import { Push } from '../../platform/push';
import { varyEnvironment } from '../state/testing/vary-environment';
import { BluetoothPermissionService } from './bluetooth-permission.service';
import { DeviceDetailsService } from './device-details.service';
import { MediaPermissionService } from './media-permission.service';
import { NotificationService } from './notification.service';

describe('permissions', () => {
  const android = { isDevice: true, isAndroid: true, isIos: false };
  const iPhone = { isDevice: true, isAndroid: false, isIos: true };
  const browser = { isDevice: false, isAndroid: false, isIos: false };

  it.each([
    { on: 'Android 12', platform: android, version: 12.1, isAllowed: true, asked: ['BLUETOOTH_SCAN'] },
    {
      on: 'Android 12 without its file for pushes',
      platform: android,
      version: 12.1,
      isAllowed: true,
      hasAndroidPushes: false,
      asked: ['BLUETOOTH_SCAN'],
    },
    {
      on: 'Android 13, refused',
      platform: android,
      version: 13,
      isAllowed: false,
      asked: ['READ_MEDIA_AUDIO', 'BLUETOOTH_SCAN'],
    },
    { on: 'Android 11', platform: android, version: 11, isAllowed: true, asked: [] },
    { on: 'an iPhone', platform: iPhone, version: 18, isAllowed: true, asked: [] },
    { on: 'a browser', platform: browser, version: NaN, isAllowed: false, asked: [] },
  ])(
    'are asked for on $on: $asked',
    async ({ platform, version, isAllowed, hasAndroidPushes = true, asked }) => {
      varyEnvironment({ hasAndroidPushes });
      const request = vi.fn((_permission: string) => Promise.resolve(true));
      const register = vi.fn(async (_channels: unknown, registered: (id: string) => void) =>
        registered('id'),
      );
      TestBed.configureTestingModule({
        providers: [
          provideTranslateService(),
          { provide: Platform, useValue: { ...platform, ready: () => Promise.resolve() } },
          { provide: AppInfo, useValue: { systemVersion: () => Promise.resolve(version) } },
          { provide: AndroidPermissions, useValue: { areGranted: () => Promise.resolve(false), request } },
          { provide: Push, useValue: { requestPermission: () => Promise.resolve(isAllowed), register } },
        ],
      });
      TestBed.inject(MediaPermissionService).onReady();
      TestBed.inject(NotificationService).onReady();
      await new Promise((resolve) => setTimeout(resolve));
      await expect(TestBed.inject(BluetoothPermissionService).hasRequiredPermissions()).resolves.toBe(true);

      expect(request.mock.calls.map(([first]) => first)).toEqual(
        asked.map((name) => `android.permission.${name}`),
      );
      expect(TestBed.inject(DeviceDetailsService).pushId).toBe(isAllowed && hasAndroidPushes ? 'id' : null);
    },
  );
});
