import { inject } from '@angular/core';
import { combineLatest, map, Observable, scan } from 'rxjs';

import type { LinkProblem } from '../../dispatch/socket/connection';
import { WebsocketService } from '../../dispatch/socket/websocket.service';
import { AppStateService } from '../state/app-state.service';
import type { HeaderError } from './header-error';

/** No offer and no message arrives: the link to the dispatch server is down while the driver is signed on. */
export function connectionError(): Observable<HeaderError | null> {
  const outage = inject(WebsocketService).error.pipe(
    // The code came with the drop; the attempts to reconnect that fail each second have none.
    scan((last: Partial<LinkProblem> | null, next) => next && { code: next.code ?? last?.code }, null),
  );
  return combineLatest([inject(AppStateService).isSignedOn, outage]).pipe(
    map(([isSignedOn, problem]) =>
      isSignedOn && problem
        ? {
            description: problem.code ? 'error.noWebsocketConnectionCoded' : 'error.noWebsocketConnection',
            parameters: { code: problem.code },
            iconName: 'offline',
            className: 'danger',
          }
        : null,
    ),
  );
}
