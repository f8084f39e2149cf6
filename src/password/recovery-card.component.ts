import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CardPageTemplateComponent } from '../ui/card-page-template.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';

/** The frame of a step to a new password in builds for one fleet: what is marked `footer` stands under its button. */
@Component({
  selector: 'app-recovery-card',
  imports: [CardPageTemplateComponent, ConstrainWidthDirective, TolvexButtonComponent, TranslatePipe],
  template: `
    <app-card-page-template>
      <div pagebody constrain-width>
        <p class="info">{{ info() }}</p>
        <ng-content />
        @if (error(); as error) {
          <p class="hint" role="alert">{{ error }}</p>
        }
        <footer>
          <tolvex-button
            type="submit"
            buttonStyle="dark"
            buttonSize="large"
            [disableBtn]="!isFormValid()"
            (click)="actionTapped.emit()"
          >
            {{ action() | translate }}
          </tolvex-button>
          <ng-content select="[footer]" />
        </footer>
      </div>
    </app-card-page-template>
  `,
  styleUrls: ['../login/login-form.css', '../login/login-card.component.css', '../ui/hint.css'],
  styles: `
    .info {
      margin-block-end: var(--app-space-5);
      font-size: var(--app-text-l);
      font-weight: 600;
      line-height: 1.3;
    }

    footer {
      margin-block: auto var(--app-space-2);
    }
  `,
})
export class RecoveryCardComponent {
  /** The ready text. */
  readonly info = input.required<string>();
  readonly error = input.required<unknown>();
  /** The key of its text. */
  readonly action = input.required<string>();
  readonly isFormValid = input.required<boolean>();
  /** On an unfinished form too, which then says what is missing. */
  readonly actionTapped = output();
}
