import { inject, Injectable } from '@angular/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { isHandledError } from '../backoffice/map-handled-error';
import { firstValue } from '../ui/streams';
import { RegisterService } from './register.service';

/** Takes the driver of a build for one fleet into that fleet. */
@Injectable({ providedIn: 'root' })
export class FleetJoinService {
  private readonly registration = inject(RegisterService);
  private readonly alerts = inject(AlertPresenterService);

  /** False when it failed; the driver has read why. */
  async join(): Promise<boolean> {
    try {
      await firstValue(this.registration.sendWhitelabelInviteCode(''));
      return true;
    } catch (failure) {
      const message = isHandledError(failure)
        ? { text: await firstValue(failure.translatableMessage) }
        : 'error.onboarding.joinFleetError';
      await this.alerts.show({ message });
      return false;
    }
  }
}
