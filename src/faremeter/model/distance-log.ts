/** How far the job had come at each second of a time in which the meter could not run. Times are in milliseconds. */
export class DistanceLog {
  /** Metres by whole seconds since the start. */
  private readonly distances: Map<number, number>;

  constructor(
    private readonly start: number,
    distance: number,
  ) {
    this.distances = new Map([[0, distance]]);
  }

  /** Of several within one second, the last one counts. */
  add(time: number, distance: number): void {
    const second = this.secondAt(time);
    if (second > 0) {
      this.distances.set(second, distance);
    }
  }

  /** Each second of that time in its order, in the units of the meter. */
  *secondsUntil(time: number): Generator<{ readonly distance: number; readonly time: number }> {
    let distance = this.distances.get(0) ?? 0;
    for (let second = 1; second <= this.secondAt(time); second++) {
      distance = this.distances.get(second) ?? distance;
      yield { distance, time: this.start / 1000 + second };
    }
  }

  private secondAt(time: number): number {
    return Math.floor((time - this.start) / 1000);
  }
}
