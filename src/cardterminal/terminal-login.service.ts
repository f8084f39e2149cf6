import { inject, Injectable, signal } from '@angular/core';

import { BluetoothPermissionService } from '../app/device/bluetooth-permission.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { JobConfig } from '../jobs/model/job-config';
import { LoggingService } from '../logging/logging.service';
import { SumupTerminal } from '../platform/sumup-terminal';
import { answerOf } from './answer-of';
import { nameOf, SumupErrorCode, toTerminalError } from './model/terminal-error';

/** Gets the card terminal ready to take money for the fleet. Of what opens it, nothing is logged or stored. */
@Injectable({ providedIn: 'root' })
export class TerminalLoginService {
  private readonly logger = inject(LoggingService).getLogger('TerminalLoginService');
  private readonly terminal = inject(SumupTerminal);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly permission = inject(BluetoothPermissionService);

  private token?: string;
  private readonly fetching = signal(false);
  readonly isFetchingToken = this.fetching.asReadonly();

  /** Opens the terminal and its records, until it is forgotten. */
  async accessToken(): Promise<string> {
    if (this.token === undefined) {
      this.fetching.set(true);
      try {
        this.token = (await this.fetchToken()).accessToken;
      } finally {
        this.fetching.set(false);
      }
    }
    return this.token;
  }

  forgetToken(): void {
    this.token = undefined;
  }

  async setUp(): Promise<void> {
    const key = this.credentials?.affiliateKey;
    await answerOf(this.terminal.setupWithAPIKey(key));
    const fleet = this.appState.session.value?.fleet?.fleetID;
    const merchant = `${key ?? ''}|${fleet ?? ''}`;
    await this.leaveOtherMerchant(fleet === undefined ? undefined : merchant);
    await answerOf(this.terminal.login(await this.accessToken()));
    if (fleet !== undefined) {
      this.deviceStore.setSumupMerchantFingerprint(await digest(merchant));
    }
    if (!(await answerOf(this.permission.hasRequiredPermissions()))) {
      throw SumupErrorCode.PERMISSION_DENIED;
    }
    await answerOf(this.terminal.prepareTerminal());
    this.logger.info('setUp', 'The card terminal is ready');
  }

  /** Whether the terminal has lost its login; one that doesn't say has not. */
  async hasExpired(): Promise<boolean> {
    return answerOf(this.terminal.isLoggedIn()).then(
      (isLoggedIn) => !isLoggedIn,
      () => false,
    );
  }

  /** Fails when the terminal may be logged in still. */
  async logOut(): Promise<void> {
    await answerOf(this.terminal.logout()).catch((failure: unknown) => {
      if (toTerminalError(failure).code !== SumupErrorCode.NOT_LOGGED_IN) {
        throw failure;
      }
    });
  }

  private get credentials(): Partial<JobConfig['sumupReaderDetails']> | undefined {
    return this.appState.driverConfig.value?.jobConfig.sumupReaderDetails;
  }

  private fetchToken(): Promise<{ accessToken: string }> {
    const { clientId, clientSecret, refreshToken } = this.credentials ?? {};
    return clientId || clientSecret || refreshToken
      ? answerOf(this.terminal.getToken({ clientId, clientSecret, refreshToken }))
      : this.jobUpdates.authTokenFromVEXO();
  }

  /** The money would go to the fleet that the terminal was last used for. */
  private async leaveOtherMerchant(merchant: string | undefined): Promise<void> {
    const last = this.deviceStore.sumupMerchantFingerprint.value;
    if (merchant !== undefined && (last === merchant || last === (await digest(merchant)))) {
      return;
    }
    await this.logOut()
      .catch(() => this.logOut())
      .catch((error: unknown) => this.logger.error('leaveOtherMerchant', nameOf(error)));
  }
}

/** As small hexadecimal digits: the key itself is not for the phone's plain storage. */
async function digest(text: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
