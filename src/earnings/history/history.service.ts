import { inject, Injectable } from '@angular/core';
import { concatMap, defer, map, merge, Observable, of, scan, tap } from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import { DriverPortalPeriod, PaymentTypeFlag } from '../../backoffice/model/driver-portal';
import {
  groupByDay,
  JobHistoryDayGroup,
  JobHistoryEntry,
  PaymentMethodName,
  toMainUnit,
} from '../model/job-history';

/** How many jobs the portal is asked for at a time. */
export const HISTORY_PAGE_SIZE = 15;

interface JobHistoryReply {
  readonly curSym?: string;
  /** Where this page ends. Only the portal knows what it means; it asks for the next page. */
  readonly lastJob: unknown;
  readonly history: readonly JobHistoryEntry[];
}

export interface JobHistoryResult {
  readonly currSym?: string;
  readonly groups: readonly JobHistoryDayGroup[];
  readonly hasMore: boolean;
}

/** The driver's past jobs, page by page. */
@Injectable({ providedIn: 'root' })
export class HistoryService {
  private readonly portal = inject(DriverPortalService);

  /** All jobs so far, with the first page and again with each that `more` asks for, one request at a time. */
  getJobHistory(
    period: DriverPortalPeriod,
    paymentMethods: readonly PaymentMethodName[] | undefined,
    more: Observable<unknown>,
  ): Observable<JobHistoryResult> {
    const filter = paymentMethods?.reduce((mask, name) => mask | PaymentTypeFlag[name], 0);
    return defer(() => {
      let lastJob: unknown = null;
      return merge(of(null), more).pipe(
        concatMap(() =>
          this.portal.post<JobHistoryReply>(DriverPortalVerb.JOB_HISTORY, {
            period,
            limit: HISTORY_PAGE_SIZE,
            lastJob,
            ...(filter === undefined ? {} : { filter }),
          }),
        ),
        tap((reply) => (lastJob = reply.lastJob)),
        // Once for each job: those on the screen stay the same records when others come.
        map((reply) => ({ ...reply, history: reply.history.map(toMainUnit) })),
        scan((known, { history }) => ({ ...known, history: [...known.history, ...history] })),
        map(({ curSym, history }) => ({
          currSym: curSym,
          groups: groupByDay(history),
          // A page that is not full is the last one. A job that came twice counts twice here.
          hasMore: history.length % HISTORY_PAGE_SIZE === 0,
        })),
      );
    });
  }
}
