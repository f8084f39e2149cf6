import { inject, Injectable, InjectionToken } from '@angular/core';
import { combineLatest, map, Observable, of, shareReplay, startWith } from 'rxjs';

/** A lasting condition that the driver should know about: a row under the header of each page for as long as it holds. */
export interface HeaderError {
  /** The pages that it shows on, by their address; every page without it. */
  readonly supportedPages?: RegExp;
  readonly iconName?: string;
  /** The key of its text, and what that is filled in with. */
  readonly description: string;
  readonly parameters?: object;
  /** How loud it is: work is held up, something needs a look, or just so that the driver knows. */
  readonly className: 'danger' | 'warning-info' | 'notice';
  /** What a tap does about it. */
  readonly handler?: () => unknown;
}

/** Each feature provides what it knows of (`multi`), and null while all is well. The rows keep the order of the providers. */
export const HEADER_ERROR = new InjectionToken<readonly Observable<HeaderError | null>[]>('HeaderError');

/** Everything that is wrong at the moment. */
@Injectable({ providedIn: 'root' })
export class HeaderErrorsService {
  private readonly sources = inject(HEADER_ERROR, { optional: true }) ?? [];

  readonly errors: Observable<readonly HeaderError[]> = (this.sources.length > 0
    ? combineLatest(this.sources.map((source) => source.pipe(startWith(null))))
    : of([])
  ).pipe(
    map((errors) => errors.filter((error) => error !== null)),
    shareReplay({ bufferSize: 1, refCount: true }),
  );
}
