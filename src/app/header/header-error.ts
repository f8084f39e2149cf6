import { inject, Injectable, InjectionToken, Injector, runInInjectionContext } from '@angular/core';
import { combineLatest, from, map, Observable, shareReplay, startWith, switchMap } from 'rxjs';

import { untilLoaded } from '../../ui/inject-lazy';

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

/** What one feature knows of, null while all is well. It may inject what it needs. */
export type HeaderErrorSource = () => Observable<HeaderError | null>;

/** Loads every source, in the order of their rows. No header is on the first screen, so they don't come with it. */
export const HEADER_ERRORS = new InjectionToken<() => Promise<readonly HeaderErrorSource[]>>('HeaderErrors', {
  providedIn: 'root',
  factory: () => () => Promise.resolve([]),
});

/** Everything that is wrong at the moment. */
@Injectable({ providedIn: 'root' })
export class HeaderErrorsService {
  private readonly injector = inject(Injector);
  private readonly sources = untilLoaded(inject(HEADER_ERRORS)).then((sources) =>
    runInInjectionContext(this.injector, () => sources.map((source) => source().pipe(startWith(null)))),
  );

  readonly errors: Observable<readonly HeaderError[]> = from(this.sources).pipe(
    switchMap((sources) => combineLatest(sources)),
    map((errors) => errors.filter((error) => error !== null)),
    shareReplay({ bufferSize: 1, refCount: true }),
  );
}
