/*
 * Sets the text size of the app with a slider of five steps. The steps 0 to 4 are the values of
 * FontSize, so the slider's number serves as the size without conversion. Each move goes to a
 * local signal, which drives the label, and to FontSizeService, which resizes the root element,
 * stores the size and tells its subscribers.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonRange } from '@ionic/angular/ion-range';
import { TranslatePipe } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { FontSizeService } from './font-size.service';
import { FontSize } from './model/font-size';

/** The driver chooses the size of the app's text, and sees it at once. */
@Component({
  selector: 'app-font-size',
  imports: [CommonHeaderComponent, ConstrainWidthDirective, IonContent, IonFooter, IonRange, TranslatePipe],
  template: `
    <app-header color="secondary-header" title="settings.fontSize.title" [defaultBackRoute]="settings" />
    <ion-content class="ion-padding">
      <div constrain-width>
        <p>{{ 'settings.fontSize.description' | translate }}</p>
        <strong aria-live="polite">{{ 'settings.fontSize.sizes.' + fontSizeLabel() | translate }}</strong>
      </div>
    </ion-content>
    <!-- Under the text that grows, where it keeps its place under the finger. -->
    <ion-footer>
      <div class="slider" constrain-width>
        <ion-range
          mode="ios"
          [min]="0"
          [max]="4"
          [step]="1"
          [snaps]="true"
          [ticks]="true"
          [value]="fontSize()"
          [attr.aria-label]="'settings.fontSize.title' | translate"
          (ionInput)="fontSizeChanged($event.detail.value)"
        >
          <span slot="start" class="small" aria-hidden="true">A</span>
          <span slot="end" class="large" aria-hidden="true">A</span>
        </ion-range>
      </div>
    </ion-footer>
  `,
  styles: `
    p {
      margin: 0 0 var(--app-space-4);
    }

    strong {
      font-size: var(--app-text-xl);
    }

    .slider {
      padding: var(--app-space-4) var(--app-space-5)
        calc(var(--app-space-4) + var(--ion-safe-area-bottom, 0px));
    }

    ion-range {
      --bar-background: var(--app-outline);
      --knob-background: var(--ion-color-primary);
      min-height: var(--app-touch);
    }

    .small {
      font-size: 13px;
    }

    .large {
      font-size: 24px;
    }
  `,
})
export class FontSizePage {
  private readonly fontSizes = inject(FontSizeService);

  protected readonly settings = AppRoute.Settings;
  /**
   * A copy of the service's size from when the page was created. A size set elsewhere later does
   * not reach it.
   */
  protected readonly fontSize = signal(this.fontSizes.currentFontSize);
  /**
   * A numeric enum also maps values back to names: FontSize[2] is 'X_LARGE', which the template
   * turns into the key 'settings.fontSize.sizes.X_LARGE'. Renaming a member therefore needs a
   * matching change in the translations.
   */
  protected readonly fontSizeLabel = computed(() => FontSize[this.fontSize()]);

  /**
   * ionInput fires while the knob is being dragged, so the text grows under the finger and each
   * step passed is stored too. The cast holds because the range has a single knob and its min, max
   * and step allow just the whole numbers 0 to 4. Change those together with the enum.
   */
  protected fontSizeChanged(value: unknown): void {
    const size = value as FontSize;
    this.fontSize.set(size);
    this.fontSizes.setFontSize(size);
  }
}
