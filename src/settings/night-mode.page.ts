/*
 * Offers the night mode preferences as a list and applies the one chosen. NightModeService holds
 * the current choice, and the page reads it from there and keeps no copy. A tap goes two ways: to
 * the service for the look and to the device store for later starts.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslateService } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { ChoiceListComponent } from './choice-list.component';
import { NightModePreference } from './model/night-mode-preference';
import { nightModeTexts } from './night-mode-texts';
import { NightModeService } from './night-mode.service';

/** The driver chooses when the app is dark, and sees it at once. */
@Component({
  selector: 'app-night-mode',
  imports: [ChoiceListComponent, CommonHeaderComponent, ConstrainWidthDirective, IonContent],
  template: `
    <app-header color="secondary-header" title="settings.nightMode.title" [defaultBackRoute]="settings" />
    <ion-content>
      <div constrain-width>
        <app-choice-list
          [choices]="choices"
          [chosen]="selectedValue"
          (choose)="setNightModePreference($event)"
        />
      </div>
    </ion-content>
  `,
})
export class NightModePage {
  private readonly nightMode = inject(NightModeService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly translate = inject(TranslateService);

  protected readonly settings = AppRoute.Settings;
  /**
   * Object.values gives the members of this string enum in the order they are declared, which is
   * thus the order of the rows. The texts are translated once, when the page is created, so a
   * later change of language does not alter them.
   */
  protected readonly choices = Object.values(NightModePreference).map((value) => ({
    value,
    text: this.translate.instant(nightModeTexts[value]) as string,
  }));

  protected get selectedValue(): NightModePreference {
    return this.nightMode.currentStyle;
  }

  protected setNightModePreference(theme: NightModePreference): void {
    // Both steps are needed: the assignment changes the look now, and the store keeps the choice
    // for the service's onReady to find at the next start.
    this.nightMode.currentStyle = theme;
    this.deviceStore.setDevicePreferences({ theme });
  }
}
