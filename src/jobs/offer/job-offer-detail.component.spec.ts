import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';

import english from '../../assets/i18n/en.json';
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { DriverConfig } from '../../dispatch/model/driver-config';
import { LocationProvider } from '../../location/location-provider';
import { ActiveJob, JobRecord, PaymentMethod, StopOrder } from '../model/active-job';
import { ChargeParser } from '../model/charge';
import { JobConfig } from '../model/job-config';
import { JobOfferDetailComponent } from './job-offer-detail.component';
import type { OfferedJob } from './offered-charges';

const { PICKUP, VIA, DROPOFF } = StopOrder;
const stop = (address: string, order: StopOrder, movementOrdinal = 0) => ({
  address,
  order,
  movementOrdinal,
});

const jobWith = (more: JobRecord = {}) =>
  ActiveJob.init({
    stops: [stop('High Street', PICKUP), stop('School', VIA), stop('Station', DROPOFF)],
    passengers: [{ name: 'Ann' }],
    paymentMethod: PaymentMethod.CARD,
    driverNotes: ['Ring twice', undefined, 'Gate 4'],
    attributes: ['Estate'],
    charges: ChargeParser.init([
      '0¦Fare¦12.5¦20¦£',
      '0¦Levy¦0¦3¦£',
      '1¦Parking¦1¦1¦£',
      '9¦Surcharge¦1¦1¦£',
      '13¦Voucher¦1¦1¦£',
    ]),
    ...more,
  });

