import { TestBed } from '@angular/core/testing';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { FareMeterService } from '../faremeter/fare-meter.service';
import { ActiveJob } from '../jobs/model/active-job';
import { ChargeParser } from '../jobs/model/charge';
import { LocationProvider } from '../location/location-provider';
import { PaymentChargesService } from './payment-charges.service';

const flat = '0¦Fare¦1¦1¦¦¦¦¦0¦';
const surcharge = '9¦Night¦1¦1¦¦¦¦¦0¦';
const distance = '10¦Miles¦1¦1¦¦¦¦¦0¦';
const voucher = '13¦Voucher¦1¦1¦¦¦¦¦0¦';

describe('PaymentChargesService', () => {
  const location = { getCurrentPosition: vi.fn() };
  const jobWith = (charges: string[]) =>
    ActiveJob.init({
      charges: ChargeParser.init(charges),
      distance: 1000,
      lastPosition: { latitude: 52, longitude: -1 } as never,
    });
  let service: PaymentChargesService;

  beforeEach(() => {
    vi.spyOn(console, 'error').mockReturnValue();
    TestBed.configureTestingModule({
      providers: [
        { provide: LocationProvider, useValue: location },
        { provide: FareMeterService, useValue: {} },
        {
          provide: AlertPresenterService,
          useValue: { whileLoading: (_text: unknown, work: () => Promise<unknown>) => work() },
        },
      ],
    });
    service = TestBed.inject(PaymentChargesService);
  });

  it.each([
    [[flat, surcharge], []],
    [
      [flat, surcharge, distance],
      ['Night', 'Miles'],
    ],
    [[flat, surcharge, voucher], ['Voucher']],
  ])('tells the server what it cannot work out itself: %o', (charges, reported) => {
    expect(service.quantitiesForJobComplete(jobWith(charges)).map(({ name }) => name)).toEqual(reported);
  });

  it.each([
    [
      'counts the last metres where they cost something',
      [distance],
      { latitude: 52.001, longitude: -1 },
      1111,
    ],
    ['goes by what it has when there is no position', [distance], new Error('no position'), 1000],
    ['does not wait for a position that nobody pays for', [flat], undefined, 1000],
  ])('%s', async (_, charges, position, metres) => {
    location.getCurrentPosition.mockReset();
    if (position instanceof Error) {
      location.getCurrentPosition.mockRejectedValue(position);
    } else {
      location.getCurrentPosition.mockResolvedValue(position);
    }
    expect(Math.abs((await service.finalDistance(jobWith(charges))) - metres)).toBeLessThan(2);
    expect(location.getCurrentPosition).toHaveBeenCalledTimes(position ? 1 : 0);
  });
});
