import { TestBed } from '@angular/core/testing';

import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { JobWayService } from './job-way.service';
import { RouteLeg } from './model/route-leg';

/** A way of four stops, whose latitudes tell them apart. */
const stops = {
  PA: ['A', 'B', 'C'],
  PLA: [51_000_000, 52_000_000, 53_000_000],
  PLO: [0, 0, 0],
  DA: 'D',
  DLA: 54_000_000,
  DLO: 0,
  PX: [0, 1, 2, -1],
};

describe('JobWayService', () => {
  let phone: OnJobPhone;
  let routes: (readonly RouteLeg[])[];

  const follow = () => {
    routes = [];
    TestBed.inject(JobWayService).route.subscribe((legs) => routes.push(legs));
  };
  const asked = () =>
    phone.sent('ROQ').map((request) => {
      const { PLA, DLA } = request as { PLA: number; DLA: number };
      return [PLA / 1e6, DLA / 1e6];
    });

  beforeEach(async () => {
    vi.useFakeTimers();
    phone = new OnJobPhone();
    await phone.signOn();
  });

  afterEach(() => vi.useRealTimers());

  it.each([
    [
      'before the pickup, the whole way',
      0,
      {},
      [
        [51, 52],
        [52, 53],
        [53, 54],
      ],
    ],
    ['on the way, from the next stop on', 2, {}, [[53, 54]]],
    ['to the last stop, the leg that leads there', 3, {}, [[53, 54]]],
    [
      'around a stop that is nowhere',
      0,
      { PLA: [51_000_000, null, 53_000_000] },
      [
        [51, 53],
        [53, 54],
      ],
    ],
  ])('asks for the road: %s', async (_, currentDestinationIndex, fields, legs) => {
    phone.accept({ ...stops, ...fields }, { currentDestinationIndex });
    follow();
    await phone.wait(0);
    expect(asked()).toEqual(legs);
  });

  it('asks for each leg once, and again only when the way changes', async () => {
    phone.accept({ PLO: -127_700 });
    follow();
    await phone.wait(0);
    const request = { JN: 1234, QI: 5, HOW: 'Q', NA: true, PLA: 52_000_000, PLO: -0.1277 * 1_000_000 };
    expect(phone.sent('ROQ')).toEqual([expect.objectContaining(request)]);
    await phone.receive('ROP', { TDM: 900, TDU: 60, LA: [52_000_000, 52_045_000], LO: [0, 1_000_000] });
    const path = [
      { latitude: 52, longitude: 0 },
      { latitude: 52.045, longitude: 1 },
    ];
    expect(routes).toEqual([[{ distance: 900, duration: 60, path }]]);

    phone.deviceStore.updateActiveJob({ id: 1234 }, { distance: 500 });
    await phone.wait(10_000);
    expect(asked()).toHaveLength(1);
    await phone.update({ DA: 'Harbour' });
    expect(asked()).toHaveLength(2);
  });

  it('gives up after three attempts, until the way changes', async () => {
    phone.accept();
    follow();
    for (const [ms, attempts] of [
      [0, 1],
      [2999, 1],
      [1, 2],
      [3000, 3],
      [60_000, 3],
    ]) {
      await phone.wait(ms);
      expect(asked()).toHaveLength(attempts);
    }
    await phone.update({ DA: 'Harbour' });
    expect(asked()).toHaveLength(4);
    await phone.receive('ROP', {});
    expect(routes).toMatchObject([[{ path: [] }]]);
  });
});
