/*
 * Asks for the password, sends the request to delete the account and, when that succeeds, leads
 * the driver out of the app. The way out has a fixed order: the sheet closes, a running job is
 * waited for, an alert tells that the account is gone, and then the driver is logged out. Beside
 * this, two handlers on the password field share a flag, so that the first edit after leaving the
 * field starts a new password.
 */
import { Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';
import { filter, merge } from 'rxjs';

import { FormPageBase } from '../app/forms/form-page-base';
import { AppStateService } from '../app/state/app-state.service';
import { DriverManagementService, DriverManagementVerb } from '../backoffice/driver-management.service';
import { mapHandledError } from '../backoffice/map-handled-error';
import { LoggingService } from '../logging/logging.service';
import { LoginService } from '../login/login.service';
import { Analytics } from '../platform/analytics';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { InputFieldComponent } from '../ui/input-field.component';
import { firstValue } from '../ui/streams';

/** Deletes the driver's account, for which it asks for the password. */
@Component({
  selector: 'app-delete-account-modal',
  imports: [ButtonFooterComponent, InputFieldComponent, IonButton, ReactiveFormsModule, TranslatePipe],
  template: `
    <h2>{{ 'deleteAccount.modal.header' | translate }}</h2>
    <p>{{ 'deleteAccount.modal.body' | translate }}</p>
    <p>{{ 'deleteAccount.modal.confirmPW' | translate }}</p>
    <form [formGroup]="form" (ngSubmit)="confirm()">
      <input-field
        #field
        controlName="password"
        type="password"
        autocomplete="current-password"
        [showHidePasswordIcon]="true"
        [placeholder]="'login.placeholder.password' | translate"
        (focusout)="onLeave($event)"
        (beforeinput)="onEdit()"
      />
      @if (error(); as error) {
        <p class="hint" role="alert">{{ error }}</p>
      }
      <button-footer>
        <ion-button type="submit" expand="block" size="large" color="danger" [disabled]="!isFormValid()">{{
          'deleteAccount.modal.header' | translate
        }}</ion-button>
        <ion-button type="button" expand="block" color="secondary" (click)="dialog.dismiss()">{{
          'common.cancel' | translate
        }}</ion-button>
      </button-footer>
    </form>
  `,
  styleUrls: ['../ui/sheet.css', '../ui/hint.css'],
  styles: `
    p {
      margin: 0 var(--app-space-4) var(--app-space-4);
    }

    form {
      text-align: start;
    }

    input-field {
      margin-inline: var(--app-space-4);
    }

    .hint {
      padding-inline: var(--app-space-4);
    }
  `,
})
export class DeleteAccountModalComponent extends FormPageBase {
  override readonly form = new FormGroup({
    password: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.minLength(6)],
    }),
  });

  protected override readonly logger = inject(LoggingService).getLogger('DeleteAccountModalComponent');
  /**
   * The sheet this component is shown in. Both the cancel button and a successful deletion close
   * it through this token.
   */
  protected readonly dialog = inject(IonModalToken);
  private readonly driverManagement = inject(DriverManagementService);
  private readonly loginService = inject(LoginService);
  private readonly appState = inject(AppStateService);
  private readonly analytics = inject(Analytics);

  /** What is typed next takes the place of the password: it cannot be read, so nobody corrects a part of it. */
  private isToBeReplaced = false;

  protected confirm(): Promise<void> {
    // The password is read at the moment of submitting and put into a request made for this
    // attempt, so another attempt sends what is in the field by then.
    const { password } = this.form.getRawValue();
    const request = this.driverManagement
      .post(DriverManagementVerb.DRIVER_DELETE, { password })
      .pipe(mapHandledError());
    return this.onConfirm(() => request, { onSuccess: () => this.logOut() });
  }

  /**
   * The listener sits on the whole input-field, so currentTarget is that element and relatedTarget
   * is whatever gets the focus. If nothing gets it, relatedTarget is null, contains(null) is
   * false, and the field counts as left.
   */
  protected onLeave({ currentTarget, relatedTarget }: FocusEvent): void {
    // The button that shows the password is part of the field.
    this.isToBeReplaced = !(currentTarget as Element).contains(relatedTarget as Node | null);
  }

  protected onEdit(): void {
    // beforeinput comes before the browser changes the text, so emptying the field here leaves
    // just the new input. After 'driver1' and a visit elsewhere, typing 'x' gives 'x' and not
    // 'driver1x'. Taking the flag back first lets the following characters add up as usual.
    if (this.isToBeReplaced) {
      this.isToBeReplaced = false;
      this.form.controls.password.setValue('');
    }
  }

  /** The account is gone, so there is no way but out, whatever closes the alert. */
  private async logOut(): Promise<void> {
    this.analytics.trackEvent('DriverDelete');
    // The sheet goes first, so it does not cover the app while a job is still being driven.
    await this.dialog.dismiss();
    // A job that came while the driver waited is driven to its end first.
    const { isOnJobOffer, driverStatus } = this.appState;
    // The two streams merely prompt another look at isEngaged, and their own values are ignored.
    // The wait ends with the first emission at which the driver is not engaged.
    await firstValue(merge(isOnJobOffer, driverStatus).pipe(filter(() => !this.appState.isEngaged)));
    // The answer is not looked at: even an alert closed by its backdrop is followed by the logout.
    await this.alerts.ask({
      header: 'deleteAccount.accountDeleted.header',
      message: 'deleteAccount.accountDeleted.message',
      mustAnswer: true,
    });
    await this.loginService.logout(true);
  }
}
