/*
 * Sends the driver's invite code to the server and then moves on, to the details step during a
 * registration or to the home page otherwise. A code in the page's address is filled in and
 * submitted at construction; typed codes take the same path through onConfirm and join. Whether a
 * registration is under way is read once, when the page is built, and decides title, progress and
 * next page. The last accepted code is remembered, so confirming it again only navigates.
 */
import { Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ownRegisterStage } from '../app/state/own-register-stage';
import { RegisterStep } from '../app/state/stored-records';
import { LoggingService } from '../logging/logging.service';
import { FormFieldComponent } from '../ui/form-field.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { firstValue } from '../ui/streams';
import { RegisterService } from './register.service';
import { RegistrationProgress } from './registration-progress';

/** Joins the fleet that has invited the driver: as a step of the registration, or later. */
@Component({
  selector: 'app-invite-code',
  imports: [
    FormFieldComponent,
    FormFrameComponent,
    ReactiveFormsModule,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  template: `
    <form [formGroup]="form">
      <app-form-frame
        [title]="isRegistering ? 'signup.headerTitle' : 'signup.invite.joinFleetHeader'"
        [defaultBackRoute]="loginRoute"
        [progress]="progress"
        action="common.confirm"
        [isFormValid]="isFormValid()"
        (actionTapped)="onConfirm()"
      >
        <p class="note">{{ 'signup.invite.inviteInfo' | translate }}</p>
        <app-form-field
          controlName="inviteCode"
          autocomplete="off"
          [maxlength]="10"
          [uppercase]="true"
          [placeholder]="'signup.invite.inviteLabel' | translate"
          hint="signup.invite.codeHint"
        />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
        }
        <tolvex-button footer buttonSize="large" (click)="onSkip()">
          {{ 'signup.invite.laterButton' | translate }}
        </tolvex-button>
      </app-form-frame>
    </form>
  `,
  styleUrls: ['../app/forms/form-page.css', '../ui/hint.css'],
})
export class InviteCodePage extends FormPageBase {
  override readonly form = new FormGroup({
    inviteCode: new FormControl('', {
      nonNullable: true,
      // A code may have the signs between Z and a.
      validators: [Validators.required, Validators.pattern('[A-z]{10}')],
    }),
  });

  protected override readonly logger = inject(LoggingService).getLogger('InviteCodePage');
  private readonly registration = inject(RegisterService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly navigation = inject(NavController);

  /**
   * Read once, after deviceStore is set and before progress uses it. The stage that join stores
   * later therefore doesn't change which page comes next.
   */
  protected readonly isRegistering = ownRegisterStage(this.deviceStore) !== null;
  protected readonly loginRoute = AppRoute.Login;
  protected readonly progress = this.isRegistering ? RegistrationProgress.Invite : undefined;
  /** The server takes a code once, and the driver may come back to the page. */
  private acceptedCode = '';

  constructor() {
    super();
    // The address tells it again to a driver who comes back.
    const inviteCode = inject(ActivatedRoute).snapshot.queryParamMap.get('code');
    // A missing or empty parameter leaves the form for the driver to fill in.
    if (inviteCode) {
      this.form.setValue({ inviteCode });
      // Works from here because the form, the services and acceptedCode are all set before the
      // constructor body goes on after super().
      void this.onConfirm();
    }
  }

  override onConfirm(): Promise<void> {
    return super.onConfirm(() => this.join(), { loadingMsg: 'signup.invite.sendingCodeLoader' });
  }

  /** A driver without a fleet can log in, and join one later. */
  onSkip(): void {
    void this.openNextPage();
  }

  private async join(): Promise<unknown> {
    // Upper case makes abcdefghij and ABCDEFGHIJ the same code in the comparison below.
    const inviteCode = this.form.getRawValue().inviteCode.toUpperCase();
    // A code that was accepted before counts as not refused and isn't sent again.
    const refusal =
      inviteCode === this.acceptedCode
        ? undefined
        : await firstValue(this.registration.sendInviteCode(inviteCode));
    if (!refusal) {
      // Set only on success, so a refused code goes to the server again at the next try.
      this.acceptedCode = inviteCode;
      if (this.isRegistering) {
        // Stored before the navigation, so the details page opens with its own step already
        // recorded.
        this.deviceStore.setRegisterStage({ step: RegisterStep.EDIT_DRIVER_DETAILS });
      }
      await this.openNextPage();
    }
    return refusal;
  }

  private openNextPage(): Promise<unknown> {
    // Details goes on top of this page, which leaves a way back; Home becomes the new root of the
    // navigation.
    return this.isRegistering
      ? this.navigation.navigateForward(AppRoute.Details)
      : this.navigation.navigateRoot(AppRoute.Home);
  }
}
