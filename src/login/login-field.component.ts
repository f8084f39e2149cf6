import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { InputFieldComponent } from '../ui/input-field.component';
import { SvgIconComponent } from '../ui/svg-icon.component';

const fields = {
  user: { type: 'tel', autocomplete: 'username', icon: 'mobile', hint: 'login.userHint' },
  password: {
    type: 'password',
    autocomplete: 'current-password',
    icon: 'password',
    hint: 'login.passwordHint',
  },
};

/** The phone number or the password, and under it what that has to be like. */
@Component({
  selector: 'app-login-field',
  imports: [InputFieldComponent, SvgIconComponent, TranslatePipe],
  template: `
    <input-field
      [controlName]="name()"
      [type]="field().type"
      [autocomplete]="field().autocomplete"
      [placeholder]="placeholder() | translate"
      [showHidePasswordIcon]="name() === 'password' && !isRemembered()"
    >
      <svg-icon [name]="field().icon" />
    </input-field>
    @if (isMissing()) {
      <p class="hint" role="alert">{{ field().hint | translate }}</p>
    }
  `,
  styleUrl: '../ui/hint.css',
})
export class LoginFieldComponent {
  /** Of the control in the enclosing form. */
  readonly name = input.required<keyof typeof fields>();
  /** The key of its text. */
  readonly placeholder = input.required<string>();
  /** Nobody who finds the phone may read a password that it remembers. */
  readonly isRemembered = input(false);
  readonly isMissing = input.required<boolean>();

  protected readonly field = computed(() => fields[this.name()]);
}
