/*
 * Drives a LocationFilter with fixes one second apart and checks which it accepts and how many
 * good ones win back its trust. `take` plays the caller: it builds the next fix, hands over the
 * last accepted one with the settings, and keeps the result. `recovery` repeats that until a fix
 * is accepted. The state is new for each test, but within a test the calls build on each other, so
 * their order counts.
 */
import { LoggingService } from '../../logging/logging.service';
import { LocationFilter } from './location-filter';
import { LocationFix, PositionWatchMode } from './location-fix';

const start = Date.UTC(2025, 5, 1, 12);
const fleetSettings = {
  gpsFilterMaxSpeed: 0,
  gpsFilterMaxAltitude: 0,
  gpsFilterMaxAcc: 0,
  gpsDistCheckRecovery: 0,
};

describe('LocationFilter', () => {
  let filter: LocationFilter;
  let settings: typeof fleetSettings | null;
  let lastValid: LocationFix | null;
  let seconds: number;

  beforeEach(() => {
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'debug').mockReturnValue();
    filter = new LocationFilter(new LoggingService().getLogger('test'));
    settings = { ...fleetSettings };
    lastValid = null;
    seconds = 0;
  });
  afterEach(() => void vi.restoreAllMocks());

  /** The next fix, one second after the last. */
  function take(changes: Partial<LocationFix> = {}): boolean {
    const date = start + ++seconds * 1000;
    const fix = {
      latitude: 51.5,
      longitude: -0.12,
      date,
      deliverDate: date,
      provider: PositionWatchMode.FG_WATCH,
      ...changes,
    };
    const isValid = filter.accept(fix, lastValid, settings);
    lastValid = isValid ? fix : lastValid;
    return isValid;
  }

  /** How many good fixes it takes until one counts. */
  function recovery(): number {
    let fixes = 1;
    // Ends only when a fix is accepted, so the settings of a test must let the plain fix pass.
    while (!take()) {
      fixes++;
    }
    return fixes;
  }

  it('trusts the third fix after the start', () => {
    expect(filter.isHealthy).toBe(false);
    expect(recovery()).toBe(3);
    expect(filter.isHealthy).toBe(true);
  });

  it.each([
    ['speed', { velocity: 199.9 / 3.6 }, true, {}],
    ['speed', { velocity: 200 / 3.6 }, false, {}],
    ['speed under a limit of the fleet', { velocity: 120 / 3.6 }, false, { gpsFilterMaxSpeed: 120 }],
    ['altitude', { altitude: 819 }, true, {}],
    ['altitude', { altitude: 820 }, false, {}],
    ['altitude', { altitude: -149 }, true, {}],
    ['altitude', { altitude: -150 }, false, {}],
    ['altitude in the mountains', { altitude: 1800 }, true, { gpsFilterMaxAltitude: 2000 }],
    ['accuracy', { accuracy: 20 }, true, { gpsFilterMaxAcc: 20 }],
    ['accuracy', { accuracy: 20.5 }, false, { gpsFilterMaxAcc: 20 }],
    ['accuracy without a limit', { accuracy: 500 }, true, { gpsFilterMaxAcc: 15 }],
  ])('judges the %s of %o as possible: %s', (_what, fix, isPossible, changes) => {
    settings = { ...fleetSettings, ...changes };
    recovery();
    expect(take(fix)).toBe(isPossible);
    expect(filter.isHealthy).toBe(isPossible);
  });

  it('needs a longer run of good fixes after an impossible one, and from then on after every bad one', () => {
    settings = { ...fleetSettings, gpsFilterMaxAcc: 20 };
    recovery();
    take({ accuracy: 30 });
    expect(recovery()).toBe(3);
    take({ altitude: 5000 });
    // The altitude raised the window from 2 to 20, so the 21st good fix is the first to count. The
    // window does not shrink again, which is why a poor accuracy costs 21 fixes too from here on.
    expect(recovery()).toBe(21);
    take({ accuracy: 30 });
    expect(recovery()).toBe(21);
  });

  /** At most 111 m a second are possible; the fix before the last is two seconds old. */
  it.each([
    ['222 m', 222, 5, true],
    ['223 m', 223, 5, false],
    ['a kilometre, of which the fleet only wants to know,', 1000, 2, true],
  ])('judges a jump of %s as possible: %s', (_what, metres, gpsDistCheckRecovery, isPossible) => {
    settings = { ...fleetSettings, gpsDistCheckRecovery };
    recovery();
    // The new fix is compared with the one 2 s before it: 200 km/h * 2 * 2 s / 3.6 = 222.2 m, so
    // 222 m pass and 223 m do not. As the longitude stays the same, the distance is that of the
    // latitude alone.
    expect(take({ latitude: 51.5 + metres / (60 * 1852) })).toBe(isPossible);
    if (!isPossible) {
      // The window is now max(2, 5) = 5, hence the sixth fix.
      expect(recovery()).toBe(6);
    }
  });

  it('does without settings while the driver is signed off', () => {
    settings = null;
    recovery();
    expect(take({ accuracy: 500 })).toBe(true);
    // 60 m/s are 216 km/h, over the 200 that hold without settings.
    expect(take({ velocity: 60 })).toBe(false);
  });

  it('passes over fixes that are older than the last good one, and rough single ones', () => {
    recovery();
    const rough = { provider: PositionWatchMode.FG_GET, opts: { enableHighAccuracy: false } };
    // This fix and the next are turned away before their altitude is judged; otherwise 5000 m
    // would end the trust and lengthen the recovery.
    expect(take({ date: start, altitude: 5000 })).toBe(false);
    expect(take({ ...rough, altitude: 5000 })).toBe(false);
    expect(filter.isHealthy).toBe(true);
    expect(take({ ...rough, opts: { enableHighAccuracy: true } })).toBe(true);
  });
});
