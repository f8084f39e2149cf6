import { Component, computed, inject, signal } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import type { ViewWillLeave } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, first, map, Observable, of, retry, Subscription } from 'rxjs';

import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DriverManagementResult } from '../backoffice/driver-management-result';
import { HandledError } from '../backoffice/errors';
import type { Fleet } from '../backoffice/model/fleet';
import { retryWithDelays } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexCheckboxComponent } from '../ui/tolvex-checkbox.component';
import { LoginCardComponent } from './login-card.component';
import { LoginFieldComponent } from './login-field.component';
import { LoginFormPageBase } from './login-form-page.base';
import { NO_FLEET_ID } from './login.service';

/** The login of builds for all fleets, where the driver also chooses the fleet to work for. */
@Component({
  selector: 'app-login',
  imports: [
    IonContent,
    LoginCardComponent,
    LoginFieldComponent,
    ReactiveFormsModule,
    SvgIconComponent,
    TolvexCheckboxComponent,
    TranslatePipe,
  ],
  templateUrl: './login.page.html',
  styleUrls: ['./login-form.css', './login.page.css'],
})
export class LoginPage extends LoginFormPageBase implements ViewWillLeave {
  protected readonly isWhiteLabelApp = inject(AppStateService).isWhitelabelApp;
  protected override readonly forgottenPasswordRoute = AppRoute.ResetPassword;

  /** The fleets of the kept account, the last one used first; null until they are known. */
  protected readonly availableFleets = signal<readonly Fleet[] | null>(null);
  /** Null for a fleet that the driver is still to join. */
  protected readonly currentFleet = signal<Fleet | null>(null);
  protected readonly hasAvailableFleets = computed(() => !!this.availableFleets()?.length);

  private fleetList?: Subscription;

  override ionViewWillEnter(): void {
    super.ionViewWillEnter();
    if (this.user()) {
      this.fleetList = this.getFleets().subscribe((fleets) => {
        const chosen = this.currentFleet()?.fleetID;
        this.availableFleets.set(fleets);
        this.currentFleet.set(fleets.find(({ fleetID }) => fleetID === chosen) ?? fleets[0] ?? null);
      });
    }
  }

  ionViewWillLeave(): void {
    this.fleetList?.unsubscribe();
  }

  override onSwitchUser(): void {
    super.onSwitchUser();
    this.fleetList?.unsubscribe();
    this.availableFleets.set(null);
    this.currentFleet.set(null);
  }

  async onFleetTapped(): Promise<void> {
    const newFleet = { text: 'login.switchFleetsActionSheets.newFleetName', value: null };
    const fleets = this.availableFleets() ?? [];
    const chosen = await this.alerts.choose<Fleet | null>({
      header: 'login.switchFleetsActionSheets.header',
      choices: [
        newFleet,
        ...fleets.map((fleet) => ({ text: { text: fleet.fleetName }, value: fleet })),
      ].filter(({ value }) => value !== this.currentFleet()),
    });
    if (chosen !== undefined) {
      this.currentFleet.set(chosen);
    }
  }

  /** Ticked on a phone without a screen lock, the box says what it needs and loses its tick. */
  async setRememberPwd(): Promise<void> {
    const { rememberPwd } = this.form.controls;
    if (rememberPwd.value && !(await this.passCodeChecker.isPassCodeEnabled)) {
      await this.alerts.ask({ message: 'login.rememberPwdSecurityReminder' });
      rememberPwd.setValue(false);
    }
  }

  /** Asks for the password in place of the remembered one. */
  onChangePwd(): void {
    this.storedPassword.set(null);
    this.form.patchValue({ password: '', rememberPwd: false });
  }

  sharedDeviceTapped(): void {
    void this.navigation.navigateForward(AppRoute.Lockdown);
  }

  signUpTapped(): void {
    void this.navigation.navigateForward(AppRoute.Signup);
  }

  protected override fleetToAskFor(): number | undefined {
    // The login itself asks for the fleet that the phone is locked to.
    if (this.isAppLockedDown() || !this.availableFleets()) {
      return undefined;
    }
    return this.currentFleet()?.fleetID ?? NO_FLEET_ID;
  }

  protected override openNextPage(): Promise<unknown> {
    return this.navigation.navigateRoot(AppRoute.Home);
  }

  /** Asks until there is an answer: without the list the driver can still log in, to the fleet used last. */
  private getFleets(): Observable<readonly Fleet[]> {
    return this.loginService.availableFleets.pipe(
      map((fleets) => fleets ?? []),
      catchError((failure: HandledError) => {
        if (failure.code === DriverManagementResult.NO_FLEETS) {
          return of([]);
        }
        this.logger.error('getFleets', failure);
        throw failure;
      }),
      retry({
        delay: retryWithDelays(true, 1000, 2500, 5000, 10_000, 20_000, 30_000, 45_000, 60_000),
      }),
      first(),
    );
  }
}
