import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectorRef,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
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

import { ErrorBandComponent } from '../app/header/error-band.component';
import { AppRoute, jobPage } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FareMeterComponent } from '../faremeter/fare-meter.component';
import { FareMeterControlsComponent } from '../faremeter/fare-meter-controls.component';
import { JobFareMeter } from '../faremeter/job-fare-meter';
import { BottomDrawerComponent } from '../jobcard/bottom-drawer.component';
import { DriverNotesModalService } from '../jobcard/driver-notes-modal.service';
import { JobInfoCardContentComponent } from '../jobcard/job-info-card-content.component';
import { JobInfoCardDockedComponent } from '../jobcard/job-info-card-docked.component';
import { notesText } from '../jobcard/model/driver-notes';
import { JobInfoCardContentState } from '../jobcard/model/job-info-card-content-state';
import { isSameButForPosition } from '../jobcard/model/shown-job';
import { MailButtonComponent } from '../jobcard/mail-button.component';
import { OpenMapButtonComponent } from '../jobcard/open-map-button.component';
import { SosButtonComponent } from '../jobcard/sos-button.component';
import { JobProgression } from '../jobs/model/job-record';
import { fleetCurrency } from '../jobs/model/money';
import { MapComponent } from '../maps/map.component';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { ArrivalWatchService } from './arrival-watch.service';
import { JobPositionService } from './job-position.service';
import { JobProgressionService } from './job-progression.service';
import { MeterPauseService } from './meter-pause.service';
import { nextJobState } from './model/job-steps';
import { StopRadiusService } from './stop-radius.service';

/** The page of a job, which the driver looks at while driving: where to go, and the one button for the next step. */
@Component({
  selector: 'app-navigation',
  imports: [
    BottomDrawerComponent,
    ButtonFooterComponent,
    ErrorBandComponent,
    FareMeterComponent,
    FareMeterControlsComponent,
    JobInfoCardContentComponent,
    JobInfoCardDockedComponent,
    MailButtonComponent,
    MapComponent,
    NgTemplateOutlet,
    OpenMapButtonComponent,
    SosButtonComponent,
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
  private readonly meter = inject(JobFareMeter);
  private readonly progression = inject(JobProgressionService);
  private readonly positions = inject(JobPositionService);
  private readonly arrivals = inject(ArrivalWatchService);
  private readonly meterPause = inject(MeterPauseService);
  private readonly navigation = inject(NavController);
  private readonly notes = inject(DriverNotesModalService);

  /**
   * A job that has ended stays on the screen until the next page covers it. It is written with each position, but drawn
   * again only when there is something new to read.
   */
  protected readonly job = toSignal(
    this.deviceStore.activeJob.pipe(
      filter((job) => job !== null),
      distinctUntilChanged(isSameButForPosition),
    ),
  );
  private readonly stopKey = computed(() => this.job()?.currentStop?.key);
  private readonly isStepping = toSignal(this.progression.isRunning, { requireSync: true });
  private readonly isDebouncing = toSignal(this.progression.isDebouncing, { requireSync: true });
  private readonly isTooFar = toSignal(inject(StopRadiusService).isTooFar, { requireSync: true });

  protected readonly isNear = toSignal(inject(StopRadiusService).isNear, { requireSync: true });
  private readonly config = toSignal(this.appState.driverConfig, { requireSync: true });
  protected readonly hasNotes = computed(() => {
    const job = this.job();
    return !!job && !!notesText(job, this.config());
  });
  protected readonly shouldHideJobProgressionButton = signal(false);
  /** No other page covers this one. */
  protected readonly isOnScreen = signal(false);
  private readonly bottomDrawer = viewChild(BottomDrawerComponent);

  /** It still takes taps, and answers why not. */
  protected readonly looksDisabled = computed(
    () => this.isStepping() || this.isDebouncing() || this.isTooFar(),
  );
  protected readonly currencyCode = computed(() => fleetCurrency(this.config()?.countryCode));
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

  private readonly view = inject(ChangeDetectorRef);
  private readonly destroyRef = inject(DestroyRef);
  private watching?: Subscription;

  constructor() {
    // Each stop begins with its address. While another page covers this one, as at a payment, nothing scrolls.
    effect(() => {
      this.stopKey();
      if (this.isOnScreen()) {
        this.bottomDrawer()?.showTop();
      }
    });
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
    this.isOnScreen.set(true);
    this.watching?.unsubscribe();
    this.watching = merge(this.positions.watchForGpsPosition, this.arrivals.watchArrival)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe();
    // It may be the second one on the button that accepted the job.
    this.progression.ignoreSecondTap();
    this.meterPause.resume();
    void this.progression.checkIfAllPaxAreAbsentAtNextArrival();
    this.showUnreadNotes();
  }

  ionViewWillLeave(): void {
    this.isOnScreen.set(false);
    // A page that is covered is not drawn any more, and would hold on to its map.
    this.view.detectChanges();
    this.watching?.unsubscribe();
  }

  protected advance(): void {
    void this.progression.advanceJobProgress();
  }

  protected onNotesButtonTapped(): void {
    void this.notes.present();
  }

  protected onContentStateChanged(state: JobInfoCardContentState): void {
    this.shouldHideJobProgressionButton.set(state !== JobInfoCardContentState.DEFAULT);
    this.bottomDrawer()?.isDocked.set(false);
    this.bottomDrawer()?.showTop();
  }

  protected onBookReturnBtn(): void {
    const job = this.deviceStore.activeJob.value;
    if (job) {
      void this.navigation.navigateForward(`${jobPage(job)}/book-return`);
    }
  }

  /** A fleet whose offers do without the notes may want them read before the driver sets off. */
  private showUnreadNotes(): void {
    const job = this.deviceStore.activeJob.value;
    const config = this.appState.driverConfig.value?.jobConfig;
    if (
      job?.jobProgression === JobProgression.ACCEPTED &&
      job.currentStop?.hasNotesToBeRead &&
      config?.showDriverNotesAfterJobAccept &&
      !config.showNotes
    ) {
      void this.notes.present();
    }
  }
}
