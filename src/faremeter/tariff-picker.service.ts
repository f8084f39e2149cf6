import { inject, Injectable } from '@angular/core';
import { distinctUntilChanged, map, Observable } from 'rxjs';

import { NoticePresenterService } from '../app/alerts/notice-presenter.service';
import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { isSameName } from '../jobs/model/charge';
import { splitTariff } from '../jobs/model/fare-meter-tariff';
import { FareMeterTariff } from '../jobs/model/job-record';
import { currencySymbol } from '../jobs/model/money';
import { FareMeterService } from './fare-meter.service';
import { TariffPickerComponent } from './tariff-picker.component';

/** Lets the driver choose the tariff of the active job. */
@Injectable({ providedIn: 'root' })
export class TariffPickerService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly meter = inject(FareMeterService);
  private readonly sheets = inject(SheetPresenterService);
  private readonly notices = inject(NoticePresenterService);

  /** The driver may change to another tariff during the journey. */
  readonly canManuallySelectTariff: Observable<boolean> = this.deviceStore.activeJob.pipe(
    map(canChangeTariff),
    distinctUntilChanged(),
  );

  private open?: Promise<void>;

  private get symbol(): string {
    return currencySymbol(this.appState.driverConfig.value?.countryCode);
  }

  /**
   * A journey on several tariffs that none was chosen for: the app was restarted before, or the passenger got out when
   * the fleet heard of the journey. Resolves when the driver has chosen, with the job as it is then. Where no tariff has
   * a charge to set, as with a fixed price, there is nothing to choose.
   */
  async chooseMissingTariff(job: ActiveJob): Promise<ActiveJob> {
    const tariffs = job.availableFMTariffs ?? [];
    const canSetFare = tariffs.some((tariff) => job.chargeFor(tariff, this.symbol));
    if (job.fareMeterCharge || tariffs.length < 2 || !canSetFare) {
      return job;
    }
    await (this.open ?? this.showTariffPicker(tariffs, () => undefined));
    const { value } = this.deviceStore.activeJob;
    return value && this.deviceStore.isActiveJob(job) ? value : job;
  }

  /**
   * Stores the choice with the job, and then calls `onChosen`. A journey begins in any case, so there the driver has to
   * choose, and what comes next doesn't depend on it; with `backdropDismiss` the driver may also leave things as they are.
   */
  async showTariffPicker(
    availableFMTariffs: readonly FareMeterTariff[],
    onChosen: () => void,
    backdropDismiss = false,
  ): Promise<void> {
    const job = this.deviceStore.activeJob.value;
    if (job && !this.open) {
      this.open = this.choose(job, availableFMTariffs, onChosen, backdropDismiss);
      await this.open.finally(() => (this.open = undefined));
    }
  }

  private async choose(
    job: ActiveJob,
    tariffs: readonly FareMeterTariff[],
    onChosen: () => void,
    backdropDismiss: boolean,
  ): Promise<void> {
    const name = await this.pick(job, tariffs, backdropDismiss);
    if (this.deviceStore.isActiveJob(job) && (this.applySelectedTariff(name) || !backdropDismiss)) {
      onChosen();
    }
  }

  /** Lets the driver change to another tariff for the rest of the journey. */
  async onManuallySelectTariff(): Promise<void> {
    const job = this.deviceStore.activeJob.value;
    const goOn = () => {
      const changed = this.deviceStore.activeJob.value;
      if (changed) {
        this.meter.restart(changed, true);
      }
    };
    if (canChangeTariff(job)) {
      await this.showTariffPicker(job?.availableFMTariffs ?? [], goOn, true);
    }
  }

  /** Gives the name of a tariff, or nothing when the driver leaves or the job ends. */
  private async pick(
    job: ActiveJob,
    tariffs: readonly FareMeterTariff[],
    backdropDismiss: boolean,
  ): Promise<string | undefined> {
    // The meter stands until then.
    this.notices.present('JOB', 'tariffPicker.selectTariff');
    const dialog = await this.sheets.presentUntil(this.deviceStore.jobHandover, {
      component: TariffPickerComponent,
      componentProps: {
        names: tariffs.flatMap(({ defaultTariff }) => splitTariff(defaultTariff)?.name ?? []),
        current: job.fareMeterCharge?.name,
      },
      backdropDismiss,
      // Only where it may be left can it be drawn down.
      ...(!backdropDismiss && { breakpoints: [1], handle: false }),
    });
    const { data } = await dialog.onDidDismiss<string>();
    return data;
  }

  /** Gives whether the job runs on the tariff now. It may have changed while the driver was choosing. */
  private applySelectedTariff(name: string | undefined): boolean {
    const active = this.deviceStore.activeJob.value;
    if (!active || !name) {
      return false;
    }
    if (isSameName(active.fareMeterCharge?.name, name)) {
      return true;
    }
    const job = active.copy();
    const tariff = job.availableFMTariffs?.find((offered) =>
      isSameName(splitTariff(offered.defaultTariff)?.name, name),
    );
    if (job.fareMeterCharge) {
      job.fareMeterCharge.isFareMeterCharge = false;
    }
    if (!tariff || !job.markChargeForFareMeter(tariff, this.symbol)) {
      return false;
    }
    job.charges?.forEach((charge) => (charge.isInactiveFMCharge = false));
    job.removeUnusedFMCharges(name);
    const { fareMeterTariffDefinition, charges, selectedTariff } = job;
    return this.deviceStore.updateActiveJob(active, { fareMeterTariffDefinition, charges, selectedTariff });
  }
}

function canChangeTariff(job: ActiveJob | null): boolean {
  return !!job?.canFareMeterTariffChangeMidJob && (job.availableFMTariffs?.length ?? 0) > 1;
}
