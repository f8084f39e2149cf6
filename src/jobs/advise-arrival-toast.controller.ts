import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertSoundService } from '../app/device/alert-sound.service';

/** Tells the driver how the customer hears of the arrival. */
@Injectable({ providedIn: 'root' })
export class AdviseArrivalToastControllerService {
  private readonly alerts = inject(AlertPresenterService);
  private readonly sounds = inject(AlertSoundService);

  /** Resolves when the toast is on the screen. */
  async present(textKey: string): Promise<void> {
    await this.alerts.toast({
      message: textKey,
      duration: 20_000,
      hasCloseButton: true,
      position: 'bottom',
      cssClass: 'advise-arrival-toast',
    });
    void this.sounds.play('jobUpdateSound');
  }
}
