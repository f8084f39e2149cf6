import { Component, computed, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import {
  distinctUntilChanged,
  filter,
  fromEvent,
  map,
  merge,
  skip,
  startWith,
  Subscription,
  switchMap,
  timer,
} from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FareMeterComponent } from '../faremeter/fare-meter.component';
import { FareMeterControlsComponent } from '../faremeter/fare-meter-controls.component';
import { JobMeter } from '../jobs/job-meter';
import { JobProgression, StopOrder } from '../jobs/model/job-record';
import { fleetCurrency } from '../jobs/model/money';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { StopAddressPipe } from '../ui/stop-address.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { ArrivalWatchService } from './arrival-watch.service';
import { JobPositionService } from './job-position.service';
import { JobProgressionService } from './job-progression.service';
import { MeterPauseService } from './meter-pause.service';
import { nextJobState } from './model/job-steps';
import { StopRadiusService } from './stop-radius.service';

const stopKinds = {
  [StopOrder.PICKUP]: 'jobNavigation.stop.pickup',
  [StopOrder.VIA]: 'jobNavigation.stop.via',
  [StopOrder.DROPOFF]: 'jobNavigation.stop.dropoff',
};

/** What the driver looks at while driving: where to go, and the one button that takes the job a step on. */
@Component({
  selector: 'app-navigation',
  imports: [
    ButtonFooterComponent,
    CommonHeaderComponent,
    FareMeterComponent,
    FareMeterControlsComponent,
    IonContent,
    IonFooter,
    StopAddressPipe,
    SvgIconComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './navigation.component.html',
  styleUrl: './navigation.component.css',
})
export class NavigationComponent implements ViewWillEnter, ViewWillLeave {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly meter = inject(JobMeter);
  private readonly progression = inject(JobProgressionService);
  private readonly positions = inject(JobPositionService);
  private readonly arrivals = inject(ArrivalWatchService);
  private readonly meterPause = inject(MeterPauseService);
  private readonly navigation = inject(NavController);

  /** A job that has ended stays on the screen until the next page covers it. */
  private readonly job = toSignal(this.deviceStore.activeJob.pipe(filter((job) => job !== null)));
  private readonly isStepping = toSignal(this.progression.isRunning, { requireSync: true });
  private readonly isDebouncing = toSignal(this.progression.isDebouncing, { requireSync: true });
  private readonly isTooFar = toSignal(inject(StopRadiusService).isTooFar, { requireSync: true });

  // The job changes every second with the position; what is drawn of it hardly ever does.
  protected readonly stop = computed(() => this.job()?.currentStop);
  protected readonly stopKind = computed(() => stopKinds[this.stop()?.order ?? StopOrder.PICKUP]);
  protected readonly hasLongAddress = computed(() => (this.stop()?.address?.length ?? 0) > 50);
  protected readonly pickupTime = computed(() =>
    this.stop()?.order === StopOrder.PICKUP ? this.job()?.displayTime : undefined,
  );
  protected readonly passenger = computed(() => {
    const job = this.job();
    return job?.passengers?.[job.isSharedJob ? job.currentDestinationIndex : 0]?.name;
  });
  /** It still takes taps, and answers why not. */
  protected readonly looksDisabled = computed(
    () => this.isStepping() || this.isDebouncing() || this.isTooFar(),
  );
  protected readonly currencyCode = toSignal(
    this.appState.driverConfig.pipe(map((config) => fleetCurrency(config?.countryCode))),
    { requireSync: true },
  );
  protected readonly nextAction = computed(() => {
    const job = this.job();
    // Whether the register is next is known at the end of a step.
    const isRegisterNext = !this.isStepping() && this.progression.isRegisterNext;
    switch (job && nextJobState(job)) {
      case JobProgression.ARRIVED:
        return 'jobNavigation.arrive';
      case JobProgression.POB:
        return isRegisterNext
          ? 'paxRegister.takeReg'
          : job?.isCourier
            ? 'jobNavigation.pob_courier'
            : 'jobNavigation.pob';
      case JobProgression.PAY:
        // Others of a shared job ride on.
        return job?.currentDestinationIndex === (job?.stops?.length ?? 0) - 1
          ? 'jobNavigation.endJob'
          : 'jobNavigation.pay';
      default:
        return '';
    }
  });

  /** Full-screen dialogs tell of their end, and the web view may then need something new to draw the page again. */
  protected readonly isDummyEleVisible = toSignal(
    fromEvent<MessageEvent>(window, 'message').pipe(
      filter(({ data }) => data === 'onDidDismiss-fs-modal'),
      switchMap(() =>
        timer(500).pipe(
          map(() => false),
          startWith(true),
        ),
      ),
    ),
    { initialValue: false },
  );

  private readonly destroyRef = inject(DestroyRef);
  private watching?: Subscription;

  constructor() {
    // The fleet decides what is shown of the fare, and its rules may come only now.
    this.appState.driverConfig.pipe(distinctUntilChanged(), takeUntilDestroyed()).subscribe(() => {
      const job = this.deviceStore.activeJob.value;
      if (job) {
        this.meter.showFare(job);
      }
    });
    this.appState.shouldAdvanceJobStateFromKelvoBox
      .pipe(
        // What the box asked for before this job was on the screen.
        skip(1),
        filter(Boolean),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.progression.advanceJobProgress('meter-box'));
  }

  ionViewWillEnter(): void {
    if (!this.deviceStore.activeJob.value) {
      void this.navigation.navigateRoot(AppRoute.Home);
      return;
    }
    this.watching?.unsubscribe();
    this.watching = merge(this.positions.watchForGpsPosition, this.arrivals.watchArrival)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe();
    // It may be the second one on the button that accepted the job.
    this.progression.ignoreSecondTap();
    this.meterPause.resume();
    void this.progression.checkIfAllPaxAreAbsentAtNextArrival();
  }

  ionViewWillLeave(): void {
    this.watching?.unsubscribe();
  }

  protected advance(): void {
    void this.progression.advanceJobProgress();
  }
}
