import { inject, Injectable } from '@angular/core';
import { map, Observable, tap } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../../app/backoffice/driver-portal-capabilities.service';
import { readRating } from '../../app/backoffice/read-rating';
import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import type { DriverPortalPeriod } from '../../backoffice/model/driver-portal';
import { addUp, knownCurrency } from '../model/amount';

/** A day of the week, or what else the portal divides a period into. Amounts are in the currency's main unit. */
export interface EarningsSlot {
  readonly label: string;
  readonly earnings: number;
  readonly cashEarnings: number;
  readonly cardEarnings: number;
  readonly accountEarnings: number;
  readonly avgEarningsPerDriver: number;
}

export interface WeeklyEarnings {
  readonly curSym?: string;
  readonly timeSlots: readonly EarningsSlot[];
}

export interface EarningsTotal {
  readonly total: number;
  readonly currencySymbol?: string;
}

/** The jobs and offers of a period; the rates are percentages. */
export interface JobStats {
  readonly completeCount?: number;
  readonly cashCount?: number;
  readonly cardCount?: number;
  readonly accountCount?: number;
  readonly acceptCount?: number;
  readonly rejectCount?: number;
  readonly cancelCount?: number;
  readonly acceptPercent?: number;
  readonly completePercent?: number;
  /** What the rejected offers were worth. */
  readonly rejectValue?: number;
  readonly curSym?: string;
}

/** What the driver portal counts of the driver's work. Each subscription asks anew. */
@Injectable({ providedIn: 'root' })
export class StatisticsService {
  private readonly portal = inject(DriverPortalService);

  /** The pages of the portal that this driver may see. */
  readonly capabilities: Observable<readonly string[]> = inject(
    DriverPortalCapabilitiesService,
  ).capabilities.pipe(map((capabilities) => capabilities?.pages ?? []));

  getDriverRating(): Observable<number | undefined> {
    return readRating(this.portal);
  }

  getDriverEarningsTotal(period: DriverPortalPeriod): Observable<EarningsTotal> {
    return this.getDriverEarnings(period).pipe(
      map(({ curSym, timeSlots }) => ({
        total: addUp(timeSlots.map(({ earnings }) => earnings)),
        currencySymbol: knownCurrency(curSym),
      })),
    );
  }

  getDriverEarnings(period: DriverPortalPeriod): Observable<WeeklyEarnings> {
    return this.portal.post<WeeklyEarnings>(DriverPortalVerb.EARNINGS, { period }).pipe(
      tap(({ timeSlots }) => {
        if (!Array.isArray(timeSlots)) {
          throw new Error('No time slots');
        }
      }),
    );
  }

  getJobStats(period: DriverPortalPeriod): Observable<JobStats> {
    return this.portal.post(DriverPortalVerb.JOB_STATS, { period });
  }
}
