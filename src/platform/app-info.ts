import { Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Device } from '@capacitor/device';

/** What a phone tells of itself and of the app installed on it. A browser can tell none of it. */
@Injectable({ providedIn: 'root' })
export class AppInfo {
  async version(): Promise<string> {
    return (await App.getInfo()).version;
  }

  async packageName(): Promise<string> {
    return (await App.getInfo()).id;
  }

  /** The phone's own id, the same for as long as the app stays installed. */
  async deviceId(): Promise<string> {
    return (await Device.getId()).identifier;
  }

  /** Such as 12 or 8.1. */
  async systemVersion(): Promise<number> {
    return parseFloat((await Device.getInfo()).osVersion);
  }

  /** Manufacturer with model, and system with version. */
  async device(): Promise<{ model: string; os: string }> {
    const { manufacturer, model, platform, osVersion } = await Device.getInfo();
    return { model: `${manufacturer} ${model}`, os: `${platform} ${osVersion}` };
  }
}
