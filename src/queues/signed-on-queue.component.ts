import { Component, computed, DestroyRef, inject, input, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonPopover } from '@ionic/angular/ion-popover';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { filter, map, merge, NEVER, Observable, switchMap, tap, throttleTime } from 'rxjs';

import { AlertSoundService } from '../app/device/alert-sound.service';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobProgression } from '../jobs/model/job-record';
import { LocationProvider } from '../location/location-provider';
import { LoggingService } from '../logging/logging.service';
import { QueueListItem } from './model/queue-list-item';
import { QueueSortOrder } from './model/queue-sort-order';
import { sortQueues } from './model/sort-queues';
import { NewJobsAnnouncerService } from './new-jobs-announcer.service';
import { QueueActionService } from './queue-action.service';
import { QueueItemStatComponent } from './queue-item-stat.component';
import { QueueListService } from './queue-list.service';
import { QueueRowComponent } from './queue-row.component';
import { QueueSortingOptionsComponent } from './queue-sorting-options.component';
import { untilGpsHealthy } from './until-gps-healthy';

/** Movement sorts the list anew no more often than this, in milliseconds. */
const positionPace = 10_000;

/**
 * What a driver sees between jobs: the own queue and place, and the other queues. What the home page puts inside
 * stands above them.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'signed-on-queue',
  imports: [
    IonButton,
    IonPopover,
    IonRefresher,
    IonRefresherContent,
    QueueItemStatComponent,
    QueueRowComponent,
    QueueSortingOptionsComponent,
    TranslatePipe,
  ],
  templateUrl: './signed-on-queue.component.html',
  styleUrl: './signed-on-queue.component.css',
})
export class SignedOnQueueComponent {
  /**
   * While the home page is not in view, the list rests and keeps what it shows. A stream, because a page that lies
   * under another one learns of no changed input.
   */
  readonly isBeingDisplayed = input.required<Observable<boolean>>();

  private readonly logger = inject(LoggingService).getLogger('SignedOnQueueComponent');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly sounds = inject(AlertSoundService);
  private readonly queues = inject(QueueListService);
  private readonly actions = inject(QueueActionService);
  private readonly location = inject(LocationProvider);
  private readonly navigation = inject(NavController);

  private readonly displayed = toObservable(this.isBeingDisplayed).pipe(switchMap((displayed) => displayed));
  private readonly list = toSignal(this.whileDisplayed(this.queues.activeQueueList));
  private readonly position = toSignal(
    this.whileDisplayed(
      this.location.watchPosition().pipe(
        filter((fix) => fix !== null),
        throttleTime(positionPace),
      ),
    ),
  );
  private readonly preferences = toSignal(this.deviceStore.devicePreferences);
  private readonly activeJob = toSignal(this.deviceStore.activeJob);
  private isLeaving = false;

  protected readonly config = toSignal(
    this.appState.driverConfig.pipe(
      map((config) => config?.queueConfig),
      // Signing off takes the list away; until then it stays as it is.
      filter((config) => config !== undefined),
    ),
  );
  protected readonly sortOrder = computed(() => {
    const order = this.preferences()?.queueSortOrder ?? QueueSortOrder.DEFAULT;
    return order === QueueSortOrder.BIDDABLE_JOBS && this.config()?.useLegacyBidSort
      ? QueueSortOrder.BIDDABLE_JOBS_LEGACY
      : order;
  });
  protected readonly currentQueue = computed(() => QueueListItem.current(this.list() ?? null));
  protected readonly otherQueues = computed(() =>
    sortQueues(this.list() ?? [], this.sortOrder(), this.position()).filter(
      (queue) => queue !== this.currentQueue(),
    ),
  );
  protected readonly showsNews = computed(
    () => this.preferences()?.playAlertOnNewBiddableJobAvailablityEnabled === true,
  );
  protected readonly canReturnToJob = computed(
    () => (this.activeJob()?.jobProgression ?? JobProgression.DONE) !== JobProgression.DONE,
  );
  /** The tap that asked for the sort orders, which open where it was. */
  protected readonly sortTap = signal<Event | undefined>(undefined);
  private readonly sortMenu = viewChild.required(IonPopover);

  constructor() {
    this.displayed
      .pipe(takeUntilDestroyed())
      .subscribe((wantsQueueStatus) => this.appState.setDriverStatus({ wantsQueueStatus, notify: false }));
    inject(DestroyRef).onDestroy(() => {
      this.appState.setDriverStatus({ wantsQueueStatus: false, notify: false });
      // It lies outside of the page, and would stay.
      void this.sortMenu().dismiss();
    });
    // Whoever takes the job finds its page open, and not the menu over that.
    this.appState.isOnJobOffer
      .pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.sortTap.set(undefined));
    const improvements = this.queues.onQueuePositionChange.pipe(
      tap(() => void this.sounds.play('queueChangeSound')),
    );
    this.whileDisplayed(merge(improvements, untilGpsHealthy(this.location)))
      .pipe(takeUntilDestroyed())
      .subscribe();
    inject(NewJobsAnnouncerService).announcements.pipe(takeUntilDestroyed()).subscribe();
  }

  /** Opens the sort orders at the button that was tapped. */
  displaySortOpts(tap: Event): void {
    this.sortTap.set(tap);
  }

  /** The list is always up to date; the gesture that asks for it just ends. */
  protected async onRefresh({ target }: RefresherCustomEvent): Promise<void> {
    await target.complete();
  }

  protected sort(queueSortOrder: QueueSortOrder): void {
    this.sortTap.set(undefined);
    this.deviceStore.setDevicePreferences({ queueSortOrder });
  }

  protected onQueueTapped(queue: QueueListItem): void {
    void this.actions.present(queue);
  }

  protected onBiddableJobsTapped(queue: QueueListItem): void {
    void this.actions.resolveBiddableJobTap(queue);
  }

  protected async onReturnToJob(): Promise<void> {
    if (this.isLeaving) {
      return;
    }
    // The home page leads back into a job by itself. Who sees this button has met a fault.
    this.logger.error('onReturnToJob', 'Return to job button tapped');
    this.isLeaving = true;
    await this.navigation
      .navigateForward(AppRoute.LoadingHold, { animated: false })
      .finally(() => (this.isLeaving = false));
  }

  private whileDisplayed<T>(stream: Observable<T>): Observable<T> {
    return this.displayed.pipe(switchMap((isDisplayed) => (isDisplayed ? stream : NEVER)));
  }
}
