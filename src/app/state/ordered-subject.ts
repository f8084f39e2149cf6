import { BehaviorSubject } from 'rxjs';

/**
 * A state that tells every subscriber of every change in the order in which they were made. A change that a
 * subscriber makes in answer to another is the value at once, and is passed on when all have heard of the first:
 * otherwise those who are told last would take the older one for the newest.
 */
export class OrderedSubject<T> extends BehaviorSubject<T> {
  private readonly untold: T[] = [];

  override getValue(): T {
    return this.untold.length > 0 ? this.untold[this.untold.length - 1] : super.getValue();
  }

  override next(value: T): void {
    this.untold.push(value);
    if (this.untold.length > 1) {
      return;
    }
    for (; this.untold.length > 0; this.untold.shift()) {
      super.next(this.untold[0]);
    }
  }
}
