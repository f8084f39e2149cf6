import { inject, Injector, ProviderToken } from '@angular/core';
import { defer, retry } from 'rxjs';

import { firstValue, retryWithDelays } from './streams';

/**
 * Gives a service whose code loads when it is first asked for. A browser fetches it over the network: when that
 * fails, the next call tries again, where the framework's own `injectAsync` would fail until the app is reloaded.
 */
export function injectLazy<T>(load: () => Promise<ProviderToken<T>>): () => Promise<T> {
  const injector = inject(Injector);
  return async () => injector.get(await load());
}

/** Asks for such a service until it is there: for what a shift cannot do without. */
export function untilLoaded<T>(service: () => Promise<T>): Promise<T> {
  return firstValue(defer(service).pipe(retry({ delay: retryWithDelays(true, 1000, 2500, 5000) })));
}
