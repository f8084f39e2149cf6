import { Component, computed, inject, signal } from '@angular/core';
import type { ViewDidEnter, ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { CardPageTemplateComponent } from '../ui/card-page-template.component';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { LoadStateComponent } from '../ui/load-state.component';
import { firstValue } from '../ui/streams';
import { DriverMembership, OnboardingDriver } from './model/onboarding-driver';
import { OnboardingTask, OnboardingTaskStatus } from './model/onboarding-task';
import { OnboardingService } from './onboarding.service';
import { TaskCardComponent } from './task-card.component';

/** How often the fleet is asked whether it has taken the driver on, in milliseconds. */
const pollingPeriod = 60_000;

/** What a new driver has to do, and how far they are. It leads home once the fleet has taken them on. */
@Component({
  selector: 'app-tasks',
  imports: [
    CardPageTemplateComponent,
    ConstrainWidthDirective,
    IonContent,
    LoadStateComponent,
    TaskCardComponent,
    TranslatePipe,
  ],
  templateUrl: './tasks.page.html',
  styleUrl: './tasks.page.css',
})
export class TasksPage implements ViewWillEnter, ViewDidEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('TasksPage');
  private readonly appState = inject(AppStateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly navigation = inject(NavController);
  private readonly onboarding = inject(OnboardingService);

  protected readonly tasks = signal<readonly OnboardingTask[]>([]);
  protected readonly remainingCount = computed(
    () => this.tasks().filter(({ status }) => status !== OnboardingTaskStatus.COMPLETED).length,
  );
  protected readonly hasFailed = signal(false);

  private getDriverTimer?: ReturnType<typeof setTimeout>;
  private membership?: DriverMembership;
  /** From the first sight of the page until the driver turns away. */
  private isHere = false;
  private isVisible = false;

  ionViewWillEnter(): void {
    this.isHere = true;
    if (!this.appState.onboardingDriver.value) {
      // They may be another driver's.
      this.tasks.set([]);
    }
    void this.loadTasks(true);
  }

  ionViewDidEnter(): void {
    this.isVisible = true;
    void this.goHomeIfTakenOn();
  }

  ionViewWillLeave(): void {
    this.isHere = false;
    this.isVisible = false;
    clearTimeout(this.getDriverTimer);
  }

  protected async loadTasks(showLoading: boolean): Promise<void> {
    clearTimeout(this.getDriverTimer);
    this.hasFailed.set(false);
    try {
      const driver = await (showLoading
        ? this.alerts.whileLoading('signup.onboarding.loadingMessages.loadingTasks', () => this.readDriver())
        : this.readDriver());
      this.membership = driver?.membership;
      this.tasks.set(await this.onboarding.getAllTasks(driver));
    } catch (error) {
      this.logger.warn('Error loading tasks', error);
      this.hasFailed.set(true);
    }
    if (!(await this.goHomeIfTakenOn())) {
      this.resetGetDriverTimer();
    }
  }

  protected navigateToTask({ id }: OnboardingTask): void {
    void this.navigation.navigateForward(`${AppRoute.NewUiOnboardingOverview}/${id}`);
  }

  private async readDriver(): Promise<OnboardingDriver | undefined> {
    const session = this.appState.session.value;
    return session ? firstValue(this.onboarding.getDriver(session)) : undefined;
  }

  private resetGetDriverTimer(): void {
    clearTimeout(this.getDriverTimer);
    if (this.isHere) {
      this.getDriverTimer = setTimeout(() => void this.loadTasks(false), pollingPeriod);
    }
  }

  private async goHomeIfTakenOn(): Promise<boolean> {
    if (!this.isVisible || this.membership !== DriverMembership.ACTIVE) {
      return false;
    }
    this.membership = undefined;
    await this.alerts.whileLoading('signup.onboarding.loadingMessages.pleaseWait', () =>
      this.navigation.navigateRoot(AppRoute.Home),
    );
    return true;
  }
}
