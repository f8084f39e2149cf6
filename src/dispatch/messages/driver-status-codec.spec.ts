import { DriverStatusCodec, DriverStatusFlags } from './driver-status-codec';

describe('DriverStatusCodec', () => {
  it('sets the bits of the flags that are true, and of nothing else', () => {
    const state = { isSignedOn: true, isBookedOn: true, isOndrel: true, onBreak: false, notify: true };
    expect(DriverStatusCodec.encode(state)).toBe(1042);
  });

  it('reads back every flag', () => {
    const all = Object.values(DriverStatusFlags).reduce((sum, bit) => sum + bit, 0);
    expect(all).toBe(32_767);
    expect(new Set(Object.values(DriverStatusCodec.decode(all)))).toEqual(new Set([true]));
    for (const [flag, bit] of Object.entries(DriverStatusFlags)) {
      const on = Object.entries(DriverStatusCodec.decode(bit)).filter(([, value]) => value);
      expect(on).toEqual([[flag, true]]);
    }
  });
});
