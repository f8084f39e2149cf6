import { Address, AddressClass, AddressJSON } from './address';

const address = (fields: Partial<Address>) => Object.assign(new Address(), fields);

describe('Address', () => {
  it.each([
    {
      fields: { code: 'HQ', premise: '12', addressText: 'High Street, Leeds', postCode: 'LS1 1AA' },
      full: 'HQ, 12 High Street, Leeds, LS1 1AA',
      withoutCode: '12 High Street, Leeds, LS1 1AA',
      short: 'HQ, 12 High Street, LS1 1AA',
    },
    {
      fields: { premise: 'Rose Cottage', addressText: 'Mill Lane, York', postCode: 'YO1 7HH' },
      full: 'Rose Cottage, Mill Lane, York, YO1 7HH',
      withoutCode: 'Rose Cottage, Mill Lane, York, YO1 7HH',
      short: 'Rose Cottage, Mill Lane, YO1 7HH',
    },
    { fields: { postCode: 'YO1 7HH' }, full: 'YO1 7HH', withoutCode: 'YO1 7HH', short: 'YO1 7HH' },
  ])('reads as $full', ({ fields, full, withoutCode, short }) => {
    const { fullAddressText, shortAddressText } = Address.prototype;
    expect(fullAddressText.call(address(fields))).toBe(full);
    expect(fullAddressText.call(address(fields), false)).toBe(withoutCode);
    expect(shortAddressText.call(address(fields))).toBe(short);
  });

  it('splits for the lines of a map label', () => {
    const place = address({ premise: '12', addressText: 'High Street, Leeds', postCode: 'LS1 1AA' });

    expect([place.addressFirstSubstring(), place.addressSecondSubstring()]).toEqual([
      '12 High Street',
      'Leeds, LS1 1AA',
    ]);
    expect([
      place.mapAddressFirstSubstring(),
      place.mapAddressSecondSubstring(),
      place.mapAddressThirdSubstring(),
    ]).toEqual(['12 High Street', 'Leeds', 'LS1 1AA']);
  });

  it('comes back whole from its written form, its notes included', () => {
    const place = address({
      addressText: 'High Street',
      latitude: 53.8,
      addressClass: AddressClass.AIRPORT,
      driverNotes: 'Ring twice',
      includeDNotes: true,
      isDropoff: false,
      time: new Date(1_700_000_000_000),
      noShow: true,
      noShowTime: new Date(1_700_000_060_000),
    });
    const written = JSON.parse(JSON.stringify(place)) as AddressJSON;

    expect(written).toMatchObject({ notes: 'Ring twice', includeNotes: true, time: 1_700_000_000 });
    expect(written).not.toHaveProperty('localTime');
    expect(new Address().initWithJSON(written)).toEqual(place);
    expect(new Address().initWithJSON({ driverNotes: 'Ring twice' }).driverNotes).toBe('Ring twice');
  });

  it('reads what the search server knows of a place', () => {
    const json = {
      address: 'HQ, High Street',
      code: 'HQ',
      latitude: 95,
      longitude: -1.5,
      driverNotes: 'Ring twice',
      usedWhat3Words: true,
      time: '231114221320',
      localTime: '',
      arrivalTime: '691231235959',
      onBoardTime: '2311142213',
    };

    expect(new Address().initWithSmartServerJSON(json)).toMatchObject({
      ...{ addressText: 'High Street', code: 'HQ', latitude: 0, longitude: -1.5 },
      ...{ driverNotes: 'Ring twice', includeDNotes: true, w3w: 'set.by.tolvexResponse' },
      ...{ time: new Date(2023, 10, 14, 22, 13, 20), localTime: null },
      ...{ arrivalTime: new Date(1969, 11, 31, 23, 59, 59), onBoardTime: new Date(NaN) },
    });
    expect(new Address().initWithSmartServerJSON(json, true)).toMatchObject({
      ...{ addressText: 'HQ, High Street', code: '' },
    });
  });

  it('lays what it knows over another address', () => {
    const base = address({
      premise: '12',
      addressText: 'High Street',
      postCode: 'LS1',
      latitude: 53.8,
      noShow: true,
    });
    const laid = address({ addressText: 'Mill Lane', name: 'Ann' }).overwriteCopy(base);

    expect(laid).toMatchObject({ premise: '', addressText: 'Mill Lane', postCode: 'LS1', name: 'Ann' });
    expect(laid).toMatchObject({ latitude: 53.8, noShow: true });
    expect(base.addressText).toBe('High Street');
  });
});
