/*
 * Replaces each startup service with a stub that records its start, then checks the order against
 * the list and that both kinds of failure, thrown and rejected, reach the error handler.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { StartupService, startupServices } from './startup.service';

it('starts every service in order, also after those that fail', async () => {
  const started: unknown[] = [];
  const failures = [
    () => {
      throw new Error('at once');
    },
    () => Promise.reject(new Error('later')),
  ];
  const handleError = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: ErrorHandler, useValue: { handleError } },
      ...startupServices.map((service, index) => ({
        provide: service,
        useValue: {
          onReady() {
            started.push(service);
            // From index 2 on the lookup gives undefined, so `?.()` skips the call and the stub
            // succeeds.
            return failures[index]?.();
          },
        },
      })),
    ],
  });

  await TestBed.inject(StartupService).onReady();
  expect(started).toEqual(startupServices);
  expect(handleError.mock.calls).toEqual([[new Error('at once')], [new Error('later')]]);
});
