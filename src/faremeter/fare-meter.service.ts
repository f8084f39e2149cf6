import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Decimal } from 'decimal.js';
import { BehaviorSubject, interval, Subscription } from 'rxjs';

import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { LoggingService } from '../logging/logging.service';
import { Platform } from '../platform/platform';
import { ObservableValue } from '../ui/streams';
import { ChargeCalculationService } from './charge-calculation.service';
import { DistanceLog } from './model/distance-log';
import { FareMeterReading, FareMeterRunState, idleReading, readTrip, Trip } from './model/fare-meter-reading';
import { parseTariff } from './model/tariff';
import { MeterCharge, Taximeter } from './model/taximeter';

const { IDLE, RUNNING, STOPPED } = FareMeterRunState;

/** Runs the taximeter for the active job, from when the passenger is on board to the payment. */
@Injectable({ providedIn: 'root' })
export class FareMeterService {
  private readonly logger = inject(LoggingService).getLogger('FareMeterService');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly driverConfig = inject(AppStateService).driverConfig;
  private readonly charges = inject(ChargeCalculationService);
  private readonly steadyClock = inject(SteadyClock);
  /** Runs from the beginning of the journey. */
  private clock = this.steadyClock.stopwatch();

  private readonly state = new BehaviorSubject(idleReading);
  /** Repeats nothing: each new one has something else for the driver to see. */
  readonly reading: ObservableValue<FareMeterReading> = this.state;

  private trip?: Trip;
  private ticking?: Subscription;
  /** The payment has frozen the meter, and not the driver. */
  private unfreezesOnStart = false;
  /** While it shows another app, an iPhone lets this one run only now and then. */
  private readonly inBackground = inject(Platform).isIos
    ? inject(AppBackgroundCoreService).inBackground
    : undefined;
  private distanceLog?: DistanceLog;

  constructor() {
    if (this.inBackground) {
      this.deviceStore.activeJob
        .pipe(takeUntilDestroyed())
        .subscribe((job) => job && this.distanceLog?.add(this.clock.now(), job.distance));
      this.inBackground
        .pipe(takeUntilDestroyed())
        .subscribe((isHidden) => (isHidden ? this.onEnterBackground() : this.onEnterForeground()));
    }
    this.noticeInterruption(this.deviceStore.activeJob.value);
    this.deviceStore.jobHandover.pipe(takeUntilDestroyed()).subscribe((job) => {
      this.cancel();
      // One that its driver has left on this phone may be on the way.
      this.noticeInterruption(job);
    });
  }

  get runState(): FareMeterRunState {
    return this.state.value.runState;
  }

  /**
   * Begins a journey, unless the meter runs. A job without a tariff has no meter. One that is `isUnderWay` already is
   * charged from its beginning.
   */
  start(job: ActiveJob, isUnderWay = false): void {
    const tariff = job.fareMeterTariffDefinition && parseTariff(job.fareMeterTariffDefinition);
    const charge = chargeOf(job);
    const { runState, isInterrupted } = this.state.value;
    const config = this.driverConfig.value;
    // A meter that missed the beginning would show a fare that is too low, and that nobody could correct.
    if (runState === RUNNING || isInterrupted || !config || !charge || !tariff?.bands.length) {
      return;
    }
    const passed = isUnderWay && job.acceptedTime ? this.steadyClock.since(job.acceptedTime.getTime()) : 0;
    this.clock = this.steadyClock.stopwatch(passed);
    this.trip = {
      meter: new Taximeter(tariff, charge, isUnderWay ? 0 : job.distance, 0),
      settings: config.fareMeterConfig,
      chargeName: charge.name,
      otherCharges: this.otherCharges(job),
    };
    this.run();
  }

  /** Goes on with the job's charges as they are now, and with its tariff if that is another one. */
  restart(job: ActiveJob, isManualTariffChange = false): void {
    const charge = chargeOf(job);
    if (this.trip && charge && job.fareMeterTariffDefinition) {
      this.trip.meter.change(charge, parseTariff(job.fareMeterTariffDefinition), isManualTariffChange);
      this.trip.chargeName = charge.name;
      this.trip.otherCharges = this.otherCharges(job);
      this.publish();
    }
  }

  /** The journey is to be paid. Where the meter may freeze, the time that this takes costs nothing. */
  onStop(): void {
    if (this.runState === RUNNING) {
      this.read();
      this.unfreezesOnStart = !this.state.value.isFrozen;
      this.onFreeze();
      this.ticking?.unsubscribe();
      this.publish(STOPPED);
    }
  }

