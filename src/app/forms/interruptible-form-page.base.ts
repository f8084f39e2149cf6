import { Directive, inject } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { NavController } from '@ionic/angular/nav-controller';

import { FormPageBase } from './form-page-base';

/** A form page whose place a job may take while it saves: from there, nothing more is asked and nobody is led away. */
@Directive()
export abstract class InterruptibleFormPageBase extends FormPageBase implements ViewWillEnter, ViewWillLeave {
  protected readonly navigation = inject(NavController);
  protected isShown = false;

  ionViewWillEnter(): void {
    this.isShown = true;
  }

  ionViewWillLeave(): void {
    this.isShown = false;
  }

  protected async goBack(route: string): Promise<void> {
    if (this.isShown) {
      await this.navigation.navigateBack(route);
    }
  }

  protected async goForward(route: string): Promise<void> {
    if (this.isShown) {
      await this.navigation.navigateForward(route);
    }
  }
}
