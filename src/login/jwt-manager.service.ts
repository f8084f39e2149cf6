import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import {
  BehaviorSubject,
  combineLatest,
  distinctUntilChanged,
  EMPTY,
  first,
  map,
  merge,
  Observable,
  of,
  startWith,
  switchMap,
  tap,
  timer,
} from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DEFAULT_JWT_EXPIRY_PADDING } from '../app/state/device-preferences';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isOnJob } from '../app/state/driver-state';
import type { StoredUser } from '../app/state/stored-records';
import type { HandledError, UnhandledError } from '../backoffice/errors';
import { LoggingService } from '../logging/logging.service';
import { SignOnControl } from '../signon/sign-on-control';
import { firstValue } from '../ui/streams';
import { AttentionCall } from './attention-call';
import { LoginService } from './login.service';
import { tokenExpiry } from './model/token-expiry';

interface PromptTexts {
  readonly title: string;
  readonly message: string;
  readonly buttons: readonly [logout: string, confirm: string];
}

/**
 * How long the next job may take to show, in milliseconds: an accepted offer is none until the server has answered the
 * second attempt, and an accepted follow-on job is offered once the last one has ended.
 */
const respite = 25_000;

/**
 * Lets a shift outlast its login: shortly before the session's token expires it asks for the password again, once the
 * driver is free for that.
 */
@Injectable({ providedIn: 'root' })
export class JwtManagerService {
  private readonly logger = inject(LoggingService).getLogger('JwtManagerService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly loginService = inject(LoginService);
  private readonly signOnControl = inject(SignOnControl);
  private readonly attentionCall = inject(AttentionCall);
  private readonly translate = inject(TranslateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly destroyed = inject(DestroyRef);

  private readonly isDriverFree = new BehaviorSubject(true);

  onReady(): void {
    this.watchDriver().pipe(takeUntilDestroyed(this.destroyed)).subscribe(this.isDriverFree);

    const padding = this.deviceStore.devicePreferences.pipe(
      map((preferences) => preferences?.jwtExpiryPadding ?? DEFAULT_JWT_EXPIRY_PADDING),
      distinctUntilChanged(),
    );
    const expiry = this.appState.session.pipe(
      map((session) => session?.jwt ?? null),
      distinctUntilChanged(),
      map(tokenExpiry),
    );
    combineLatest([expiry, padding])
      .pipe(
        // A new token ends the timers of the last one, and a prompt that still waits for the driver to be free.
        switchMap(([expiry, padding]) =>
          expiry === null
            ? EMPTY
            : merge(
                this.whenFreeAfter(expiry - padding * 1000).pipe(
                  tap(() => void this.onJWTExpired(this.appState.isSignedOn.value)),
                ),
                // Without a token the app takes the driver for logged out, who has to get through the job first.
                this.whenFreeAfter(expiry).pipe(tap(() => this.appState.setSession({ jwt: null }))),
              ),
        ),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe();
  }

  private whenFreeAfter(time: number): Observable<unknown> {
    return atTime(time).pipe(
      switchMap(() => this.isDriverFree),
      first((isFree) => isFree),
    );
  }

  /** Whether the driver neither has an offer to answer nor a job, now or next, so that a sign-off costs nothing. */
  private watchDriver(): Observable<boolean> {
    return combineLatest([this.appState.isOnJobOffer, this.appState.driverStatus]).pipe(
      map(([offer, status]) => !offer && !isOnJob(status)),
      distinctUntilChanged(),
      switchMap((isFree, changes) =>
        isFree && changes > 0
          ? timer(respite).pipe(
              map(() => true),
              startWith(false),
            )
          : of(isFree),
      ),
    );
  }

  /** Signs off, because the dispatch server knows the driver by the old token, and asks for the password. */
  private async onJWTExpired(wasSignedOn: boolean): Promise<void> {
    if (wasSignedOn) {
      this.logger.info('onJWTExpired', 'signing off');
      await this.signOnControl
        .signOff()
        .catch((error: unknown) =>
          this.logger.error('onJWTExpired', 'asking for the password all the same', error),
        );
    }
    const user = this.loginService.user.value;
    await (user?.id ? this.askForPassword(user, wasSignedOn) : this.loginService.logout(true));
  }

  private async askForPassword(user: StoredUser, wasSignedOn: boolean): Promise<void> {
    const { title, message, buttons } = (await firstValue(
      this.translate.get('login.jwtExpiryAlert'),
    )) as PromptTexts;
    const [logout, confirm] = buttons.map((text) => ({ text }));
    // The alert itself appears when the app is on the screen.
    void this.attentionCall.callForAttention(title, message);
    const { rememberUserPassword, storedPassword } = this.deviceStore;

    const alert = await this.alerts.show({
      header: { text: title },
      subHeader: { text: message },
      mustAnswer: true,
      inputs: [
        {
          name: 'password',
          type: 'password',
          placeholder: 'login.jwtExpiryAlert.passwordPlaceholder',
          value: (rememberUserPassword.value && storedPassword.value) || '',
        },
      ],
      buttons: [
        { text: logout, handler: () => this.loginService.logout(true) },
        {
          text: confirm,
          handler: async ({ password }) => {
            alert.setMessage('login.loginLoader');
            try {
              await this.onLogin(user, password, wasSignedOn);
              return true;
            } catch (failure) {
              alert.setMessage({ text: await this.reasonOf(failure) });
              return false;
            }
          },
        },
      ],
    });
  }

  private async onLogin(user: StoredUser, password: string, wasSignedOn: boolean): Promise<void> {
    const fleetId = this.appState.session.value?.fleet?.fleetID;
    await firstValue(this.loginService.login(user, password, fleetId));
    if (wasSignedOn) {
      await firstValue(this.signOnControl.signOn()).catch((error: unknown) => this.showSignOnFailure(error));
    }
  }

  /** The login stands, so the password is not asked for again: the driver can sign on from the home page. */
  private async showSignOnFailure(failure: unknown): Promise<void> {
    const text = failure instanceof Error ? failure.message : await this.reasonOf(failure);
    await this.alerts.show({ message: { text } });
  }

  private reasonOf(failure: unknown): Promise<string> {
    const { translatableMessage } = failure as Partial<HandledError | UnhandledError>;
    return firstValue(translatableMessage ?? (this.translate.get('error.generic') as Observable<string>));
  }
}

/**
 * Once at that time, or at once when it has passed. A timer stands still while the phone sleeps, and none runs for a
 * month: so the clock is looked at again every minute.
 */
function atTime(time: number): Observable<unknown> {
  const minute = 60_000;
  return timer(0, minute).pipe(
    first(() => time - Date.now() <= minute),
    switchMap(() => timer(Math.max(time - Date.now(), 0))),
  );
}
