import { Directive, inject, signal } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { NavController } from '@ionic/angular/nav-controller';
import { Subscription } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';

/** A page of one setting that the fleet keeps: read each time the page opens, saved once the driver has changed it. */
@Directive()
export abstract class SettingsFormPageBase extends FormPageBase implements ViewWillEnter, ViewWillLeave {
  protected readonly errorAlerts = inject(ErrorAlertController);
  protected readonly isSignedOn = inject(AppStateService).isSignedOn;
  private readonly navigation = inject(NavController);
  private reading?: Subscription;
  /** A job may take the page's place while it saves. */
  protected isShown = false;

  protected readonly settings = AppRoute.Settings;
  protected readonly hasFailed = signal(false);

  ionViewWillEnter(): void {
    this.isShown = true;
    this.load();
  }

  ionViewWillLeave(): void {
    this.isShown = false;
    this.reading?.unsubscribe();
  }

  protected load(): void {
    this.hasFailed.set(false);
    this.reading?.unsubscribe();
    this.reading = this.read();
  }

  /** Fills the form with what the fleet has. */
  protected abstract read(): Subscription;

  /** What the page itself fills in is no change. */
  protected canSave(): boolean {
    return this.isFormValid() && this.form.dirty;
  }

  protected async goBack(): Promise<void> {
    if (this.isShown) {
      await this.navigation.navigateBack(AppRoute.Settings);
    }
  }
}
