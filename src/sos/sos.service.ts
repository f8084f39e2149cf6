import { inject, Injectable } from '@angular/core';
import { map, NEVER, Observable, race, share } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import { ErrorCode } from '../app/alerts/error-code';
import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppStateService } from '../app/state/app-state.service';
import type { SosButtonConfig } from '../dispatch/model/sos-button-config';
import { SendMode } from '../dispatch/socket/websocket.service';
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
  private readonly sounds = inject(AlertSoundService);
  private readonly timers = inject(NativeTimer);

  private isMidSOS = false;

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
    try {
      await (this.shouldShowSos ? this.raiseEmergency() : this.requestTalk());
    } finally {
      this.isMidSOS = false;
    }
  }

  private async raiseEmergency(): Promise<void> {
    this.logger.info('onSOSBtn', 'Driver pressed the emergency button');
    const config = this.driverConfig.value?.sosButtonConfig;
    const answer = config?.askToConfirmEmergency ? await this.askWhetherEmergency(config) : 'confirm';
    if (answer === 'confirm') {
      await this.sendEmergency();
    } else if (answer === 'silence') {
      // The driver may not be able to try again once the link is back; one who is need not wait for that.
      void this.sendEmergency(SendMode.QUEUE_UNTIL_SENT);
    } else {
      this.logger.info('onSOSBtn', 'Driver cancelled Emergency!');
    }
  }

  /** A driver who cannot answer any more is in an emergency, if the fleet says after how long. */
  private askWhetherEmergency({
    emergencyBtnQuestion,
    emergencyBtnQuestionTimeoutSec: seconds,
  }: SosButtonConfig): Promise<string | undefined> {
    const question = emergencyBtnQuestion ? { text: emergencyBtnQuestion } : 'sosBtn.areYouSure';
    const silence = seconds > 0 ? this.timers.createTimer(seconds * 1000, false).pipe(share()) : NEVER;
    return firstValue(race(silence.pipe(map(() => 'silence')), this.ask(question, silence)));
  }

  private async requestTalk(): Promise<void> {
    if ((await this.ask('sosBtn.requestToTalk')) === 'confirm') {
      this.logger.info('sendSOSMsg', 'Driver confimed request to talk');
      await this.send(() => this.sendRTTMsg(), 'Request to talk');
    }
  }

  private async sendEmergency(mode?: SendMode): Promise<void> {
    this.logger.info('sendSOSMsg', 'Driver confimed Emergency!');
    if (await this.send(() => this.sendSOSMsg(mode), 'Emergency Message')) {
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
      // The next tap need not wait for it. An offer must not take it away: the driver would count on help.
      const { message } = ErrorCode.MESSAGE_NOT_SENT;
      void this.alerts.toast({ message, color: 'danger', isUrgent: true });
      return false;
    }
  }

  private async ask(message: AlertText, until?: Observable<unknown>): Promise<string | undefined> {
    const { role } = await this.alerts.ask({
      message,
      buttons: [
        { text: 'common.no', role: 'cancel' },
        { text: 'common.yes', role: 'confirm', htmlAttributes: { 'data-confirm-help': '' } },
      ],
      mustAnswer: true,
      isUrgent: true,
      until,
    });
    return role;
  }
}
