import { Taximeter } from './taximeter';

/** How far the job had come at each second of a time in which the meter could not run. Times are in milliseconds. */
export class DistanceLog {
  /** Metres by whole seconds since the start. */
  private readonly distances = new Map<number, number>();

  constructor(
    private readonly start: number,
    private readonly startDistance: number,
  ) {}

  /** Of several within one second, the last one counts. */
  add(time: number, distance: number): void {
    this.distances.set(this.secondAt(time), distance);
  }

  /** Has the meter read second after second until then, as if it had run. */
  replay(meter: Taximeter, time: number): void {
    let distance = this.startDistance;
    for (let second = 1; second <= this.secondAt(time); second++) {
      distance = this.distances.get(second) ?? distance;
      meter.read(distance, this.start / 1000 + second);
    }
  }

  private secondAt(time: number): number {
    return Math.floor((time - this.start) / 1000);
  }
}
