/*
 * Tests the paging of the job history against a portal that answers only when told to. The helper
 * subscribes once and hands back the bodies that were sent, the results so far and a function that
 * answers the latest request. With it the tests check the filter that is sent, that requests wait
 * for each other, and when the end is reached.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { DriverPortalService } from '../../backoffice/driver-portal.service';
import { ReportPeriod } from '../../backoffice/model/driver-portal';
import type { PaymentMethodName } from '../model/job-history';
import { HistoryService, JobHistoryResult } from './history.service';

const period = { begin: 2, duration: 7, type: ReportPeriod.DAY };

function ask(filter?: PaymentMethodName[]) {
  const replies: Subject<unknown>[] = [];
  const post = vi.fn((_verb: string, _body: object) => {
    const reply = new Subject();
    replies.push(reply);
    return reply;
  });
  TestBed.configureTestingModule({ providers: [{ provide: DriverPortalService, useValue: { post } }] });
  const more = new Subject<void>();
  const results: JobHistoryResult[] = [];
  const failed = vi.fn();
  TestBed.inject(HistoryService)
    .getJobHistory(period, filter, more)
    .subscribe({ next: (result) => results.push(result), error: failed });
  const answer = (lastJob: unknown, ids: number[], curSym = '£'): void => {
    const history = ids.map((jobID) => ({ jobID, pickupTime: '2021-03-01T10:00:00' }));
    const reply = replies.at(-1);
    reply?.next({ curSym, lastJob, history });
    // The service sends its next request only when the one before has completed, so a value alone
    // would not be enough.
    reply?.complete();
  };
  return { bodies: () => post.mock.calls.map(([, body]) => body), more, results, failed, answer };
}

// No list leaves the filter out, while an empty one sends 0. The flags of several methods are
// joined into one number.
it.each([
  [undefined, {}],
  [[], { filter: 0 }],
  [['CCARD'], { filter: 2 }],
  [['CASH', 'ACCOUNT'], { filter: 5 }],
] as [PaymentMethodName[] | undefined, object][])('asks for the payment methods %j', (names, filter) => {
  expect(ask(names).bodies()).toEqual([{ period, limit: 15, lastJob: null, ...filter }]);
});

it('adds page to page, one request at a time, until one brings fewer jobs than were asked for', () => {
  const { bodies, more, results, answer } = ask();
  more.next();
  // The wish for more came while the first request was open, so it waits in the queue.
  expect(bodies()).toHaveLength(1);
  const first = Array.from({ length: 15 }, (_, index) => index);
  answer({ at: 14 }, first);
  expect(results.at(-1)).toMatchObject({ currSym: '£', hasMore: true });
  // The waiting request goes out as soon as the first is done, and therefore carries the place
  // where that page ended.
  expect(bodies().at(-1)).toMatchObject({ lastJob: { at: 14 } });
  // One of them is repeated: the page was full of jobs as received, and so was the end not reached.
  answer({ at: 28 }, [14, ...first.slice(1).map((id) => id + 14)], '€');
  expect(results.at(-1)).toMatchObject({ currSym: '£', hasMore: true });
  // The pages bring 0 to 14 and 14 to 28: 30 jobs received, 29 different ones.
  expect(results.at(-1)?.groups[0].group).toHaveLength(29);
  more.next();
  answer({ at: 30 }, [40]);
  // 31 received jobs are no multiple of 15.
  expect(results.at(-1)?.hasMore).toBe(false);
});
