/*
 * Exercises the driver's portal settings against a mocked post, which lets the tests count
 * requests and compare what is written. Readings share one cached answer; a write, a new login or
 * a failed request leads to a fresh one, and the running call count shows where that happens.
 */
import { TestBed } from '@angular/core/testing';
import { defer, Observable } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { firstValue } from '../ui/streams';
import { DriverPropertiesService } from './driver-properties.service';

describe('DriverPropertiesService', () => {
  const properties = {
    goingHome: { isActive: true, defaultTime: 1080 },
    autoBid: { isActive: true, radius: 300, minRadius: 0 },
  };
  const reply = vi.fn((_verb: DriverPortalVerb, _body: object): Promise<object> =>
    Promise.resolve(properties),
  );
  let service: DriverPropertiesService;

  beforeEach(() => {
    reply.mockClear();
    // The call is deferred to the subscription, as flush builds a request before anyone reads it;
    // without defer, such unread requests would be counted too.
    const post = (verb: DriverPortalVerb, body: object) => defer(() => reply(verb, body));
    TestBed.configureTestingModule({ providers: [{ provide: DriverPortalService, useValue: { post } }] });
    service = TestBed.inject(DriverPropertiesService);
  });

  it('asks once, and again after a change, a login or a failure', async () => {
    const read = () => Promise.all([firstValue(service.goingHome), firstValue(service.autoAccept)]);
    expect(await read()).toEqual([properties.goingHome, undefined]);
    await read();
    expect(reply).toHaveBeenCalledTimes(1);

    // At once: the next reader may be in a hurry.
    await firstValue(service.setAutoAccept(true));
    // The first reading, the write, and the reading that the write starts by itself make three.
    expect(reply).toHaveBeenCalledTimes(3);
    await read();
    expect(reply).toHaveBeenCalledTimes(3);

    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    reply.mockRejectedValueOnce(new Error('offline'));
    await expect(read()).rejects.toThrow('offline');
    expect(await read()).toEqual([properties.goingHome, undefined]);
    // The new jwt discards the cached answer, so the fourth call is the one that fails. Both
    // readers share that failure, and the next reading makes the fifth call.
    expect(reply).toHaveBeenCalledTimes(5);
  });

  it('has a range for automatic bids where the portal gives none', async () => {
    expect(await firstValue(service.autoBid)).toEqual({ ...properties.autoBid, maxRadius: 500 });
  });

  // Switching off leaves the value out of the body, so the -1 and the 300 are dropped. A radius of
  // 5005.6 is rounded to 5006.
  it.each<[string, () => Observable<void>, object]>([
    [
      'a home time',
      () => service.setGoingHome(true, 1080),
      { goingHome: { isActive: true, defaultTime: 1080 } },
    ],
    ['no home time', () => service.setGoingHome(false, -1), { goingHome: { isActive: false } }],
    ['a radius', () => service.setAutoBid(true, 5005.6), { autoBid: { isActive: true, radius: 5006 } }],
    ['no radius', () => service.setAutoBid(false, 300), { autoBid: { isActive: false } }],
  ])('writes %s', async (_what, write, body) => {
    await firstValue(write());
    // The write is the first call; the reading that follows it comes second in the list.
    expect(reply.mock.calls[0]).toEqual([DriverPortalVerb.SET_DRIVER_PROPERTIES, body]);
  });
});
