import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { race, take, timer } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { LastVehicle } from '../app/state/stored-records';
import { LoggingService } from '../logging/logging.service';
import { DriverVehiclesService } from '../signon/driver-vehicles.service';
import { LoadStateComponent } from '../ui/load-state.component';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ClaimableJobs } from './claimable-jobs';
import type { SelfAllocatedJob } from './model/planned-job';
import { PagerComponent } from './pager.component';
import { SelfAllocatedJobComponent } from './self-allocated-job.component';
import { AllocationError, SelfAllocationService } from './self-allocation.service';
import { UpcomingJobModalService } from './upcoming-job-modal.service';

const pageSize = 50;
/** The pull ends by then, whether there was anything to fetch or not; in milliseconds. */
const longestPull = 60_000;

/** The jobs that the driver may claim. */
@Component({
  selector: 'app-self-allocation',
  imports: [
    CommonHeaderComponent,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    IonSearchbar,
    LoadStateComponent,
    PagerComponent,
    SelfAllocatedJobComponent,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './self-allocation.page.html',
  styleUrl: './self-allocation.page.css',
  providers: [ClaimableJobs],
})
export class SelfAllocationPage {
  private readonly logger = inject(LoggingService).getLogger('SelfAllocationPage');
  private readonly service = inject(SelfAllocationService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly sheets = inject(SheetPresenterService);
  private readonly dialog = inject(UpcomingJobModalService);
  protected readonly claimable = inject(ClaimableJobs);

  protected readonly currentVehicle = signal<LastVehicle | null>(null);
  private readonly pageIndex = signal(1);
  private readonly jobs = computed(() => this.claimable.response()?.jobs ?? []);
  protected readonly pageCount = computed(() => Math.max(1, Math.ceil(this.jobs().length / pageSize)));
  /** A list that became shorter shows its last page. */
  protected readonly page = computed(() => Math.min(this.pageIndex(), this.pageCount()));
  protected readonly rows = computed(() =>
    this.jobs().slice((this.page() - 1) * pageSize, this.page() * pageSize),
  );
  private isClaiming = false;

  constructor() {
    inject(DriverVehiclesService)
      .lastVehicle.pipe(takeUntilDestroyed())
      .subscribe((vehicle) => this.setVehicle(vehicle));
  }

  protected turnTo(page: number, content: IonContent): void {
    this.pageIndex.set(page);
    void content.scrollToTop();
  }

  /** For this page only: the next shift begins with the vehicle of the last one. */
  protected async showVehiclePrompt(): Promise<void> {
    const { VehiclesControlPageComponent } = await import('../signon/vehicles-control.page');
    const sheet = await this.sheets.present(VehiclesControlPageComponent, { hideConfirm: true });
    const { data } = await sheet.onWillDismiss<LastVehicle>();
    if (data) {
      this.setVehicle(data);
    }
  }

  protected async onRefresh({ target }: RefresherCustomEvent): Promise<void> {
    const ended = firstValue(
      race(this.claimable.attemptEnded, timer(this.canFetch ? longestPull : 0)).pipe(take(1)),
    );
    this.claimable.refresh();
    await ended;
    await target.complete();
  }

  protected async viewJob(job: SelfAllocatedJob): Promise<void> {
    const shown = this.claimable.response()?.shown;
    if (!shown) {
      return;
    }
    const title = job.isPreAllocated ? 'selfAllocation.titlePreallocated' : 'selfAllocation.titleAvailable';
    if (await this.dialog.present({ job, shown, title, canConfirm: !job.isPreAllocated })) {
      await this.allocateJob(job);
    }
  }

  private async allocateJob({ jobID }: SelfAllocatedJob): Promise<void> {
    const vehicle = this.currentVehicle();
    if (this.isClaiming || !vehicle) {
      return;
    }
    this.isClaiming = true;
    try {
      await this.alerts.whileLoading(undefined, () =>
        firstValue(this.service.allocateJob(jobID, vehicle.vehicleID)),
      );
    } catch (error) {
      this.logger.error('allocateJob', error);
      const reason = error instanceof AllocationError && error.message;
      await this.alerts.show({
        header: 'selfAllocation.errorTitle',
        message: reason ? { text: reason } : 'selfAllocation.defaultErrorReason',
      });
    } finally {
      this.isClaiming = false;
      this.claimable.refresh();
    }
  }

  private get canFetch(): boolean {
    return !['disabled', 'no-vehicle'].includes(this.claimable.state());
  }

  private setVehicle(vehicle: LastVehicle | null): void {
    this.currentVehicle.set(vehicle);
    this.claimable.vehicleID.set(vehicle?.vehicleID);
  }
}
