/*
 * Takes a job with a running fare meter to its payment, then checks what pausing has stored and
 * what resuming makes of it. The services are the app's own, apart from the background state and
 * the location. The setup leaves the meter paused, so a test starts at the payment; a second
 * launch plays the restart of the app.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { ChargeCalculationService } from '../faremeter/charge-calculation.service';
import { FareMeterService } from '../faremeter/fare-meter.service';
import { ActiveJob, JobProgression, StopOrder } from '../jobs/model/active-job';
import { ChargeBasis } from '../jobs/model/charge';
import { LocationProvider } from '../location/location-provider';
import { MeterPauseService } from './meter-pause.service';

describe('MeterPauseService', () => {
  // These look the services up at each call, because a launch replaces them.
  const store = () => TestBed.inject(DeviceStoreService);
  const activeJob = () => store().activeJob.value as ActiveJob;
  const reading = () => TestBed.inject(FareMeterService).reading.value;
  const toEnter = () => TestBed.inject(ChargeCalculationService).getVariableCharges(activeJob().charges);

  const launch = () => {
    // Throws away the services with what they hold in memory, the meter's state included.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [
        { provide: AppBackgroundCoreService, useValue: { inBackground: new BehaviorSubject(null) } },
        { provide: LocationProvider, useValue: {} },
      ],
    });
    const message = Object.assign(new WsMsg.Config(), { fareMeterIsEnabled: true, countryCode: 'GBR' });
    TestBed.inject(AppStateService).setSession({ driverConfig: DriverConfig.init(message) });
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    launch();
    TestBed.inject(FareMeterService);
    const job = ActiveJob.init({
      id: 7,
      jobProgression: JobProgression.ARRIVED,
      stops: [
        { order: StopOrder.PICKUP, movementOrdinal: 0 },
        { order: StopOrder.DROPOFF, movementOrdinal: 0 },
      ],
      movements: [{ needsTicketNum: false, isCourier: false, isPaxReg: false }],
      fmTariffs: [{ defaultTariff: 'Day¦300/1000/120/1;20/200/30/5' }],
      charges: [
        {
          chargeBasis: ChargeBasis.ENTERED_BY_DRIVER,
          name: 'Day',
          units: '£',
          driverRate: 1,
          passengerRate: 1,
          accountRate: 0,
        },
      ],
    });
    job.setFMSettings(TestBed.inject(AppStateService).driverConfig.value as DriverConfig);
    store().setActiveJob(job);
    // The meter must run before the pause below, which otherwise does nothing and stores no fare.
    TestBed.inject(FareMeterService).start(job);
    store().updateActiveJob(job, { jobProgression: JobProgression.PAY, currentDestinationIndex: 1 });
    TestBed.inject(MeterPauseService).pause(activeJob());
  });

  afterEach(() => vi.useRealTimers());

  // The fare of 3 is kept as the quantity of a flat rate, so the driver has nothing to enter.
  // Resuming gives the charge its former basis back and starts the meter again.
  it('stores the fare for the payment, and lets the meter go on with it after that', () => {
    expect(activeJob().charges).toMatchObject([{ chargeBasis: ChargeBasis.FLAT_RATE, quantity: 3 }]);
    expect(toEnter()).toEqual([]);
    TestBed.inject(MeterPauseService).resume();
    expect(reading()).toMatchObject({ price: 3, isInterrupted: false });
  });

  // The new meter was never stopped, so it is the original basis kept in the stored charge that
  // tells resume to go on. Resuming changes the basis but not the quantity, which is why the
  // driver finds 3 as the amount to enter.
  it('has the driver go on from the fare so far where a restart has put the meter out', () => {
    // Copied before the launch, as the old store can't be reached through the injector afterwards.
    const stored = activeJob().copy();
    launch();
    store().setActiveJob(stored);
    expect(reading().isInterrupted).toBe(false);
    TestBed.inject(MeterPauseService).resume();
    expect(reading().isInterrupted).toBe(true);
    expect(toEnter()).toMatchObject([{ description: 'Day', amount: 3 }]);
  });
});
