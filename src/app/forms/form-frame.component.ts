import { Component, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { TranslatePipe } from '@ngx-translate/core';

import { ButtonFooterComponent } from '../../ui/button-footer.component';
import { ConstrainWidthDirective } from '../../ui/constrain-width.directive';
import { TolvexButtonComponent } from '../../ui/tolvex-button.component';
import { CommonHeaderComponent } from '../header/common-header.component';

/**
 * A form page under the common header: its fields, and at the foot of the screen the button that sends them. What is
 * marked `footer` stands under that. The form goes around it, so that the return key finds the button.
 */
@Component({
  selector: 'app-form-frame',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    ConstrainWidthDirective,
    IonContent,
    IonFooter,
    IonProgressBar,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  template: `
    <app-header color="secondary-header" [title]="title()" [defaultBackRoute]="defaultBackRoute()" />
    @if (progress(); as progress) {
      <ion-progress-bar [value]="progress" />
    }
    <ion-content class="ion-padding">
      <div constrain-width>
        <ng-content />
      </div>
    </ion-content>
    @if (action(); as action) {
      <ion-footer class="beside">
        <button-footer>
          <tolvex-button
            type="submit"
            buttonStyle="dark"
            buttonSize="large"
            [disableBtn]="!isFormValid()"
            (click)="actionTapped.emit()"
          >
            {{ action | translate }}
          </tolvex-button>
          <ng-content select="[footer]" />
        </button-footer>
      </ion-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    /* Apart from the header, which has the colour of what is done. */
    ion-progress-bar {
      --background: var(--app-line);
      flex: none;
      grid-column: 1 / -1;
      width: auto;
      height: 6px;
      margin: var(--app-space-3) var(--app-space-4) var(--app-space-1);
      border-radius: 3px;
    }

    /* The buttons have a margin of their own. */
    button-footer {
      gap: 0;
    }
  `,
  // Written into a template as a plain attribute, the title's key would become a tooltip too.
  host: { '[attr.title]': 'null' },
})
export class FormFrameComponent {
  /** The key of its text, as that of the action. */
  readonly title = input.required<string>();
  readonly defaultBackRoute = input.required<string>();
  /** From 0 to 1, on a page that is one step of several. */
  readonly progress = input<number>();
  /** Without it there is no foot: what the page can send has buttons of its own. */
  readonly action = input<string>();
  readonly isFormValid = input.required<boolean>();
  /** On an unfinished form too, which then says what is missing. */
  readonly actionTapped = output();
}
