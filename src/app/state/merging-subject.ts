import { OrderedSubject } from './ordered-subject';

/** A record as a state: it starts with its defaults, and writers publish only the fields that they change. */
export class MergingSubject<T extends object> extends OrderedSubject<T | null> {
  constructor(private readonly defaults: T) {
    super(defaults);
  }

  /** Lays the changes over the record, or over the defaults when there is none; null leaves no record. */
  override next(changes: Partial<T> | null): void {
    super.next(changes && { ...(this.value ?? this.defaults), ...changes });
  }

  clear(): void {
    this.next(null);
  }
}