describe('JobOfferDetailComponent', () => {
  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideTranslateService({ lang: 'en' }), { provide: LocationProvider, useValue: {} }],
    });
    TestBed.inject(TranslateService).setTranslation('en', english);
  });

  /** Every text on the screen, in order. */
  function shown(settings: object, job: OfferedJob = jobWith()): string[] {
    const view = TestBed.createComponent(JobOfferDetailComponent);
    view.componentRef.setInput('jobOffer', job);
    view.componentRef.setInput('configuration', JobConfig.init(Object.assign(new WsMsg.Config(), settings)));
    view.detectChanges();
    const leaves = (view.nativeElement as Element).querySelectorAll(
      'app-stop-list-item, dt, dd, p, li, .filler',
    );
    return Array.from(leaves, (leaf) => leaf.textContent.trim()).filter((text) => text);
  }

  const charges = { joShowCharges: 'Y', joShowFlatCharges: 'Y', countryCode: 'GBR' };

  it.each<[string, object, string[], JobRecord?]>([
    ['nothing', {}, []],
    ['where from', { joShowPickup: 'Y' }, ['High Street', 'School']],
    ['where to', { joShowDest: 'Y' }, ['Station']],
    ['who and how', { joShowPassengerName: 'Y', joShowType: 'Y' }, ['Card', 'Ann']],
    [
      'notes and attributes',
      { joShowDriverNotes: 'Y', joShowJobAttribs: 'Y' },
      ['Estate', 'Ring twice\nGate 4'],
    ],
    ['a voucher', { joShowVoucherCharge: 'Y' }, ['Job has Voucher']],
    ['what it brings the driver', charges, ['Fare', '£12.50', 'Parking', 'entered at the end']],
    ['no flat charges', { joShowCharges: 'Y' }, ['Parking', 'entered at the end']],
    ['the total of a card job', { ...charges, hideCcardCharges: 'Y' }, ['Total', '£13.50']],
    [
      'the total of no other job',
      { ...charges, countryCode: 'DEU', hideCcardCharges: 'Y' },
      ['Fare', '€12.50', 'Parking', 'entered at the end'],
      { paymentMethod: PaymentMethod.CASH },
    ],
    [
      'the standard charges that the job lacks',
      { ...charges, stdChargeCc: ['0¦FARE¦1¦1¦£', '0¦Booking¦2¦2¦£'] },
      ['Fare', '£12.50', 'Parking', 'entered at the end', 'Booking', '£2.00'],
      { shouldUseStandardCharges: true },
    ],
  ])('shows %s', (_, settings, texts, more) => {
    const job = jobWith(more);
    const before = JSON.stringify(job.serialize());
    expect(shown(settings, job)).toEqual(texts);
    expect(JSON.stringify(job.serialize())).toBe(before);
  });

  describe('on the meter', () => {
    const fleet = (more: object = {}) =>
      DriverConfig.init(
        Object.assign(new WsMsg.Config(), { countryCode: 'GBR', fareMeterIsEnabled: true, ...more }),
      );
    const metered = () =>
      jobWith({
        paymentMethod: PaymentMethod.CASH,
        movements: [{ movementJobId: 1, needsTicketNum: false, isCourier: false, isPaxReg: false }],
        charges: ChargeParser.init(['1¦Day¦1¦1¦£', '10¦Night¦1¦1¦£', '1¦Parking¦1¦1¦£']),
        fmTariffs: ['Day¦300/1000/120/1', 'Night¦420/1000/120/1'].map((defaultTariff) => ({ defaultTariff })),
      });
    const parking = ['Parking', 'entered at the end'];

    it.each<[string, DriverConfig, boolean, string[]]>([
      ['one tariff', fleet(), false, ['Day', 'on the meter', ...parking]],
      [
        'a tariff that the driver chooses',
        fleet(),
        true,
        ['Day', 'on the meter', 'Night', 'on the meter', ...parking],
      ],
      [
        'a taximeter that the driver reads',
        fleet({ hasSimpleTaximeter: 'Y' }),
        false,
        ['Day', 'entered at the end', ...parking],
      ],
    ])('shows who finds the fare of %s', (_, config, isSelecting, texts) => {
      const job = metered();
      job.setFMSettings(config, isSelecting);
      expect(shown(charges, job)).toEqual(texts);
    });

    it('gives no total', () => {
      const job = metered();
      job.paymentMethod = PaymentMethod.CARD;
      job.setFMSettings(fleet());
      expect(shown({ ...charges, hideCcardCharges: 'Y' }, job)).toEqual(['Total', 'on the meter']);
    });
  });

  it('tells whoever cannot see the icons which address is which', () => {
    const view = TestBed.createComponent(JobOfferDetailComponent);
    view.componentRef.setInput('jobOffer', jobWith());
    const settings = Object.assign(new WsMsg.Config(), { joShowPickup: 'Y', joShowDest: 'Y' });
    view.componentRef.setInput('configuration', JobConfig.init(settings));
    view.detectChanges();
    const icons = (view.nativeElement as Element).querySelectorAll('[role=img]');
    expect(Array.from(icons, (icon) => icon.ariaLabel)).toEqual(['Pickup', 'Via', 'Drop-off']);
  });

  it('leaves what differs between the rides of a shared job to each of them', () => {
    const job = jobWith({
      isSharedJob: true,
      stops: [stop('A', PICKUP, 0), stop('B', PICKUP, 1), stop('C', DROPOFF, 0), stop('D', DROPOFF, 1)],
      passengers: [{ name: 'Ann' }, { name: 'Bob' }, { name: 'Ann' }, { name: 'Bob' }],
      paymentMethod: [PaymentMethod.CASH, PaymentMethod.ACCOUNT],
      charges: [ChargeParser.init('0¦Fare¦5¦5¦£'), ChargeParser.init('0¦Fare¦7¦7¦£')],
    });
    const settings = {
      ...charges,
      joShowPickup: 'Y',
      joShowDest: 'Y',
      joShowPassengerName: 'Y',
      joShowType: 'Y',
    };
    expect(shown(settings, job)).toEqual(['A', 'B', 'C', 'D']);
    expect(shown(settings, job.splitSharedJob()[1])).toEqual(['B', 'D', 'Account', 'Fare', '£7.00', 'Bob']);
  });
});