  /** The driver has come back from the payment: the same journey goes on, unless a restart has put the meter out. */
  onStart(): void {
    if (this.runState === IDLE) {
      this.noticeInterruption(this.deviceStore.activeJob.value);
    } else if (this.runState === STOPPED) {
      this.run();
      if (this.unfreezesOnStart) {
        this.onUnFreeze();
      }
    }
  }

  /** Puts the meter out, and its fare with it. */
  cancel(): void {
    this.ticking?.unsubscribe();
    this.trip = undefined;
    this.distanceLog = undefined;
    this.publish();
  }

  /** Writes the fare into the charges of a job that is to be paid. The record is the caller's own. */
  retrieveFare(job: ActiveJob): void {
    if (this.runState === STOPPED) {
      this.trip?.meter.fare.writeTo(job.charges ?? []);
    }
  }

  /** Nothing counts until it is undone. Not every fleet allows it. */
  onFreeze(): void {
    if (this.trip?.settings.fareMeterWillFreeze) {
      this.trip.meter.isFrozen = true;
      this.publish();
    }
  }

  onUnFreeze(): void {
    if (this.trip) {
      // What has passed since the last reading was frozen as well.
      this.read();
      if (this.trip.meter.isFrozen) {
        this.leaveOutSleep();
      }
      this.trip.meter.isFrozen = false;
      this.publish();
    }
  }

  /** From now on time counts and not distance, until the driver ends it or drives on. Not every tariff has it. */
  enterIntoWaitingMode(): void {
    const job = this.deviceStore.activeJob.value;
    if (this.trip && job) {
      this.leaveOutSleep();
      this.trip.meter.enterWaitingMode(job.distance, this.clock.now() / 1000);
      this.publish();
    }
  }

  leaveWaitingMode(): void {
    if (this.trip) {
      this.trip.meter.isInWaitingMode = false;
      this.publish();
    }
  }

  /** A journey is under way that the meter knows nothing of. At the payment, the fare is in the job's charges. */
  private noticeInterruption(job: ActiveJob | null): void {
    const charge = job?.fareMeterCharge;
    const isFareMissing = charge
      ? !this.charges.isValidFareMeterCharge(charge)
      : !!job?.availableFMTariffs?.length;
    if (job?.hasPassenger && isFareMissing) {
      this.state.next({ ...idleReading, isInterrupted: true });
    }
  }

  private run(): void {
    this.ticking?.unsubscribe();
    this.ticking = interval(1000).subscribe(() => this.read());
    this.publish(RUNNING);
    if (this.inBackground?.value) {
      // The driver has left for the navigation app, and the journey begins by itself.
      this.onEnterBackground();
    }
  }

  /** What the phone has slept by now is not charged, though only the next position bears it out. */
  private leaveOutSleep(): void {
    this.clock = this.steadyClock.stopwatch(this.clock.now());
  }

  /** Charges all that is due by now. Even after hours this takes no time that a driver would notice. */
  private read(): void {
    const job = this.deviceStore.activeJob.value;
    const meter = this.trip?.meter;
    if (!job || !meter || this.distanceLog) {
      return;
    }
    const now = this.clock.now() / 1000;
    while (meter.read(job.distance, now));
    this.publish();
  }

  private onEnterBackground(): void {
    const job = this.deviceStore.activeJob.value;
    if (this.runState === RUNNING && job) {
      this.distanceLog = new DistanceLog(this.clock.now(), job.distance);
    }
  }

  private onEnterForeground(): void {
    const log = this.distanceLog;
    this.distanceLog = undefined;
    if (log && this.trip) {
      log.replay(this.trip.meter, this.clock.now());
      this.read();
    }
  }

  private otherCharges(job: ActiveJob): Decimal {
    return this.charges
      .priceForPassenger(job, this.driverConfig.value?.jobConfig)
      .charges.filter((charge) => !charge.isFareMeterCharge && !charge.isInactiveFMCharge)
      .reduce((sum, { paxResult }) => sum.plus(paxResult ?? 0), new Decimal(0));
  }

  private publish(runState = this.runState): void {
    const next = this.trip ? readTrip(this.trip, runState) : idleReading;
    const last = this.state.value;
    const hasNew = (fields: (keyof FareMeterReading)[]) =>
      fields.some((field) => next[field] !== last[field]);
    if (hasNew(['runState', 'currChargeName', 'price', 'isFrozen', 'isInWaitingMode'])) {
      // For a passenger who disputes the fare.
      this.logger.info('publish', next);
    }
    if (hasNew(Object.keys(next) as (keyof FareMeterReading)[])) {
      this.state.next(next);
    }
  }
}

function chargeOf({ fareMeterCharge }: ActiveJob): MeterCharge | undefined {
  return (
    fareMeterCharge && { name: fareMeterCharge.name ?? '', passengerRate: fareMeterCharge.passengerRate }
  );
}
