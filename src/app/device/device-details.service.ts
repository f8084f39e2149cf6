import { inject, Injectable } from '@angular/core';

import { AppInfo } from '../../platform/app-info';
import { Platform } from '../../platform/platform';
import { BuildPackageInfo } from '../state/build-package-info';
import { DeviceIdService } from '../state/device-id.service';

/** The driver portal's result codes for device details. */
export enum DeviceDetailsError {
  /** This fleet's driver portal takes no device details. */
  InvalidVerb = 4,
}

export interface DeviceDetails {
  readonly model: string;
  readonly os: string;
  /** Version and today's date. */
  readonly appVer: string;
}

export interface PlatformDetails {
  readonly platform: 'ios' | 'android' | 'web';
  readonly bundleId: string;
  readonly versionNum: string;
}

/** Which phone and which build the app runs on. */
@Injectable({ providedIn: 'root' })
export class DeviceDetailsService {
  private readonly platform = inject(Platform);
  private readonly appInfo = inject(AppInfo);
  private readonly deviceIds = inject(DeviceIdService);

  /** Where pushes reach this phone; null until it is registered for them. */
  pushId: string | null = null;

  get platformAsString(): PlatformDetails['platform'] {
    return this.platform.isIos ? 'ios' : this.platform.isAndroid ? 'android' : 'web';
  }

  get appVersionNumber(): Promise<string> {
    return this.platform.isDevice ? this.appInfo.version() : Promise.resolve(BuildPackageInfo.version);
  }

  get bundleID(): Promise<string> {
    return this.platform.isDevice ? this.appInfo.packageName() : Promise.resolve('com.tolvex.intDriver');
  }

  get deviceID(): Promise<string> {
    return this.deviceIds.getDeviceID();
  }

  get deviceDetails(): Promise<DeviceDetails> {
    return this.readDeviceDetails();
  }

  async getPlatformDetails(): Promise<PlatformDetails> {
    await this.platform.ready();
    return {
      platform: this.platformAsString,
      bundleId: await this.bundleID,
      versionNum: await this.appVersionNumber,
    };
  }

  private async readDeviceDetails(): Promise<DeviceDetails> {
    await this.platform.ready();
    const device = this.platform.isDevice ? await this.appInfo.device() : readUserAgent(navigator.userAgent);
    return { ...device, appVer: `${await this.appVersionNumber} - ${today()}` };
  }
}

/** Year, month and day, as 2026/01/05. */
function today(): string {
  const now = new Date();
  return [now.getFullYear(), now.getMonth() + 1, now.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('/');
}

/** The system is named in the first brackets after a semicolon, the browser at the end. */
function readUserAgent(userAgent: string): { model: string; os: string } {
  const os = /^[^(]*\([^;]*;\s?([^)]*)\)/.exec(userAgent)?.[1];
  const model = /.*\s(.{5,15})$/.exec(userAgent)?.[1];
  return os === undefined || model === undefined ? { model: '', os: '' } : { model, os };
}
