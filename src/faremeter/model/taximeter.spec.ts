/*
 * Drives a Taximeter through made-up journeys and checks the fare after each reading, with
 * distances in metres and times in seconds after START. Each test begins with `start`, which puts
 * a new meter in the shared `meter`; `at` and `wait` then act on that one, so their order within a
 * test is the order of the journey. Values just past a target, such as 1000.1, show that a step
 * falls due beyond its target and not at it.
 */
import { parseTariff } from './tariff';
import { Taximeter } from './taximeter';

/** Any moment will do; the meter counts from it. */
const START = 1_700_000_000;

const day = { name: 'Day', passengerRate: 1 };
const night = { name: 'Night', passengerRate: 1 };

/** 300 pence for the first 1000 m or 120 s, then 20 pence for each 200 m or 30 s. */
const plain = parseTariff({ defaultTariff: '300/1000/120/1;20/200/30/5' });
/** The same for distances; waiting costs 50 pence for the first minute, then 25 for each 30 s. */
const waiting = parseTariff({
  defaultTariff: '300/1000/120/1;20/200/30/5/@',
  waitingTimeTariff: '50/60/1;25/30/1',
});

describe('Taximeter', () => {
  let meter: Taximeter;

  /** Reads as the running meter does, until no step is due. Gives the fare in pence. */
  const at = (distance: number, seconds: number) => {
    // One call to `read` charges one step at most, so a jump needs several. The limit makes a
    // meter that asks for more without end fail the test instead of hanging it.
    for (let calls = 1; meter.read(distance, START + seconds); calls++) {
      expect(calls).toBeLessThan(100);
    }
    return meter.fare.currentFare;
  };
  const start = (tariff = plain, distance = 0) => {
    meter = new Taximeter(tariff, day, distance, START);
  };
  // Entering the mode charges nothing yet; the first waiting step is added by the next reading.
  const wait = (distance: number, seconds: number) => meter.enterWaitingMode(distance, START + seconds);

  // The readings of a row go to one meter in turn. In the second row, 1000.5 m at 80 s passes the
  // 1000 m target: the next are 1000 + 200 = 1200 m and 80 + 30 = 110 s. In the last, 2000 m
  // passes 1000, 1200, 1400, 1600 and 1800, five steps of 20 pence.
  it.each<[string, [metres: number, seconds: number, pence: number][]]>([
    [
      'nothing at its targets, and a step beyond them',
      [
        [1000, 120, 300],
        [1000.1, 120, 320],
      ],
    ],
    [
      'from the target that was passed, and from now for the other',
      [
        [1000.5, 80, 320],
        [1200, 110, 320],
        [1200, 110.1, 340],
      ],
    ],
    [
      'one step when both are passed, and the next from where both were',
      [
        [1100, 130, 320],
        [1100, 150, 320],
        [1100, 150.1, 340],
      ],
    ],
    [
      'every step that a jump makes due',
      [
        [2000, 1, 400],
        [2000, 31, 400],
        [2000, 31.1, 420],
      ],
    ],
  ])('charges %s', (_, readings) => {
    start();
    for (const [metres, seconds, pence] of readings) {
      expect(at(metres, seconds)).toBe(pence);
    }
  });

  // The journey is 1250 m long: steps of 1000 and 200 m are charged, and the 50 m under way don't
  // count. The time target moves to 40 s with them, so 45 s adds one step of 30 s.
  it('counts what it has charged for', () => {
    start(plain, 5000);
    at(6250, 10);
    at(6250, 45);
    expect(meter).toMatchObject({ currentDistance: 1200, currentTime: 30 });
  });

  // Before the freeze, 100 m and 20 s are left. Both targets move along with the frozen readings,
  // to 5100 m and 720 s.
  it('charges nothing while frozen, and then owes the same as before', () => {
    start();
    at(900, 100);
    meter.isFrozen = true;
    at(5000, 700);
    meter.isFrozen = false;
    expect(at(5100, 720)).toBe(300);
    expect(at(5100.1, 720)).toBe(320);
  });

  it('never charges less than nothing', () => {
    start(parseTariff({ defaultTariff: '300/100/0/1;-500/100/0/1' }));
    expect(at(101, 1)).toBe(0);
  });

  describe('on a tariff with a waiting mode', () => {
    it('charges distance while driving and time while waiting', () => {
      start(waiting);
      expect(at(900, 1000)).toBe(300);
      wait(900, 1000);
      expect(at(900, 1060)).toBe(350);
      expect(at(900, 1060.1)).toBe(375);
      meter.isInWaitingMode = false;
      expect(at(1000, 5000)).toBe(375);
      expect(at(1000.1, 5000)).toBe(395);
    });

    it('charges the start of waiting once in a journey', () => {
      start(waiting);
      wait(0, 10);
      at(0, 11);
      meter.isInWaitingMode = false;
      wait(0, 20);
      expect(at(0, 21)).toBe(350);
    });

    // The limit is 100 + 50 = 150 m. At 200 s the targets of 60, 90, 120, 150 and 180 s are
    // behind, but one step is charged: the same reading ends the waiting, and time no longer
    // counts.
    it('stops waiting when the vehicle drives off, and still charges the step that is due', () => {
      start(waiting);
      wait(100, 0);
      at(150, 60);
      expect(meter.isInWaitingMode).toBe(true);
      expect(at(150.1, 200)).toBe(375);
      expect(meter.isInWaitingMode).toBe(false);
    });

    it('takes time from the other bands when waiting has none of its own', () => {
      start(parseTariff({ defaultTariff: '300/1000/120/1;20/200/30/5/@' }));
      expect(at(0, 500)).toBe(300);
      wait(0, 500);
      expect(at(0, 620.1)).toBe(320);
    });

    // Had the call taken effect, the time target would be 60 + 120 = 180 s and nothing would be
    // due at 120.1 s.
    it('is the only one that waits', () => {
      start();
      wait(0, 60);
      expect(meter.isInWaitingMode).toBe(false);
      expect(at(0, 120.1)).toBe(320);
    });
  });

  describe('when the tariff changes', () => {
    /** 400 pence for the first 500 m or 60 s, then 30 pence for each 100 m or 20 s. */
    const other = parseTariff({ defaultTariff: '400/500/60/1;30/100/20/1' });
    const fares = () =>
      Object.fromEntries(meter.fare.entries.map((entry) => [entry.chargeName, entry.currentFare]));

    it('prices the journey anew while it is within the first step', () => {
      start();
      at(450, 50);
      meter.change(night, other, true);
      expect(fares()).toEqual({ Night: 400 });
      expect(at(500.1, 51)).toBe(430);
    });

    // The step under way began at 1000 m, where the last target was passed. It now ends at 1000 +
    // 100 = 1100 m instead of 1200 m.
    it('keeps what was charged after it, and the start of the step under way', () => {
      start();
      at(1050, 50);
      meter.change(night, other, true);
      expect(fares()).toEqual({ Day: 320, Night: 0 });
      expect(meter.currentDistance).toBe(1000);
      at(1100, 51);
      expect(fares()).toEqual({ Day: 320, Night: 0 });
      at(1100.1, 51);
      expect(fares()).toEqual({ Day: 320, Night: 30 });
    });

    it('shows distance and time from zero when the server changed it', () => {
      start();
      at(1050, 50);
      meter.change(night, other, false);
      expect(meter).toMatchObject({ currentDistance: 0, currentTime: 0 });
    });

    it('takes the same tariff, or one without bands, for no change', () => {
      start();
      at(1050, 50);
      meter.change({ ...day, passengerRate: 2 }, plain, true);
      meter.change(day, parseTariff({ defaultTariff: ';' }), true);
      expect(fares()).toEqual({ Day: 320 });
      expect(at(1200.1, 51)).toBe(340);
    });

    // Day's 370 pence are 300 + 20 + 50. The change takes the 50 back, and the next reading
    // charges Night's 70 instead.
    it('charges the start of waiting on the new tariff alone, as long as no waiting step was charged', () => {
      start(waiting);
      at(1000.1, 10);
      wait(1000.1, 10);
      at(1000.1, 11);
      expect(fares()).toEqual({ Day: 370 });
      meter.change(
        night,
        parseTariff({ defaultTariff: '400/500/60/1/@', waitingTimeTariff: '70/60/1' }),
        true,
      );
      at(1000.1, 12);
      expect(fares()).toEqual({ Day: 320, Night: 70 });
    });

    // The waiting step began at 1000 s, so on the new tariff it ends at 1030 s: 400 + 70 pence
    // until then, and 70 more after it. Counted from the start of the journey, the target would
    // lie far behind.
    it('does not take the drive so far for waiting', () => {
      start(waiting);
      at(900, 1000);
      wait(900, 1000);
      at(900, 1010);
      meter.change(
        night,
        parseTariff({ defaultTariff: '400/1000/60/1/@', waitingTimeTariff: '70/30/1' }),
        true,
      );
      expect(at(900, 1030)).toBe(470);
      expect(at(900, 1030.1)).toBe(540);
    });

    // The freeze has to come after `wait`, because entering the waiting mode unfreezes the meter.
    it('ends waiting on a tariff that has none, and leaves a frozen meter frozen', () => {
      start(waiting);
      wait(0, 1);
      meter.isFrozen = true;
      meter.change(night, other, true);
      expect(meter).toMatchObject({ isInWaitingMode: false, isFrozen: true });
    });
  });
});
