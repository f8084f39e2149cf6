/*
 * Checks which texts GpsNoticeService hands to its notice: a failure brings the warning, a null
 * position changes nothing, and the next real position clears the warning with null.
 */
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject } from 'rxjs';

import { BackgroundNotice, BackgroundNoticeService } from '../app/device/background-notice.service';
import { GpsNoticeService } from './gps-notice.service';
import { LocationProvider } from './location-provider';

it('tells of a lost position until there is a new one', () => {
  const errors = new Subject<object>();
  // A BehaviorSubject replays this position on subscription. The service skips that first value,
  // so the list is still empty after `onReady`.
  const fixes = new BehaviorSubject<object | null>({});
  const problems: (string | null)[] = [];
  const keep = ({ problem }: BackgroundNotice) => problem.subscribe((text) => problems.push(text));
  TestBed.configureTestingModule({
    providers: [
      { provide: LocationProvider, useValue: { errors, watchPosition: () => fixes } },
      { provide: BackgroundNoticeService, useValue: { keep } },
    ],
  });
  TestBed.inject(GpsNoticeService).onReady();
  expect(problems).toEqual([]);
  errors.next({});
  fixes.next(null);
  expect(problems).toEqual(['error.noGPSFixNotification']);
  fixes.next({});
  expect(problems.at(-1)).toBeNull();
});
