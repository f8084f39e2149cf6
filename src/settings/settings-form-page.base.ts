import { Directive, inject, signal } from '@angular/core';
import { AbstractControl } from '@angular/forms';
import { Observable, Subscription } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';

/** A page of one setting that the fleet keeps: read each time the page opens, saved once the driver has changed it. */
@Directive()
export abstract class SettingsFormPageBase<T> extends InterruptibleFormPageBase {
  protected readonly errorAlerts = inject(ErrorAlertController);
  protected readonly isSignedOn = inject(AppStateService).isSignedOn;
  private reading?: Subscription;

  protected readonly settings = AppRoute.Settings;
  protected readonly hasFailed = signal(false);

  override ionViewWillEnter(): void {
    super.ionViewWillEnter();
    this.load();
  }

  override ionViewWillLeave(): void {
    super.ionViewWillLeave();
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
}
