import { Component, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { ButtonFooterComponent } from '../ui/button-footer.component';
import { CacheOption } from './model/cache-option';

const all = Object.values(CacheOption);

/** Asks which of the stored items to clear. */
@Component({
  selector: 'app-cache-options',
  imports: [
    ButtonFooterComponent,
    IonButton,
    IonHeader,
    IonItem,
    IonList,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  template: `
    <ion-header>
      <ion-toolbar color="secondary-header">
        <ion-title>{{ 'settings.developerOptions.clearCache' | translate }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <div class="picks">
      <ion-button fill="clear" (click)="selectAll()">{{
        'settings.developerOptions.caches.all' | translate
      }}</ion-button>
      <ion-button fill="clear" (click)="selectNone()">{{
        'settings.developerOptions.caches.none' | translate
      }}</ion-button>
    </div>
    <ion-list>
      @for (option of rows; track option) {
        <ion-item>
          <ion-toggle [checked]="options().has(option)" (ionChange)="select(option, $event.detail.checked)">{{
            'settings.developerOptions.caches.' + option | translate
          }}</ion-toggle>
        </ion-item>
      }
    </ion-list>
    <button-footer>
      <ion-button expand="block" size="large" (click)="onComplete()">{{
        'common.confirm' | translate
      }}</ion-button>
    </button-footer>
  `,
  styles: `
    .picks {
      display: flex;
      justify-content: space-evenly;
    }
  `,
})
export class CacheOptionsComponent {
  /** Closes the popover with what is to be cleared. */
  readonly dismiss = input.required<(options: CacheOption[]) => void>();

  protected readonly rows = [...all].sort();
  protected readonly options = signal<ReadonlySet<CacheOption>>(new Set());

  protected selectAll(): void {
    this.options.set(new Set(all));
  }

  protected selectNone(): void {
    this.options.set(new Set());
  }

  protected select(option: CacheOption, isOn: boolean): void {
    this.options.update(
      (options) => new Set(all.filter((one) => (one === option ? isOn : options.has(one)))),
    );
  }

  protected onComplete(): void {
    this.dismiss()(all.filter((option) => this.options().has(option)));
  }
}
