import { inject, Injectable } from '@angular/core';
import { Badge } from '@capawesome/capacitor-badge';

import { Platform } from './platform';

/** The number on the app's icon. */
@Injectable({ providedIn: 'root' })
export class IconBadge {
  private readonly isDevice = inject(Platform).isDevice;

  /** 0 takes it away. Does nothing where the phone has none or the driver does not allow it. */
  async show(count: number): Promise<void> {
    if (!this.isDevice || (await Badge.checkPermissions()).display !== 'granted') {
      return;
    }
    await (count > 0 ? Badge.set({ count }) : Badge.clear());
  }
}
