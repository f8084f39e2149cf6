import { inject, Injectable } from '@angular/core';
import { Observable, Subject } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { FontSize } from './model/font-size';
import { setRootSize } from './stored-look';

/** The driver's text size, for the whole app. */
@Injectable({ providedIn: 'root' })
export class FontSizeService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly changes = new Subject<FontSize>();
  private size = FontSize.NORMAL;

  /** Only what is set from now on. */
  readonly onChange: Observable<FontSize> = this.changes;

  get currentFontSize(): FontSize {
    return this.size;
  }

  /** Without stored preferences, the size is that of the styles. */
  async onReady(): Promise<void> {
    const preferences = this.deviceStore.devicePreferences.value;
    if (preferences) {
      this.setFontSize(preferences.fontSize);
    } else {
      document.documentElement.style.fontSize = '';
      this.size = FontSize.NORMAL;
    }
  }

  setFontSize(size: FontSize): void {
    setRootSize(size);
    this.deviceStore.setDevicePreferences({ fontSize: size });
    this.size = size;
    this.changes.next(size);
  }
}
