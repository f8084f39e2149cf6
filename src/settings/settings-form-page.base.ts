import { Directive, inject, signal } from '@angular/core';
import { AbstractControl } from '@angular/forms';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { NavController } from '@ionic/angular/nav-controller';
import { Observable, Subscription } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';

/** A page of one setting that the fleet keeps: read each time the page opens, saved once the driver has changed it. */
@Directive()
export abstract class SettingsFormPageBase<T> extends FormPageBase implements ViewWillEnter, ViewWillLeave {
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
    this.reading = this.read().subscribe({
      next: (property) => this.fill(property),
      error: (error: unknown) => {
        this.logger?.warn('load', error);
        this.hasFailed.set(true);
      },
    });
  }

  /** What the fleet has, or undefined. */
  protected abstract read(): Observable<T | undefined>;
  protected abstract fill(property: T | undefined): void;

  /** The field that counts only while the page's switch is on. */
  protected abstract readonly detail: AbstractControl;

  protected onChanges(isOn: boolean): void {
    if (isOn) {
      this.detail.enable();
    } else {
      this.detail.disable();
    }
  }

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
