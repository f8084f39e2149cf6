import { inject, Injectable } from '@angular/core';
import {
  distinctUntilChanged,
  filter,
  map,
  Observable,
  of,
  ReplaySubject,
  retry,
  share,
  startWith,
  switchMap,
} from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import type {
  DriverCapabilities,
  FinancialRecord,
  UserCapability,
} from '../../backoffice/model/driver-portal';
import { toTexts } from '../../dispatch/messages/settings';
import { retryWithDelays, timeoutFirst } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
import { Environment } from '../state/environment';

interface CredentialsReply extends Partial<Omit<DriverCapabilities, 'stripeKey' | 'appLinks'>> {
  readonly stripeApiKey?: DriverCapabilities['stripeKey'];
  readonly links?: DriverCapabilities['appLinks'];
}

/**
 * What the fleet's driver portal offers the driver and knows of the driver's account. The portal is asked once for
 * each login, whoever reads. A reader gets the answer for the present login and then follows it; null says that
 * nobody is logged in to a fleet. When the portal does not answer, the readers of that moment get the failure and the
 * next one asks again.
 */
@Injectable({ providedIn: 'root' })
export class DriverPortalCapabilitiesService {
  private readonly session = inject(AppStateService).session;
  private readonly portal = inject(DriverPortalService);

  readonly capabilities: Observable<DriverCapabilities | null> = this.sharedForEachLogin(
    this.portal.post<CredentialsReply>(DriverPortalVerb.CREDENTIALS, { pda: true }).pipe(
      map((reply) => ({
        // What is no list could not be shown, nor anything else on the same screen.
        pages: toTexts(reply.pages),
        showOperator: reply.showOperator,
        stripeKey: reply.stripeApiKey,
        driverID: reply.driverID,
        appLinks: Array.isArray(reply.links) ? reply.links : undefined,
        driverMultiDocs: reply.driverMultiDocs,
        vehicleMultiDocs: reply.vehicleMultiDocs,
      })),
    ),
  );

  readonly financial: Observable<FinancialRecord | null> = this.sharedForEachLogin(
    this.portal.post<FinancialRecord>(DriverPortalVerb.FINANCIAL, { pda: true }),
  );

  /** Whether the portal has this page for the driver. Fails when it does not tell in time. */
  offers(page: UserCapability): Observable<boolean> {
    return this.capabilities.pipe(
      timeoutFirst(Environment.driverPortalCapabiltiesRequestTimeOut),
      map((capabilities) => capabilities?.pages.includes(page) ?? false),
    );
  }

  private sharedForEachLogin<T>(request: Observable<T>): Observable<T | null> {
    return this.session.pipe(
      map((session) => ({ fleet: session?.fleet ?? null, jwt: session?.jwt ?? null })),
      distinctUntilChanged((last, next) => last.fleet === next.fleet && last.jwt === next.jwt),
      // Without a token the portal would only refuse, and the readers would miss the next login.
      switchMap(({ fleet, jwt }) =>
        fleet && jwt
          ? // Until the answer comes, a new reader must not get that of the last login.
            request.pipe(retry({ delay: retryWithDelays() }), startWith(undefined))
          : of(null),
      ),
      share({ connector: () => new ReplaySubject<T | null | undefined>(1), resetOnRefCountZero: false }),
      filter((answer) => answer !== undefined),
    );
  }
}
