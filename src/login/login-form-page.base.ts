import { computed, Directive, ElementRef, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import type { ViewWillEnter } from '@ionic/angular';
import { NavController } from '@ionic/angular/nav-controller';

import { AlertTexts } from '../app/alerts/alert-texts.service';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { StoredUser } from '../app/state/stored-records';
import { DriverManagementResult, FLEET_NAME } from '../backoffice/driver-management-result';
import { HandledError } from '../backoffice/errors';
import { LoggingService } from '../logging/logging.service';
import { PassCodeCheckerService } from '../platform/pass-code-checker.service';
import { firstValue } from '../ui/streams';
import { LoginService, NO_FLEET_ID } from './login.service';
import { phoneNumber, withoutSpaces } from './model/phone-number';

/**
 * What both login pages do: log in the account kept on this phone, or the one whose phone number the driver types, and
 * remember the password if asked to.
 *
 * The account and the remembered password are read when the page is shown. The login itself changes them, and the page
 * must not turn into another one while the driver still waits on it.
 */
@Directive()
export abstract class LoginFormPageBase extends FormPageBase implements ViewWillEnter {
  override readonly form = new FormGroup({
    user: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern(phoneNumber)],
    }),
    password: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.minLength(6)],
    }),
    rememberPwd: new FormControl(false, { nonNullable: true }),
  });

  protected override readonly logger = inject(LoggingService).getLogger('LoginPage');
  protected readonly loginService = inject(LoginService);
  protected readonly deviceStore = inject(DeviceStoreService);
  protected readonly passCodeChecker = inject(PassCodeCheckerService);
  protected readonly navigation = inject(NavController);
  protected readonly fleetName = inject(FLEET_NAME);
  private readonly texts = inject(AlertTexts);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  /** The account that the password is for; null while the driver types a phone number. */
  protected readonly user = signal<StoredUser | null>(null);
  protected readonly last4Digits = computed(() => {
    const phoneNo = this.user()?.phoneNo ?? '';
    return phoneNo.length >= 8 ? phoneNo.slice(-4) : '';
  });
  protected readonly lockdownDetails = toSignal(this.deviceStore.lockdownDetails, { requireSync: true });
  protected readonly isAppLockedDown = computed(() => !!this.lockdownDetails()?.fleetID);
  /** The remembered password, while the form holds it. */
  protected readonly storedPassword = signal<string | null>(null);
  protected readonly isUsingStoredPassword = computed(() => this.storedPassword() !== null);

  /** The driver has tapped Login on an unfinished form. */
  private readonly hasTried = signal(false);
  private keptUser: StoredUser | null = null;

  /** Which fleet to log in to; without one the server chooses. */
  protected abstract fleetToAskFor(): number | undefined;
  /** Leads a driver who has just logged in to the next page. */
  protected abstract openNextPage(user: StoredUser | string): Promise<unknown>;
  protected abstract readonly forgottenPasswordRoute: AppRoute;

  ionViewWillEnter(): void {
    const user = this.loginService.user.value;
    // Who has switched to another user and comes back from a further page finds what was typed.
    if (user?.id !== this.keptUser?.id) {
      this.keptUser = user;
      this.setUser(user?.id ? user : null);
    }
    void this.readStoredPassword();
  }

  /** A failure says why and leaves the form as it is. */
  async onLogin(): Promise<void> {
    this.hasTried.set(this.form.invalid);
    if (this.form.invalid) {
      this.element.nativeElement.querySelector<HTMLElement>('input.ng-invalid')?.focus();
    }
    await this.onConfirm(() => this.logIn(), {
      loadingMsg: 'login.loginLoader',
      customErrorButton: { text: 'login.forgotPassword', handler: () => this.forgotPasswordTapped() },
    });
  }

  /** Asks for a phone number in place of the kept account, which stays on the phone until another one logs in. */
  onSwitchUser(): void {
    this.setUser(null);
    this.deviceStore.setStoredPassword(null);
    this.deviceStore.setRememberUserPassword(null);
    this.storedPassword.set(null);
    this.form.patchValue({ password: '', rememberPwd: false });
  }

  forgotPasswordTapped(): void {
    void this.navigation.navigateForward(this.forgottenPasswordRoute);
  }

  /** Whether to say what a field asks for. Said any sooner, it would push a link away from under the finger. */
  protected isMissing(name: 'user' | 'password'): boolean {
    this.formEvents();
    return this.hasTried() && this.form.controls[name].invalid;
  }

  private setUser(user: StoredUser | null): void {
    this.user.set(user);
    const control = this.form.controls.user;
    if (user) {
      control.disable();
    } else {
      control.enable();
    }
  }

  private async readStoredPassword(): Promise<void> {
    const { rememberUserPassword, storedPassword } = this.deviceStore;
    const isRemembered = rememberUserPassword.value && storedPassword.value && !this.isAppLockedDown();
    const password =
      isRemembered && (await this.passCodeChecker.isPassCodeEnabled) ? storedPassword.value : null;
    if (password !== this.storedPassword()) {
      this.storedPassword.set(password);
      this.form.patchValue({ password: password ?? '', rememberPwd: password !== null });
    }
  }

  private async logIn(): Promise<void> {
    const { password, rememberPwd } = this.form.getRawValue();
    if (rememberPwd && !(await this.passCodeChecker.isPassCodeEnabled)) {
      throw this.texts.plain('login.rememberPwdSecurityReminder');
    }
    const user = this.user() ?? this.getFormattedFormUser();
    await this.startSession(user, password);

    // The next driver of a shared phone must not find a password.
    const isToRemember = rememberPwd && !this.isAppLockedDown();
    this.deviceStore.setStoredPassword(isToRemember ? password : null);
    this.deviceStore.setRememberUserPassword(isToRemember);
    await this.openNextPage(user);
  }

  private async startSession(user: StoredUser | string, password: string): Promise<void> {
    const fleetId = this.fleetToAskFor();
    const attempt = [
      typeof user === 'string' ? `loginId: ${user}` : `driverUserId: ${user.id}`,
      `fleetId: ${fleetId}`,
    ];
    this.logger.debug('onConfirm', ...attempt);
    try {
      await firstValue(this.loginService.login(user, password, fleetId));
    } catch (failure) {
      const { message, code, name } = failure as Partial<Error & HandledError>;
      this.logger.warn('onConfirm', 'Login Failed', ...attempt, message || code || name);
      if (!this.lockdownDetails()?.vehicleID || code !== DriverManagementResult.FLEET_NOT_LINKED) {
        throw failure;
      }
      // A driver who is new to the fleet of a shared phone joins it after the login.
      await firstValue(this.loginService.login(user, password, NO_FLEET_ID));
    }
  }

  /** The typed phone number without its spaces, as the field then shows it too. */
  private getFormattedFormUser(): string {
    const control = this.form.controls.user;
    control.setValue(withoutSpaces(control.value));
    return control.value;
  }
}
