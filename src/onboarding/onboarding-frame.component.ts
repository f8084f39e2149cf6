import { Component, inject, input, output } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../app/routing/app-route';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { CardPageTemplateComponent } from '../ui/card-page-template.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';

/** The page of one onboarding task: its heading with the way back to the list, and the button that sends it. */
@Component({
  selector: 'app-onboarding-frame',
  imports: [
    ButtonFooterComponent,
    CardPageTemplateComponent,
    ConstrainWidthDirective,
    IonContent,
    IonFooter,
    SvgIconComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  template: `
    <ion-content>
      <app-card-page-template>
        <header pageHeader>
          <h1>{{ heading() | translate }}</h1>
          <button type="button" [attr.aria-label]="'common.close' | translate" (click)="close()">
            <svg-icon name="close-circle" size="large" />
          </button>
        </header>
        <div pagebody constrain-width><ng-content /></div>
      </app-card-page-template>
    </ion-content>
    @if (hasAction()) {
      <ion-footer>
        <button-footer>
          <tolvex-button
            type="submit"
            buttonStyle="dark"
            buttonSize="large"
            [disableBtn]="!canSubmit()"
            (click)="submitted.emit()"
          >
            {{ 'common.complete' | translate }}
          </tolvex-button>
        </button-footer>
      </ion-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }

    header {
      display: flex;
      align-items: center;
      gap: var(--app-space-3);
    }

    h1 {
      flex: 1;
      min-width: 0;
      margin: 0;
      font-size: var(--app-text-xl);
      font-weight: 700;
      line-height: 1.2;
    }

    button {
      flex: none;
      width: var(--app-touch);
      height: var(--app-touch);
      margin-inline-end: calc(-1 * var(--app-space-2));
      padding: 0;
      border-radius: 50%;
      background: none;
      color: inherit;
    }

    [pagebody] {
      width: 100%;
      padding-block-end: var(--app-space-4);
    }

    button-footer {
      padding-block: var(--app-space-1);
    }
  `,
})
export class OnboardingFrameComponent {
  /** The key of its text. */
  readonly heading = input.required<string>();
  readonly hasAction = input(true);
  readonly canSubmit = input(false);
  /** On an unfinished form too, which then says what is missing. */
  readonly submitted = output();

  private readonly navigation = inject(NavController);

  protected close(): void {
    void this.navigation.navigateBack(AppRoute.NewUiOnboardingOverview);
  }
}
