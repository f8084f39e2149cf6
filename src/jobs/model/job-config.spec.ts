import { WsMsg } from '../../dispatch/messages/ws-msg';
import { JobConfig } from './job-config';
import { SetDestinationFlags, SetDestinationMode } from './set-destination';

describe('JobConfig', () => {
  const read = (settings: object) => JobConfig.init(Object.assign(new WsMsg.Config(), settings));

  it('has no rule on that the fleet has not set', () => {
    const config = read({});
    const on = Object.entries(config).filter(([, value]) => value === true);
    expect(on.map(([name]) => name)).toEqual([
      'canConvertRadioCashJobToCard',
      'canConvertStreetCashJobToCard',
    ]);
    expect(config).toMatchObject({
      maxRejects: 0,
      offerTimeout: NaN,
      prePobProblem: [],
      postPobProblem: [],
      paxRegNoShowOptions: [],
      minimumRadii: { arrive: undefined, completeByQueue: undefined },
      standardCharges: { cash: undefined },
      setDestinationMode: SetDestinationMode.QUEUES_ONLY,
    });
  });

  it.each([
    [{ maxReject: '4' }, { maxRejects: 4 }],
    [{ maxReject: '-3' }, { maxRejects: 0 }],
    [{ joShowDest: 'y' }, { showDest: false }],
    [{ pdRadius: 150, arriveRadius: 0 }, { minimumRadii: { complete: 150, completeByQueue: 150 } }],
    [{ pdRadius: 150, pdQueueRadius: 500 }, { minimumRadii: { complete: 150, completeByQueue: 500 } }],
    [{ allowProgressToComplete: 'N' }, { completeRequiresAck: true }],
    [{ cannotCcConvRadio: 'Y' }, { canConvertRadioCashJobToCard: false }],
    [
      { paxRegNoshow: 'Ill', prePobProb: ['Late', 'Lost'] },
      { paxRegNoShowOptions: ['Ill'], prePobProblem: ['Late', 'Lost'] },
    ],
  ])('reads %j', (settings, expected) => {
    expect(read(settings)).toMatchObject(expected);
  });

  it('marks the standard charges as such', () => {
    expect(read({ stdChargeCc: '0¦Booking¦1¦2' }).standardCharges).toMatchObject({
      cash: undefined,
      card: [{ name: 'Booking', passengerRate: 2, isStdCharge: true }],
    });
  });

  it('puts the ways to set a destination together', () => {
    const { setDestinationMode } = read({ addrsShUser: 1, addrsShMob: 1, setDestByAddrSearch: 'Y' });
    expect(setDestinationMode).toBe(45);
    expect(SetDestinationFlags.includes('addressWSSearch', setDestinationMode)).toBe(true);
    expect(SetDestinationFlags.includes('allShortCuts', setDestinationMode)).toBe(false);
  });
});
