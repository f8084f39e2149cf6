/*
 * Shows a list of choices, ticks the one that equals the chosen value and reports each tap. The
 * component keeps no choice itself: the tick moves only when the parent passes in a new chosen
 * value.
 */
import { Component, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { listLines, PlatformDirective } from './platform.directive';

/**
 * The value also identifies the row, so no two choices in a list may share one.
 */
export interface SettingChoice<T> {
  readonly value: T;
  /** In the driver's language. */
  readonly text: string;
}

/** Rows of which one holds. A tap on any of them chooses it, also on the one with the tick. */
@Component({
  selector: 'app-choice-list',
  imports: [IonItem, IonLabel, IonList, PlatformDirective, SvgIconComponent],
  template: `
    <ion-list [inset]="true" app-platform [platformAttributes]="lines">
      @for (choice of choices(); track choice.value) {
        <ion-item
          button
          [detail]="false"
          [attr.aria-current]="choice.value === chosen()"
          (click)="choose.emit(choice.value)"
        >
          <ion-label>{{ choice.text }}</ion-label>
          @if (choice.value === chosen()) {
            <svg-icon slot="end" name="check" />
          }
        </ion-item>
      }
    </ion-list>
  `,
  styles: `
    svg-icon {
      color: var(--ion-color-success);
    }
  `,
})
export class ChoiceListComponent<T> {
  readonly choices = input.required<readonly SettingChoice<T>[]>();
  /**
   * Compared with ===, so an object has to be the same instance as in the choices. Without a match
   * no row has a tick.
   */
  readonly chosen = input<T | null>();
  readonly choose = output<T>();

  protected readonly lines = listLines;
}
