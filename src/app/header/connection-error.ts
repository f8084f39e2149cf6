import { inject } from '@angular/core';
import { combineLatest, map, Observable } from 'rxjs';

import { WebsocketService } from '../../dispatch/socket/websocket.service';
import { AppStateService } from '../state/app-state.service';
import type { HeaderError } from './header-error';

/** No offer and no message arrives: the link to the dispatch server is down while the driver is signed on. */
export function connectionError(): Observable<HeaderError | null> {
  return combineLatest([inject(AppStateService).isSignedOn, inject(WebsocketService).error]).pipe(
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
