import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { DeviceStoreService } from '../app/state/device-store.service';

/** Tells the driver how the customer hears of the arrival. */
@Injectable({ providedIn: 'root' })
export class AdviseArrivalToastControllerService {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);
  private readonly jobHandover = inject(DeviceStoreService).jobHandover;

  /** Resolves when the toast is on the screen. */
  async present(textKey: string): Promise<void> {
    await this.alerts.toast({
      message: textKey,
      duration: 20_000,
      hasCloseButton: true,
      position: 'bottom',
      until: this.jobHandover,
      cssClass: 'advise-arrival-toast',
    });
    void this.sounds.play('jobUpdateSound');
  }
}
