import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CardPageTemplateComponent } from '../ui/card-page-template.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';

/** The frame of a login page: fields and the like stand above its buttons, a `footer` at the foot of the screen. */
@Component({
  selector: 'app-login-card',
  imports: [CardPageTemplateComponent, TolvexButtonComponent, TranslatePipe],
  template: `
    <app-card-page-template>
      <header pageHeader>
        <img class="day" src="assets/logo.png" alt="" loading="lazy" />
        <img class="night" src="assets/logo_dark.png" alt="" loading="lazy" />
        <h1>{{ welcome() }}</h1>
      </header>
      <div pagebody>
        <ng-content />
        <tolvex-button
          type="submit"
          buttonStyle="dark"
          buttonSize="large"
          [disableBtn]="!isFormValid()"
          (click)="loginTapped.emit()"
        >
          {{ 'login.login' | translate }}
        </tolvex-button>
        <button type="button" class="link" (click)="forgotPasswordTapped.emit()">
          {{ 'login.forgotPassword' | translate }}
        </button>
        <ng-content select="footer" />
      </div>
    </app-card-page-template>
  `,
  styleUrls: ['./login-form.css', './login-card.component.css'],
})
export class LoginCardComponent {
  /** The ready text. */
  readonly welcome = input.required<string>();
  readonly isFormValid = input.required<boolean>();
  /** On an unfinished form too, which then says what is missing. */
  readonly loginTapped = output();
  readonly forgotPasswordTapped = output();
}
