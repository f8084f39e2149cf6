import { firstValue } from '../ui/streams';
import { AddressSearchErrorHandling, AddressSearchWS } from './address-search-ws.service';
import { backOfficeTestBed } from './testing/back-office-test-bed';

describe('AddressSearchWS', () => {
  const leeds = { latitude: 53.8, longitude: -1.55 };
  const nowhere = { latitude: 0, longitude: 0 };

  const setUp = () => {
    const { client, http } = backOfficeTestBed(AddressSearchWS, AddressSearchErrorHandling);
    const answer = (verb: string, reply: object = {}) => {
      const request = http.expectOne(`https://fleet.example/service?${verb}`);
      request.flush(reply);
      return JSON.parse(request.request.serializeBody() as string) as Record<string, unknown>;
    };
    return { client, answer };
  };

  it('finds addresses by their text near a position', async () => {
    const { client, answer } = setUp();
    const found = firstValue(client.addressSearchByText('station', leeds, 4, { session: 'own' }));
    const body = answer('match', {
      count: 1,
      results: [{ address: 'Station Road', premise: '12', postcode: 'LS1 4DY', code: 'STN', latitude: 95 }],
    });

    expect(body).toEqual({
      ...{ userID: 1, max: 20, session: 'own', version: '2.0', match: 'station', shortcuts: 4 },
      ...leeds,
    });
    const { count, addresses } = await found;
    expect(count).toBe(1);
    expect(addresses[0].fullAddressText()).toBe('12 Station Road, LS1 4DY');
    expect(addresses[0]).toMatchObject({ latitude: 0, isNumbered: true });
  });

  it('sends no position that is not known, and takes a reply without results', async () => {
    const { client, answer } = setUp();
    const found = firstValue(client.addressSearchByText('station', nowhere));

    expect(answer('match')).not.toHaveProperty('latitude');
    expect(await found).toEqual({ count: 0, addresses: [] });
  });

  it('counts the searches for one address in one maps session, which ends when the place is found', () => {
    vi.useFakeTimers();
    const { client, answer } = setUp();
    const search = () => {
      client.addressSearchByText('st', leeds, 0, { useMapsSession: true }).subscribe();
      const { session, sessionCount } = answer('match');
      return { session, sessionCount };
    };
    const locate = () => {
      client.locate('Station Road', 'LS1', 'place-1', { useMapsSession: true }).subscribe();
      return answer('locate');
    };

    const { session } = search();
    expect(session).toMatch(/^[0-9a-f-]{36}$/);
    vi.advanceTimersByTime(179_000);
    expect(search()).toEqual({ session, sessionCount: 2 });
    expect(locate()).toMatchObject({ session, sessionCount: 3, googlePlaceId: 'place-1' });

    const next = search();
    expect(next.session).not.toBe(session);
    expect(next.sessionCount).toBe(1);
    vi.advanceTimersByTime(181_000);
    expect(locate()).not.toHaveProperty('session');
    expect(search().session).not.toBe(next.session);
  });
});
