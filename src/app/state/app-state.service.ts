import { inject, Injectable } from '@angular/core';
import { combineLatest, distinctUntilChanged, filter, map, merge, Observable } from 'rxjs';

import { DriverStatusCodec } from '../../dispatch/messages/driver-status-codec';
import { LoggingService } from '../../logging/logging.service';
import type { OnboardingDriver } from '../../onboarding/model/onboarding-driver';
import type { OnboardingVehicle } from '../../onboarding/model/onboarding-vehicle';
import type { QueueListItem } from '../../queues/model/queue-list-item';
import { derivedValue, ObservableValue } from '../../ui/streams';
import { developerOptions, DevicePreferences } from './device-preferences';
import { DeviceStoreService } from './device-store.service';
import {
  changeDriverState,
  DriverState,
  DriverStateChanges,
  isOnJob,
  newDriverState,
  stateOnJob,
} from './driver-state';
import { Environment } from './environment';
import { MergingSubject } from './merging-subject';
import { OrderedSubject } from './ordered-subject';
import type { DriverAndFleet } from './per-driver-and-fleet';
import { newSession, Session } from './session';

/** What is true now and ends with the app: the login, the driver's state, and what is on offer. */
@Injectable({ providedIn: 'root' })
export class AppStateService {
  private readonly logger = inject(LoggingService).getLogger('AppStateService');
  private readonly deviceStore = inject(DeviceStoreService);

  private readonly states = {
    session: new MergingSubject<Session>(newSession),
    driver: new OrderedSubject<DriverState>(newDriverState),
    driverInitialised: new OrderedSubject(false),
    currentQueue: new OrderedSubject<QueueListItem | null>(null),
    jobOffer: new OrderedSubject(0),
    fojOffer: new OrderedSubject(0),
    advanceJob: new OrderedSubject(false),
    onboardingDriver: new OrderedSubject<OnboardingDriver | null>(null),
    onboardingVehicles: new OrderedSubject<readonly OnboardingVehicle[] | null>(null),
  };

  /** Whose onboarding is held. */
  private onboardingOwner = '';

  /** Null once logged out. */
  readonly session: ObservableValue<Session | null> = this.states.session;
  readonly isLoggedOn = derivedValue(this.session, (session) => !!session?.jwt, distinctUntilChanged());
  /** Null while signed off; repeats itself whenever anything in the session changes. */
  readonly driverConfig = derivedValue(this.session, (session) => session?.driverConfig ?? null);

  /** The driver's flags: each state that differs from the last one, and each that is to be reported now. */
  readonly driverStatus = derivedValue(
    this.states.driver,
    (state) => state,
    distinctUntilChanged(
      (last, next) => !next.notify && DriverStatusCodec.encode(last) === DriverStatusCodec.encode(next),
    ),
  );
  readonly isSignedOn = derivedValue(this.states.driver, (state) => state.isSignedOn, distinctUntilChanged());
  readonly isBookedOn = derivedValue(this.states.driver, (state) => state.isBookedOn, distinctUntilChanged());
  /** Turns true once the job of the last run is taken up again or dropped; until then nothing is reported. */
  readonly isDriverStatusInitialised: ObservableValue<boolean> = this.states.driverInitialised;

  /** The queue that the driver is booked on. */
  readonly currentQueue: ObservableValue<QueueListItem | null> = this.states.currentQueue;
  /** Id of the job on offer, 0 for none. */
  readonly isOnJobOffer: ObservableValue<number> = this.states.jobOffer;
  /** Id of the follow-on job on offer, 0 for none. */
  readonly isOnFojOffer: ObservableValue<number> = this.states.fojOffer;
  /** Id of the offer that the driver has to answer, of either kind, 0 for none. */
  readonly currentOffer: Observable<number> = combineLatest([this.isOnJobOffer, this.isOnFojOffer]).pipe(
    map(([job, followOnJob]) => job || followOnJob),
    distinctUntilChanged(),
  );
  readonly hasOffer: Observable<boolean> = this.currentOffer.pipe(
    map((id) => id !== 0),
    distinctUntilChanged(),
  );
  /**
   * The driver has no time for anything that can wait: a job is on offer, also when somebody begins to listen, or has
   * begun without that.
   */
  readonly newWork: Observable<unknown> = merge(this.isOnJobOffer, this.deviceStore.jobHandover).pipe(
    filter(Boolean),
  );
  /** The in-car box asks to move the active job on. */
  readonly shouldAdvanceJobStateFromKelvoBox: ObservableValue<boolean> = this.states.advanceJob;
  readonly onboardingDriver: ObservableValue<OnboardingDriver | null> = this.states.onboardingDriver;
  readonly onboardingVehicles: ObservableValue<readonly OnboardingVehicle[] | null> =
    this.states.onboardingVehicles;

