import { WsMsg } from '../../dispatch/messages/ws-msg';
import { JobMessageParser } from './job-message-parser';
import { DespatchMethod, JobStop, PaymentMethod, StopOrder } from './job-record';

const read = (fields: object) => JobMessageParser.init(Object.assign(new WsMsg.Job(), fields));

const plain = {
  address: 'B2',
  jobNo: 7,
  jobGeneration: 3,
  currentTime: '1700000000',
  pTime: 'Now',
  payM: '*CASH*',
  charge: '0¦Fare¦1¦12.5',
  despMethod: 1,
  pAddr: ' 1 High Street ',
  pCode: 'AB1 2CD',
  pLat: 52_123_456,
  pLong: -1_500_000,
  pNgrN: '1',
  pNgrE: '1',
  dAddr: 'Station',
  dCode: ' ',
  dLat: 52_000_000,
  dLong: 0,
  dNgrN: '0',
  // Only the text says that there is no position.
  dNgrE: 0,
  pickupQNo: 4,
  qNo: 5,
  name: 'Ada',
  pTelNo: ' ',
  customerStars: 4.5,
  jobAttribs: 'Estate car\n\nChild seat',
  driverNotes: ['Ring the bell', ' '],
};

describe('JobMessageParser', () => {
  it('reads a plain job', () => {
    expect(read(plain)).toMatchObject({
      id: 7,
      generationId: 3,
      origin: 'B2',
      time: new Date(1_700_000_000_000),
      displayTime: 'Now',
      despatchMethod: DespatchMethod.QUEUE_DESPATCH,
      isSharedJob: false,
      movements: [{ movementJobId: 7, needsTicketNum: false, isCourier: false, isPaxReg: false }],
      paymentMethod: PaymentMethod.CASH,
      cardDetails: null,
      charges: [{ name: 'Fare', passengerRate: 12.5 }],
      shouldUseStandardCharges: true,
      passengers: [{ name: 'Ada', telephoneNumber: undefined, rating: 4.5 }],
      attributes: ['Estate car', 'Child seat'],
      driverNotes: ['Ring the bell', undefined],
      repriceOnComplete: true,
      stops: [
        {
          order: StopOrder.PICKUP,
          address: '1 High Street',
          postcode: 'AB1 2CD',
          latitude: 52.123456,
          longitude: -1.5,
          queue: { id: 4 },
          hasNotesToBeRead: true,
          movementOrdinal: 0,
        },
        {
          order: StopOrder.DROPOFF,
          postcode: undefined,
          latitude: undefined,
          longitude: 0,
          queue: { id: 5 },
          hasNotesToBeRead: false,
        },
      ],
    });
  });

  it('reads what each movement of a shared job has', () => {
    const shared = read({
      jobNo: 9,
      movementJob: [10, 11],
      askForTicket: [false, true],
      payM: ['CCARD', 'ACCOUNT'],
      accNo: ['', 'A1'],
      ccNo: ['**** 4242', ''],
      charge: ['0¦A', '0¦B', ' ', '0¦C'],
      noStdCharges: [true, false],
      needSign: [0, 1],
    });
    expect(shared).toMatchObject({
      isSharedJob: true,
      movements: [{ movementJobId: 10 }, { movementJobId: 11, needsTicketNum: true }],
      paymentMethod: [PaymentMethod.CARD, PaymentMethod.ACCOUNT],
      accountDetails: [null, { accountNumber: 'A1' }],
      cardDetails: [{ cardNumber: '**** 4242' }, null],
      charges: [[{ name: 'A' }, { name: 'B' }], [{ name: 'C' }]],
      shouldUseStandardCharges: [false, true],
      requiresSignature: [false, true],
    });
  });

  // A list of one may come as its only value, and the other way round.
  it.each([
    ['a shared job', 8, { aaReq: true, noStdCharges: true, payM: 'CASH' }, [true], [false], ['CASH'], [[]]],
    ['a plain job', 7, { aaReq: [true], noStdCharges: [true], payM: ['CASH'] }, true, false, 'CASH', []],
  ])(
    'gives %s with one movement values of its kind',
    (_, movementJob, fields, ringbackArriveReq, shouldUseStandardCharges, paymentMethod, charges) => {
      expect(read({ jobNo: 7, movementJob, ...fields })).toMatchObject({
        ringbackArriveReq,
        shouldUseStandardCharges,
        paymentMethod,
        charges,
      });
    },
  );

  it.each([
    [undefined, [true, true]],
    [true, [false, false]],
    [[true], [false, true]],
  ])('takes "no standard charges: %s" for every journey that it names', (noStdCharges, expected) => {
    expect(read({ jobNo: 9, movementJob: [9, 10], noStdCharges })).toMatchObject({
      shouldUseStandardCharges: expected,
    });
  });

  it('orders the stops between the first and the last by their place', () => {
    const { stops } = read({
      pAddr: ['a', 'b', 'c', 'd'],
      dAddr: ['e', 'f'],
      placeIndex: [2, -1, 0, 2, undefined, 0],
      movementOrdinal: [-1, 1],
    });
    expect(stops?.map((stop) => stop.order)).toEqual([
      StopOrder.PICKUP,
      StopOrder.DROPOFF,
      StopOrder.PICKUP,
      StopOrder.VIA,
      StopOrder.VIA,
      StopOrder.DROPOFF,
    ]);
    expect(stops?.map((stop) => stop.movementOrdinal)).toEqual([0, 1, 0, 0, 0, 0]);
  });

  it('gives a job a drop-off whose passenger says on the way where it is', () => {
    const { stops, repriceOnComplete } = read({ jobNo: 7, pAddr: 'High Street' });
    expect(stops?.map(({ order, address }) => [order, address])).toEqual([
      [StopOrder.PICKUP, 'High Street'],
      [StopOrder.DROPOFF, undefined],
    ]);
    expect(repriceOnComplete).toBe(true);
  });

  it('reads the passenger register', () => {
    const { stops } = read({
      pAddr: ['a', 'b'],
      dAddr: 'c',
      name: ['Ada', 'Ben', ''],
      addrsAccuser: [21, 22, 0],
      addrsIsPaxreg: [1, 1, 0],
      addrsIsNoshow: [1, 2, 0],
      addrsNoshowReason: ['', 'Ill', ''],
    });
    expect(stops?.map((stop: JobStop) => stop.paxRegDetails)).toEqual([
      { uid: 21, name: 'Ada', isPresent: true },
      { uid: 22, name: 'Ben', isPresent: false, absenceReason: 'Ill' },
      { uid: 0 },
    ]);
  });

  it('gives each tariff the waiting time of exactly its name', () => {
    const { fmTariffs } = read({
      fareMeterTariff: 'Day¦1/2/3/4\nNight¦5/6/7/8\n',
      fareMeterWaitingModeTariff: ['night¦1/1/1', 'Day¦2/2/2'],
    });
    expect(fmTariffs).toEqual([
      { defaultTariff: 'Day¦1/2/3/4', waitingTimeTariff: 'Day¦2/2/2' },
      { defaultTariff: 'Night¦5/6/7/8', waitingTimeTariff: null },
    ]);
  });

  it('takes numbers that are none, and those that nothing can have, for absent', () => {
    const job = read({
      ...{ jobNo: 'x', jobGeneration: {}, currentTime: '9'.repeat(20) },
      ...{ pAddr: ['A', 'B'], dAddr: 'C', movementOrdinal: [99_999_999, 1.5, 2] },
    });
    expect(job.stops?.map(({ movementOrdinal }) => movementOrdinal)).toEqual([0, 0, 2]);
    for (const field of ['id', 'generationId', 'time']) {
      expect(job).not.toHaveProperty(field);
    }
  });

  it('leaves out what an update does not say, so that it stands', () => {
    const update = (fields: object) =>
      JobMessageParser.init(Object.assign(new WsMsg.Job(), { jobNo: 7, ...fields }), true);
    expect(update({ charge: '0¦Fare' })).toEqual({
      id: 7,
      charges: [expect.objectContaining({ name: 'Fare' })],
    });
    // With the whole way it tells the whole job: what has gone from it is not sent.
    const whole = update({ pAddr: 'a', dAddr: 'b' });
    expect(whole).toMatchObject({ driverNotes: [], charges: [], asDirectedPricedAtPD: false });
    for (const field of ['time', 'displayTime', 'paymentMethod', 'requiresSignature', 'attributes']) {
      expect(whole).not.toHaveProperty(field);
    }
  });
});
