import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from './svg-icon.component';

/** Stands where a list or figures will, while they are on their way or when they did not come. */
@Component({
  selector: 'app-load-state',
  imports: [IonButton, IonSpinner, SvgIconComponent, TranslatePipe],
  template: `
    @if (hasFailed()) {
      <p role="alert">{{ text() | translate }}</p>
      <ion-button fill="outline" (click)="retry.emit()">
        <svg-icon slot="start" name="refresh" />{{ 'common.retry' | translate }}
      </ion-button>
    } @else {
      <ion-spinner />
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--app-space-5) var(--app-space-4);
      color: var(--app-muted);
      text-align: center;
    }
  `,
})
export class LoadStateComponent {
  readonly hasFailed = input.required<boolean>();
  /** The key of what is said of a failure. */
  readonly text = input('error.historyRetry');
  readonly retry = output();
}
