/*
 * Sends errors of several kinds through the real handler and compares the log entry each one
 * leaves: the method's name, the page's address, then what was read from the error. A test
 * navigates first, because the handler asks the router for its address at the moment of the error.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';

import { LoggingService } from '../logging/logging.service';
import { ErrorHandler } from './error-handler';

describe('ErrorHandler', () => {
  const logged: (readonly unknown[])[] = [];

  beforeEach(() => {
    // The appenders hold this very array, so it is emptied in place.
    logged.length = 0;
    TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', children: [] }])] });
    TestBed.inject(LoggingService).addAppender({ append: ({ parts }) => logged.push(parts) });
  });

  it.each<[string, unknown, unknown[]]>([
    ['an error', new TypeError('no job'), ['TypeError', 'no job']],
    ['a text', 'no job', ['no job']],
    ['a number', 7, []],
    ['nothing', undefined, []],
    ['what names itself', { toString: () => 'no job', secret: 7 }, ['no job']],
    [
      'a record, two levels deep',
      { code: 7, run: () => 7, inner: { code: 8, deeper: { code: 9 } } },
      [{ code: 7, inner: { code: 8, deeper: '[object Object]' } }],
    ],
  ])('logs %s with the page', async (_, error, parts) => {
    await TestBed.inject(Router).navigateByUrl('/home');
    TestBed.inject(ErrorHandler).handleError(error);
    expect(logged).toEqual([['handleError', '/home', ...parts]]);
  });

  it('keeps the code of a password reset to itself', async () => {
    // The handler passes the address on whole; both segments after "reset" are masked on the
    // logging side.
    await TestBed.inject(Router).navigateByUrl('/password/reset/07700900123/4711');
    TestBed.inject(ErrorHandler).handleError('offline');
    expect(logged).toEqual([['handleError', '/password/reset/***', 'offline']]);
  });
});
