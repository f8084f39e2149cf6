/*
 * Frames whatever a page places between its tags: the content lands in a body of limited width,
 * under a header with a logo for day and for night and a welcome that names the fleet. It holds no
 * form or state of its own.
 */
import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { Environment } from '../app/state/environment';
import { CardPageTemplateComponent } from '../ui/card-page-template.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';

/** The frame of the pages through which a driver comes into the one fleet of a build. */
@Component({
  selector: 'app-signup-card',
  imports: [CardPageTemplateComponent, ConstrainWidthDirective, TranslatePipe],
  template: `
    <app-card-page-template>
      <header pageHeader>
        <img class="day" src="assets/logo.png" alt="" loading="lazy" />
        <img class="night" src="assets/logo_dark.png" alt="" loading="lazy" />
        <h1>{{ 'signup.welcome' | translate }}<br />{{ 'signup.driverApp' | translate: { fleetName } }}</h1>
      </header>
      <div pagebody constrain-width><ng-content /></div>
    </app-card-page-template>
  `,
  styleUrls: ['../login/login-form.css', '../login/login-card.component.css'],
})
export class SignupCardComponent {
  /**
   * Handed to the translation as a parameter, so the text can place the name itself.
   */
  protected readonly fleetName = Environment.fleetName;
}
