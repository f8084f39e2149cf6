import { TariffBand } from './tariff';

/** Where the meter stands in a list of bands. */
export class BandCounter {
  constructor(
    private readonly bands: readonly TariffBand[],
    private index = 0,
    private stepsLeft = bands[index].repeatCount,
  ) {}

  /**
   * Where a journey stands that has already gone this far. Time is left out where it has bands of its own.
   */
  static after(bands: readonly TariffBand[], distance: number, time: number): BandCounter {
    let index = 0;
    for (const band of bands) {
      const steps = Math.max(0, Math.floor(distance / band.distance), Math.floor(time / band.time));
      if (steps < band.repeatCount) {
        return new BandCounter(bands, index, band.repeatCount - steps);
      }
      distance -= band.distance * band.repeatCount;
      time -= band.time * band.repeatCount;
      index++;
    }
    return new BandCounter(bands, bands.length - 1);
  }

  get current(): TariffBand {
    return this.bands[this.index];
  }

  get isAtFirstBand(): boolean {
    return this.index === 0;
  }

  /** Moves on by one step and gives what that costs, in pence. */
  next(): number {
    if (--this.stepsLeft <= 0 && this.index < this.bands.length - 1) {
      this.index++;
      this.stepsLeft = this.current.repeatCount;
    }
    return this.current.fareStep;
  }
}
