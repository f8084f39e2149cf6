import { linkAddress } from './link-address';

describe('linkAddress', () => {
  it.each([
    ['https://fleet.example/', 'wss://fleet.example/ws/vexo/phone-1'],
    ['http://fleet.example:81', 'ws://fleet.example:81/ws/vexo/phone-1'],
    ['wss://fleet.example/taxis', 'wss://fleet.example/taxis/ws/vexo/phone-1'],
  ])('turns %s into %s', (fleetUrl, address) => {
    expect(linkAddress(fleetUrl, 'phone-1')).toBe(address);
  });
});
