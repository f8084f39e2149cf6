/*
 * Lets the driver pick the navigation app and hands the pick to OpenMapService. The list starts
 * with one fixed row, and load adds the available apps and the stored choice as they arrive. A tap
 * may come before that, so the two paths share currentChoice under one rule: what the driver has
 * tapped wins.
 */
import { Component, ErrorHandler, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { NavigationApp } from '../jobcard/model/navigation-app';
import { OpenMapService } from '../navigation/open-map.service';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { ChoiceListComponent, SettingChoice } from './choice-list.component';

/** Which app leads the driver to a stop. */
@Component({
  selector: 'app-navigation-choice',
  imports: [ChoiceListComponent, CommonHeaderComponent, ConstrainWidthDirective, IonContent],
  template: `
    <app-header
      color="secondary-header"
      title="settings.navigationChoice.title"
      [defaultBackRoute]="settings"
    />
    <ion-content>
      <div constrain-width>
        <app-choice-list
          [choices]="availableApps()"
          [chosen]="currentChoice()"
          (choose)="setMapChoice($event)"
        />
      </div>
    </ion-content>
  `,
})
export class NavigationChoicePage {
  private readonly maps = inject(OpenMapService);
  private readonly errors = inject(ErrorHandler);

  protected readonly settings = AppRoute.Settings;
  /**
   * Null means neither loaded nor tapped yet; load relies on that to tell whether it may fill in
   * the stored choice.
   */
  protected readonly currentChoice = signal<NavigationApp | null>(null);
  /** The first row has the same name in every language, as the apps have. */
  protected readonly availableApps = signal<readonly SettingChoice<NavigationApp>[]>([
    { value: NavigationApp.ALWAYS_ASK, text: 'Always Ask' },
  ]);

  constructor() {
    // A constructor cannot wait for load, so a failure is passed to the ErrorHandler here. The
    // fixed row is there from the start and can still be chosen.
    this.load().catch((error: unknown) => this.errors.handleError(error));
  }

  protected setMapChoice(app: NavigationApp): void {
    this.currentChoice.set(app);
    this.maps.setMapChoice(app);
  }

  private async load(): Promise<void> {
    const choice = await this.maps.getMapChoice();
    // The driver may have been faster.
    this.currentChoice.update((chosen) => chosen ?? choice);
    const apps = await this.maps.getAvailableApps();
    const rows = apps.map((value) => ({ value, text: this.maps.getNavigationAppName(value) }));
    // The rows are added to those already there, so running load a second time would list the apps
    // twice.
    this.availableApps.update((choices) => [...choices, ...rows]);
  }
}
