import { inject, Injectable } from '@angular/core';
import { map, Observable, switchMap } from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import { ReportPeriod } from '../../backoffice/model/driver-portal';
import { ReportWebService, ReportWebVerb } from '../../backoffice/report-web.service';
import { readStatements, ReportResultSet } from '../model/pay-statement';
import type { StatementIndex, StatementWindow } from '../model/statement-index';

interface EarningsReply {
  readonly curSym?: string;
  readonly usesStripe?: boolean;
  readonly driverStartDate?: string;
}

/** The driver's pay statements, which the fleet's reports hold. */
@Injectable({ providedIn: 'root' })
export class StatisticsDetailService {
  private readonly portal = inject(DriverPortalService);
  private readonly reports = inject(ReportWebService);

  updateIndexCache({ start, end }: StatementWindow): Observable<StatementIndex> {
    const period = { begin: 1, duration: 7, type: ReportPeriod.DAY };
    return this.portal.post<EarningsReply>(DriverPortalVerb.EARNINGS, { period }).pipe(
      switchMap(({ curSym, usesStripe, driverStartDate }) =>
        this.reports
          .post<{ results: readonly ReportResultSet[] }>(ReportWebVerb.RUN, {
            version: '1.0',
            report: '1_DriverStatementSummary',
            parameters: [
              { name: 'Start Date', value: start.toISOString() },
              { name: 'End Date', value: end.toISOString() },
            ],
          })
          .pipe(
            map(({ results }) => ({
              start,
              end,
              statements: readStatements(results),
              driverStartDate: driverStartDate ? new Date(driverStartDate) : null,
              currencySymbol: curSym,
              canShowTips: usesStripe === true,
            })),
          ),
      ),
    );
  }
}
