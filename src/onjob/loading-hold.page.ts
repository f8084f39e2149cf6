/*
 * Shows a spinner, then sends the driver to the page of the active job, or home if that can't be
 * done. Entering the page starts two independent timers: one opens the job after the developer's
 * delay, the other brings up the back button. The job is looked up when its timer fires, so one
 * that has ended or changed meanwhile is treated as it is then.
 */
import { Component, DestroyRef, inject, signal } from '@angular/core';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute, jobPage } from '../app/routing/app-route';
import { developerOptions } from '../app/state/device-preferences';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobProgression } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';

/** When the driver may give up waiting, in milliseconds. */
const patience = 5000;

/** The way back into the job from elsewhere in the app. Developers can make it take its time. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the page's established name
  selector: 'loading-hold',
  imports: [CommonHeaderComponent, IonContent, IonSpinner],
  template: `
    <app-header [defaultBackRoute]="home" [hideBackButton]="!backBtnVisible()" />
    <ion-content>
      <ion-spinner name="circular" color="primary" />
    </ion-content>
  `,
  styles: `
    ion-spinner {
      position: absolute;
      inset: 0;
      width: 50px;
      height: 50px;
      margin: auto;
    }
  `,
})
export class LoadingHoldPage implements ViewDidEnter {
  private readonly logger = inject(LoggingService).getLogger('LoadingHoldPage');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly navigation = inject(NavController);

  protected readonly home = AppRoute.Home;
  protected readonly backBtnVisible = signal(false);

  private backBtnTimer?: ReturnType<typeof setTimeout>;
  private navToJobTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    // Otherwise a timer could still navigate after the page is gone.
    inject(DestroyRef).onDestroy(() => this.clearTimers());
  }

  /**
   * The hook can run again on the same page, so the old timers go first and no second attempt is
   * left waiting.
   */
  ionViewDidEnter(): void {
    this.clearTimers();
    this.backBtnTimer = setTimeout(() => this.backBtnVisible.set(true), patience);
    this.navToJobTimer = setTimeout(() => void this.openJob(), this.getNavTimeout());
  }

  private getNavTimeout(): number {
    const { returnToJobDelaySecs } = developerOptions(this.deviceStore.devicePreferences.value);
    // A negative delay counts as none; 2 gives 2000.
    return Math.max(0, returnToJobDelaySecs) * 1000;
  }

  private async openJob(): Promise<void> {
    const job = this.deviceStore.activeJob.value;
    // Becomes null without a job and false for one that is done. Both end up in the same branch
    // below as a navigation that was refused or has failed.
    const opening =
      job &&
      job.jobProgression !== JobProgression.DONE &&
      this.navigation.navigateRoot(jobPage(job), { animated: false });
    // A browser may lose the page on the way.
    const isOpen = await Promise.resolve(opening).catch(() => false);
    if (!isOpen) {
      this.logger.error('openJob', 'Unable to open the job', job?.id, job?.jobProgression);
      // Shown before going home, so that the driver has a way out even if that navigation fails
      // too.
      this.backBtnVisible.set(true);
      await this.navigation.navigateBack(AppRoute.Home, { animated: false });
    }
  }

  private clearTimers(): void {
    clearTimeout(this.backBtnTimer);
    clearTimeout(this.navToJobTimer);
  }
}