  constructor() {
    this.deviceStore.jobHandover.subscribe((job) => this.setDriverStatus(stateOnJob(job)));
  }

  /** Whose records the phone reads and writes now; null while no fleet is known. */
  get driverAndFleet(): DriverAndFleet | null {
    const driver = this.deviceStore.user.value?.id;
    const fleet = this.session.value?.fleet?.fleetID;
    return driver != null && fleet != null ? [driver, fleet] : null;
  }

  /** The build belongs to one fleet. */
  get isWhitelabelApp(): boolean {
    return Environment.siteId !== '';
  }

  /** With an offer to answer, or a job, the driver has no time for anything that can wait. */
  get isEngaged(): boolean {
    return this.isOnJobOffer.value !== 0 || isOnJob(this.driverStatus.value);
  }

  /** Changes the given fields of the session, or starts one. */
  setSession(changes: Partial<Session>): void {
    this.states.session.next(changes);
    if (this.holdsOnboarding && this.onboardingOwner !== String(this.driverAndFleet)) {
      this.clearOnboarding();
    }
  }

  clearSession(): void {
    this.states.session.clear();
    this.clearOnboarding();
  }

  setDriverStatus(changes: DriverStateChanges): void {
    const { isToDelaySetDriverStatus, setDriverStatusDelayTimeout } = this.developerOptions;
    afterDelay(isToDelaySetDriverStatus, setDriverStatusDelayTimeout, () =>
      this.states.driver.next(changeDriverState(this.states.driver.value, changes)),
    );
  }

  markDriverStatusAsInit(): void {
    const { isToDelayMarkDriverStatusAsInit, markDriverStatusAsInitDelayTimeout } = this.developerOptions;
    afterDelay(isToDelayMarkDriverStatusAsInit, markDriverStatusAsInitDelayTimeout, () => {
      this.states.driverInitialised.next(true);
      this.logger.info('markDriverStatusAsInit', 'Driver Status has been initialised....');
    });
  }

  /** Books the driver off, and tells the server: always when it is off a queue, else only if that is news. */
  forceBookOff(queue: Pick<QueueListItem, 'id'> | null): void {
    this.setDriverStatus({ wantsBookingOn: false, ...(queue ? { notify: true } : { notifyOnChange: true }) });
  }

  setCurrentQueue(queue: QueueListItem | null): void {
    this.states.currentQueue.next(queue);
  }

  setIsOnJobOffer(jobId: number): void {
    this.states.jobOffer.next(jobId);
  }

  setIsOnFojOffer(jobId: number): void {
    this.states.fojOffer.next(jobId);
  }

  setShouldAdvanceJobStateFromKelvoBox(shouldAdvance: boolean): void {
    this.states.advanceJob.next(shouldAdvance);
  }

  setOnboardingDriver(driver: OnboardingDriver): void {
    this.onboardingOwner = String(this.driverAndFleet);
    this.states.onboardingDriver.next(driver);
  }

  setOnboardingVehicle(vehicles: readonly OnboardingVehicle[]): void {
    this.onboardingOwner = String(this.driverAndFleet);
    this.states.onboardingVehicles.next(vehicles);
  }

  private get holdsOnboarding(): boolean {
    return !!(this.onboardingDriver.value ?? this.onboardingVehicles.value);
  }

  private clearOnboarding(): void {
    if (this.holdsOnboarding) {
      this.states.onboardingDriver.next(null);
      this.states.onboardingVehicles.next(null);
    }
  }

  private get developerOptions(): DevicePreferences {
    return developerOptions(this.deviceStore.devicePreferences.value);
  }
}

function afterDelay(isDelayed: boolean, seconds: number, run: () => void): void {
  if (isDelayed) {
    setTimeout(run, seconds * 1000);
  } else {
    run();
  }
}
