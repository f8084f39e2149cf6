/*
 * Shows tariff names as a list in a modal and marks the current one with a check. A tap closes the
 * modal with the tapped name as its data, and whoever opened it reads the choice from there.
 * Nothing is stored or changed here.
 */
import { Component, inject, input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';

/** The tariffs of a job, one of which the driver taps. */
@Component({
  selector: 'app-tariff-picker',
  imports: [IonItem, IonLabel, IonList, SvgIconComponent, TranslatePipe],
  template: `
    <h2>{{ 'tariffPicker.selectTariff' | translate }}</h2>
    <ion-list lines="full">
      @for (name of names(); track name) {
        <ion-item button [detail]="true" (click)="dialog.dismiss(name)">
          <ion-label>{{ name }}</ion-label>
          @if (name === current()) {
            <svg-icon slot="end" name="check" />
          }
        </ion-item>
      }
    </ion-list>
  `,
  styles: `
    :host {
      display: block;
      overflow: auto;
      max-height: 90dvh;
      background: var(--app-surface);
    }

    h2 {
      margin: 0;
      padding: var(--app-space-5) var(--app-space-4) var(--app-space-3);
      font-size: var(--app-text-l);
      font-weight: 700;
    }

    ion-list {
      padding-block: 0 calc(var(--app-space-4) + var(--ion-safe-area-bottom, 0px));
    }

    ion-item {
      --min-height: var(--app-action);
      font-size: var(--app-text-l);
    }
  `,
  host: { class: 'ion-content-scroll-host' },
})
export class TariffPickerComponent {
  /**
   * The names also identify the rows, so they should differ from each other. `current` is compared
   * exactly: a name in other spelling, or none, leaves the list without a check.
   */
  readonly names = input.required<readonly string[]>();
  /** The one that the job runs on. */
  readonly current = input<string>();

  /**
   * The modal that this component stands in. Closed in another way than by a tap, it carries no
   * name from here.
   */
  protected readonly dialog = inject(IonModalToken);
}
