import { inject, Injectable } from '@angular/core';
import { from, map, Observable, race, share, Subject, takeUntil } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import type { SosButtonConfig } from '../dispatch/model/sos-button-config';
import { LoggingService } from '../logging/logging.service';
import { NativeTimer } from '../platform/native-timer';
import { firstValue } from '../ui/streams';
import { SosMessagesBase } from './sos-messages.base';

/** What the driver's one button for trouble does: raises an emergency, or asks the control centre to call. */
@Injectable({ providedIn: 'root' })
export class SosService extends SosMessagesBase {
  private readonly logger = inject(LoggingService).getLogger('SosService');
  private readonly driverConfig = inject(AppStateService).driverConfig;
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly sounds = inject(AlertSoundService);
  private readonly timers = inject(NativeTimer);
  private readonly clock = inject(SteadyClock);

  private isMidSOS = false;
  private readonly taps = new Subject<void>();

  /** The fleet has an emergency button; else the same place offers a request to talk. */
  get shouldShowSos(): boolean {
    return !!this.driverConfig.value?.sosButtonConfig.showEmergencyButton;
  }

  /** Resolves when the control centre has it, cannot be told, or need not know. */
  async onSosButtonTapped(): Promise<void> {
    if (this.isMidSOS || !this.driverConfig.value) {
      return;
    }
    this.isMidSOS = true;
    this.taps.next();
    try {
      await (this.shouldShowSos ? this.raiseEmergency() : this.requestTalk());
    } finally {
      this.isMidSOS = false;
    }
  }

  private async raiseEmergency(): Promise<void> {
    this.logger.info('onSOSBtn', 'Driver pressed the emergency button');
    const config = this.driverConfig.value?.sosButtonConfig;
    if (!config?.askToConfirmEmergency || (await this.isEmergency(config))) {
      await this.sendEmergency();
    } else {
      this.logger.info('onSOSBtn', 'Driver cancelled Emergency!');
    }
  }

  /** A driver who cannot answer any more is in an emergency, if the fleet says after how long. */
  private async isEmergency({
    emergencyBtnQuestion,
    emergencyBtnQuestionTimeoutSec: seconds,
  }: SosButtonConfig): Promise<boolean> {
    const question = emergencyBtnQuestion ? { text: emergencyBtnQuestion } : 'sosBtn.areYouSure';
    if (seconds <= 0) {
      return (await this.ask(question)) === 'confirm';
    }
    const end = this.clock.now() + seconds * 1000;
    const silence = this.timers.createTimer(seconds * 1000, false).pipe(share());
    const role = await firstValue(
      race(silence.pipe(map(() => 'confirm')), from(this.ask(question, silence))),
    );
    if (role === 'job-offer') {
      // The question had to make room, and nobody has answered it. The next tap asks again.
      this.timers
        .createTimer(Math.max(end - this.clock.now(), 1), false)
        .pipe(takeUntil(this.taps))
        .subscribe(() => void this.sendEmergency());
    }
    return role === 'confirm';
  }

  private async requestTalk(): Promise<void> {
    if ((await this.ask('sosBtn.requestToTalk')) === 'confirm') {
      this.logger.info('sendSOSMsg', 'Driver confimed request to talk');
      await this.send(() => this.sendRTTMsg(), 'Request to talk');
    }
  }

  private async sendEmergency(): Promise<void> {
    this.logger.info('sendSOSMsg', 'Driver confimed Emergency!');
    if (await this.send(() => this.sendSOSMsg(), 'Emergency Message')) {
      void this.sounds.play('genericAlert');
    }
  }

  private async send(send: () => Promise<void>, name: string): Promise<boolean> {
    try {
      await send();
      this.logger.info('sendSOSMsg', `Sent ${name}!`);
      return true;
    } catch (error) {
      this.logger.warn('sendSOSMsg', `Failed to send ${name}!`, error);
      // The next tap need not wait for it.
      void this.errors.showToast(ErrorCode.MESSAGE_NOT_SENT);
      return false;
    }
  }

  private async ask(message: AlertText, until?: Observable<unknown>): Promise<string | undefined> {
    const { role } = await this.alerts.ask({
      message,
      buttons: [
        { text: 'common.no', role: 'cancel' },
        { text: 'common.yes', role: 'confirm' },
      ],
      closesOnJobOffer: true,
      isUrgent: true,
      until,
    });
    return role;
  }
}
