/*
 * Shows a toggle for each kind of stored item and hands the picked ones to whoever opened the
 * dialog. The picks live in one signal holding a set, which the two buttons and the toggles
 * replace and the template reads back. Nothing is cleared here: confirming only dismisses the
 * dialog with the list.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { ButtonFooterComponent } from '../ui/button-footer.component';
import { CacheOption } from './model/cache-option';

/**
 * In the order in which CacheOption declares them, which is also the order of the result.
 */
const all = Object.values(CacheOption);

/** Asks which of the stored items to clear, and closes with them. */
@Component({
  selector: 'app-cache-options',
  imports: [ButtonFooterComponent, IonButton, IonItem, IonList, IonToggle, TranslatePipe],
  template: `
    <h2>{{ 'settings.developerOptions.clearCache' | translate }}</h2>
    <div class="picks">
      <ion-button fill="clear" (click)="selectAll()">{{
        'settings.developerOptions.caches.all' | translate
      }}</ion-button>
      <ion-button fill="clear" (click)="selectNone()">{{
        'settings.developerOptions.caches.none' | translate
      }}</ion-button>
    </div>
    <ion-list class="ion-content-scroll-host">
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
  styleUrls: ['../ui/sheet.css', '../ui/long-sheet.css'],
  styles: `
    .picks {
      display: flex;
      justify-content: space-evenly;
    }

    ion-list {
      flex: 1;
      min-height: 0;
      overflow-y: auto;
    }
  `,
})
export class CacheOptionsComponent {
  private readonly dialog = inject(IonModalToken);

  /**
   * Sorted as a copy, since sort() works in place and would change the shared order.
   */
  protected readonly rows = [...all].sort();
  protected readonly options = signal<ReadonlySet<CacheOption>>(new Set());

  protected selectAll(): void {
    this.options.set(new Set(all));
  }

  protected selectNone(): void {
    this.options.set(new Set());
  }

  protected select(option: CacheOption, isOn: boolean): void {
    // Builds a new set, because a signal takes the same set for no change. With A picked,
    // switching B on gives A and B; switching A off then leaves B. Repeating a switch changes
    // nothing in the picks.
    this.options.update(
      (options) => new Set(all.filter((one) => (one === option ? isOn : options.has(one)))),
    );
  }

  protected onComplete(): void {
    // The order does not depend on that of the taps. Without any pick the result is an empty list,
    // not undefined.
    void this.dialog.dismiss(all.filter((option) => this.options().has(option)));
  }
}
