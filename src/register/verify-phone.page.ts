/*
 * Takes a code of four digits in four boxes, has it verified and then brings the driver into the
 * fleet. Each input event goes through onInput, which spreads the digits and moves the focus.
 * Submitting runs confirm(), which verifies, stores the next stage and then navigates. A flag
 * remembers an accepted code, so a later attempt starts behind that step.
 */
import { Component, ElementRef, inject, viewChildren } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { RegisterStep } from '../app/state/stored-records';
import { LoggingService } from '../logging/logging.service';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { CodeFormPageBase } from './code-form-page.base';
import { FleetJoinService } from './fleet-join.service';
import { ResendCodeComponent } from './resend-code.component';
import { SignupCardComponent } from './signup-card.component';

const digit = () => new FormControl('', { nonNullable: true, validators: [Validators.required] });

/** Confirms the phone number in builds for one fleet, and takes the driver into it. */
@Component({
  selector: 'app-verify-phone',
  imports: [
    IonContent,
    ReactiveFormsModule,
    ResendCodeComponent,
    SignupCardComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './verify-phone.page.html',
  styleUrls: ['../login/login-form.css', './verify-phone.page.css'],
})
export class VerifyPhonePage extends CodeFormPageBase {
  override readonly form = new FormGroup({ 0: digit(), 1: digit(), 2: digit(), 3: digit() });
  protected readonly validationFormArray = Object.values(this.form.controls);

  protected override readonly logger = inject(LoggingService).getLogger('PhoneConfirmPage');
  private readonly fleetJoin = inject(FleetJoinService);
  private readonly boxes = viewChildren<ElementRef<HTMLInputElement>>('box');

  /** The server takes a code once, and what follows it may fail. */
  private isVerified = false;

  /**
   * Two digits are allowed because a digit typed beside one that is already there is moved on by
   * onInput. Empty text gives false.
   */
  protected isInputValid(text: string): boolean {
    return /^\d{1,2}$/.test(text);
  }

  /**
   * Looks at the whole text of the box after each input. Setting a control by code fires no input
   * event, so the method does not call itself.
   */
  onInput(index: number): void {
    const boxes = this.validationFormArray;
    const text = boxes[index].value;
    if (/^\d{4}$/.test(text)) {
      // The phone fills in the whole code of the SMS at once.
      boxes.forEach((box, place) => box.setValue(text[place]));
      this.focus(3);
    } else if (/^\d\d$/.test(text)) {
      // With 78 in the first box, 7 stays and 8 goes into the second. In the last box there is no
      // next control, and the 8 is dropped.
      boxes[index].setValue(text[0]);
      boxes[index + 1]?.setValue(text[1]);
      this.focusBehindDigit(index + 1);
    } else if (/^\d$/.test(text)) {
      this.focus(index + 1);
    } else if (text) {
      boxes[index].setValue('');
    }
  }

  onKeyDown(event: KeyboardEvent, index: number): void {
    if (event.key === 'Backspace') {
      // The key must not reach the digit in the box before.
      event.preventDefault();
      // The default action is off, so the digit has to be removed here.
      this.validationFormArray[index].setValue('');
      this.focusBehindDigit(index - 1);
    } else if (event.key === 'Enter') {
      this.focus(index + 1);
    }
  }

  onCodeSubmitted(): Promise<void> {
    return this.onConfirm(() => this.confirm(), {
      loadingMsg: 'signup.phone.verifyPhoneCodeLoader',
      onError: async (failure) => this.alerts.show({ message: await this.getErrorReason(failure) }),
    });
  }

  /** What is typed next takes the place of the digit that stands there. */
  private focus(index: number): HTMLInputElement | undefined {
    // at(-1) would give the last box, so Backspace in the first box is held at 0. Behind the last
    // box at() finds nothing and the focus stays.
    const box = this.boxes().at(Math.max(index, 0))?.nativeElement;
    box?.focus();
    return box;
  }

  /** What is typed next goes into the box after it. */
  private focusBehindDigit(index: number): void {
    this.focus(index)?.setSelectionRange(1, 1);
  }

  /**
   * Gives the refusal when the code is not accepted, otherwise undefined.
   */
  private async confirm(): Promise<unknown> {
    if (!this.isVerified) {
      const code = this.validationFormArray.map(({ value }) => value).join('');
      const refusal = await this.verify(code);
      if (refusal) {
        return refusal;
      }
      this.isVerified = true;
    }
    const isForOneFleet = this.appState.isWhitelabelApp;
    // Stored before joining, so the stage is kept even if the join fails.
    this.deviceStore.setRegisterStage({
      userId: this.deviceStore.user.value?.id ?? null,
      step: isForOneFleet ? RegisterStep.ONBOARDING : RegisterStep.INVITE_FLEET,
    });
    // If join() reports no success, the page stays open and another tap tries the join again
    // without verifying.
    if (!isForOneFleet) {
      await this.navigation.navigateBack(AppRoute.Home);
    } else if (await this.fleetJoin.join()) {
      await this.navigation.navigateRoot([AppRoute.NewUiOnboardingOverview], {
        queryParamsHandling: 'preserve',
      });
    }
    return undefined;
  }
}
