import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';

import { formatCurrency } from '../jobs/model/money';
import { appLocale } from '../ui/app-locale';
import { DurationPipe } from '../ui/duration.pipe';
import { LocaleDistanceService } from '../ui/locale-distance.service';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { FareMeterService } from './fare-meter.service';
import { FareMeterRunState } from './model/fare-meter-reading';
import { OnJobFareDisplayService } from './on-job-fare-display.service';
import { TariffPickerService } from './tariff-picker.service';

/** The fare of the driver's job, metered or not. The panel takes no room while there is none to show. */
@Component({
  selector: 'app-fare-meter',
  imports: [DurationPipe, SvgIconComponent, TranslatePipe],
  templateUrl: './fare-meter.component.html',
  styleUrl: './fare-meter.component.css',
})
export class FareMeterComponent {
  readonly currencyCode = input.required<'GBP' | 'EUR'>();

  private readonly picker = inject(TariffPickerService);
  private readonly distances = inject(LocaleDistanceService);
  protected readonly distanceUnit = this.distances.localizedUnit;

  private readonly reading = toSignal(inject(FareMeterService).reading, { requireSync: true });
  private readonly jobFare = toSignal(inject(OnJobFareDisplayService).fare, { requireSync: true });
  private readonly canManuallySelectTariff = toSignal(this.picker.canManuallySelectTariff);

  private readonly isMetered = computed(() => this.reading().runState !== FareMeterRunState.IDLE);
  protected readonly isInterrupted = computed(() => this.reading().isInterrupted);
  /** Each has a colour of its own, to be told at a glance. */
  protected readonly state = computed(() => {
    const { isFrozen, isInWaitingMode } = this.reading();
    const fare = this.jobFare();
    if (this.isMetered()) {
      return isFrozen ? 'frozen' : isInWaitingMode ? 'waiting' : 'running';
    }
    return fare && (fare.isFixed ? 'fixed' : 'variable');
  });
  protected readonly price = computed(() => {
    const price = this.isMetered() ? this.reading().price : this.jobFare()?.price;
    return formatCurrency(price ?? 0, this.currencyCode());
  });
  protected readonly canChangeTariff = computed(() => this.isMetered() && this.canManuallySelectTariff());

  protected readonly hasBreakdown = computed(() => this.reading().canUseMeteredBreakdown);
  protected readonly waitingTime = computed(() => this.reading().waitingTime);
  protected readonly distance = computed(() =>
    this.distances.convertToLocalizedDistance(this.reading().distance / 1000).toLocaleString(appLocale),
  );
  protected readonly tariff = computed(() => {
    const { canUseTariffLabel, currChargeName } = this.reading();
    return canUseTariffLabel ? currChargeName : '';
  });

  protected onTapTariff(): void {
    void this.picker.onManuallySelectTariff();
  }
}
