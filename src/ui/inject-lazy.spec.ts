/*
 * Checks that a service whose code failed to load can be asked for again, and that untilLoaded
 * does so itself.
 */
import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { injectLazy, untilLoaded } from './inject-lazy';

@Injectable({ providedIn: 'root' })
class Late {}

describe('injectLazy', () => {
  it('tries again after a load that failed, by itself for who cannot do without', async () => {
    vi.useFakeTimers();
    const load = vi.fn(() => Promise.resolve(Late));
    load.mockRejectedValueOnce(new TypeError('offline')).mockRejectedValueOnce(new TypeError('offline'));
    const service = TestBed.runInInjectionContext(() => injectLazy(load));

    await expect(service()).rejects.toThrow('offline');
    const loaded = untilLoaded(service);
    // The second failure hits the first attempt of untilLoaded, whose retry is due after 1000 ms.
    await vi.advanceTimersByTimeAsync(1000);
    expect(await loaded).toBe(TestBed.inject(Late));
  });
});
