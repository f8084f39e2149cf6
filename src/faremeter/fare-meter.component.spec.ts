import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import english from '../assets/i18n/en.json';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { ActiveJob, JobProgression, JobRecord, PaymentMethod, StopOrder } from '../jobs/model/active-job';
import { Charge, ChargeBasis } from '../jobs/model/charge';
import { LocationProvider } from '../location/location-provider';
import { FareMeterComponent } from './fare-meter.component';
import { FareMeterService } from './fare-meter.service';
import { FareMeterReading, FareMeterRunState, idleReading } from './model/fare-meter-reading';
import { OnJobFareDisplayService } from './on-job-fare-display.service';
import { TariffPickerService } from './tariff-picker.service';

const running: FareMeterReading = {
  ...idleReading,
  runState: FareMeterRunState.RUNNING,
  price: 12.3,
  currChargeName: 'Day',
  distance: 2414,
  waitingTime: 3725,
};

const charge = (chargeBasis: ChargeBasis, more: Partial<Charge> = {}): Charge => ({
  chargeBasis,
  name: `${chargeBasis}`,
  driverRate: 1,
  passengerRate: 1,
  accountRate: 0,
  ...more,
});
const fare = charge(ChargeBasis.FLAT_RATE, { passengerRate: 10 });
const byDistance = charge(ChargeBasis.DEVICE_DISTANCE, { formula: '2,1,0/1,1,0/*' });

describe('the panel of the fare', () => {
  const reading = new BehaviorSubject(idleReading);
  const canManuallySelectTariff = new BehaviorSubject(false);
  const onManuallySelectTariff = vi.fn();
  let screen: () => HTMLElement;

  /** With a blank between elements. */
  const text = () =>
    screen()
      .innerHTML.replaceAll(/<[^>]*>|\s+/g, ' ')
      .replaceAll(/ +/g, ' ')
      .trim();
  const configure = (settings: object = {}) =>
    TestBed.inject(AppStateService).setSession({
      driverConfig: DriverConfig.init(Object.assign(new WsMsg.Config(), settings)),
    });

  beforeEach(() => {
    reading.next(idleReading);
    canManuallySelectTariff.next(false);
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: LocationProvider, useValue: {} },
        { provide: TariffPickerService, useValue: { canManuallySelectTariff, onManuallySelectTariff } },
        {
          provide: FareMeterService,
          useValue: {
            reading,
            get runState() {
              return reading.value.runState;
            },
          },
        },
      ],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
    configure();
    const fixture = TestBed.createComponent(FareMeterComponent);
    fixture.componentRef.setInput('currencyCode', 'GBP');
    screen = () => {
      fixture.detectChanges();
      return fixture.nativeElement as HTMLElement;
    };
  });

  it.each<[Partial<FareMeterReading>, string]>([
    [{}, '£12.30'],
    [{ canUseTariffLabel: true }, 'Day £12.30'],
    [{ canUseMeteredBreakdown: true }, '£12.30 W.Time 1:02:05 Distance 1.5 Miles'],
    [{ isInWaitingMode: true, canUseTariffLabel: true }, 'Waiting mode on £12.30'],
    [{ isInWaitingMode: true, isFrozen: true }, 'Fare Meter Stopped £12.30'],
  ])('shows of the meter, with %o: %s', (more, shown) => {
    reading.next({ ...running, ...more });
    expect(text()).toBe(shown);
  });

  it('lets the driver change the tariff', () => {
    canManuallySelectTariff.next(true);
    expect(text()).toBe('');
    reading.next(running);
    expect(text()).toBe('Change tariff £12.30');
    screen().querySelector('button')?.click();
    expect(onManuallySelectTariff).toHaveBeenCalledOnce();
  });

  describe('without the meter', () => {
    const show = (record: JobRecord) =>
      TestBed.inject(OnJobFareDisplayService).update(
        ActiveJob.init({
          showFareDuringJob: true,
          paymentMethod: PaymentMethod.CASH,
          jobProgression: JobProgression.POB,
          stops: [{ order: StopOrder.DROPOFF, movementOrdinal: 0 }],
          charges: [fare],
          ...record,
        }),
      );

    it.each<[string, JobRecord, string]>([
      ['a fixed one', {}, 'Fixed Fare: £10.00'],
      ['nothing to pay', { charges: undefined }, 'Fixed Fare: £0.00'],
      // 3000 m are 1.8 miles.
      ['one by the distance', { charges: [fare, byDistance], distance: 3000 }, 'Fixed Fare: £13.00'],
      [
        'one that the driver adds to',
        { charges: [fare, charge(ChargeBasis.ENTERED_BY_DRIVER)] },
        'Current Fare excluding extras: £10.00',
      ],
      ['one on account', { paymentMethod: PaymentMethod.ACCOUNT }, ''],
      ['one by card, which the fleet keeps to itself', { paymentMethod: PaymentMethod.CARD }, ''],
      ['one before the pickup', { stops: [{ order: StopOrder.PICKUP, movementOrdinal: 0 }] }, ''],
      ['one that is not to be shown', { showFareDuringJob: false }, ''],
    ])('shows of the fare, with %s: %o %s', (_, record, shown) => {
      configure({ hideCcardCharges: 'Y' });
      show(record);
      expect(text()).toBe(shown);
    });

    it('gives way to the meter', () => {
      show({});
      reading.next(running);
      expect(text()).toBe('£12.30');
      show({});
      reading.next(idleReading);
      expect(text()).toBe('');
    });
  });
});
