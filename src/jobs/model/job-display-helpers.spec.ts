import { WsMsg } from '../../dispatch/messages/ws-msg';
import { ActiveJob, JobRecord, PaymentMethod } from './active-job';
import { ChargeParser } from './charge';
import { JobConfig } from './job-config';
import { JobDisplayHelpers } from './job-display-helpers';

describe('JobDisplayHelpers', () => {
  const config = JobConfig.init(
    Object.assign(new WsMsg.Config(), {
      stdChargeCash: ['0¦Booking¦1¦1', '0¦Levy¦1¦0'],
      stdChargeCc: '0¦Card fee¦0¦2',
    }),
  );

  it.each([
    [PaymentMethod.ACCOUNT, 'user-circle', 'components.jobOffer.paymentMethod.account'],
    ['VOUCHER' as PaymentMethod, undefined, undefined],
  ])('shows the payment method %s', (paymentMethod, icon, label) => {
    const job = ActiveJob.init({ paymentMethod });
    expect(JobDisplayHelpers.paymentMethodIcon(job)).toBe(icon);
    expect(JobDisplayHelpers.paymentMethodLabel(job)).toBe(label);
  });

  it.each<[string, JobRecord, string[]]>([
    ['its own', { charges: ChargeParser.init(['0¦Fare¦1¦9', '0¦Levy¦1¦0']) }, ['Fare']],
    [
      'the standard ones too',
      { charges: ChargeParser.init('0¦Fare¦1¦9'), shouldUseStandardCharges: true },
      ['Fare', 'Booking'],
    ],
    ['none', { charges: null }, []],
  ])('lists with the notes the charges that the passenger pays: %s', (_, record, expected) => {
    const job = ActiveJob.init({ paymentMethod: PaymentMethod.CASH, ...record });
    const charges = JobDisplayHelpers.getJobChargesForDriverNotes(job, config);
    expect(charges.map(({ name }) => name)).toEqual(expected);
  });

  it.each([
    ['without a drop-off', [], true],
    ['with a full address', [{ latitude: 52, longitude: 0, postcode: 'AB1' }], false],
    ['without a postcode', [{ latitude: 52, longitude: 1 }], true],
    ['without a position', [{ postcode: 'AB1' }], true],
    ['that ends with a full address', [{}, { longitude: 1, postcode: 'AB1' }], false],
  ])('tells whether the passenger directs a job %s', (_, places, expected) => {
    const stops = places.map((place) => ({ order: 2, movementOrdinal: 0, ...place }));
    expect(JobDisplayHelpers.hasAnAsDirectedStop(stops)).toBe(expected);
  });
});
