import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Observable, timeout } from 'rxjs';

import type { Session } from '../app/state/session';

export interface RegisteredVehicle {
  readonly reg?: string;
  readonly make?: string;
  readonly model?: string;
  readonly colour?: string;
}

/** How long an answer may take, in milliseconds. */
const TIME_LIMIT = 30_000;

/** The vehicle registry, at the address that the login gives. */
@Injectable({ providedIn: 'root' })
export class DvlaClientService {
  private readonly http = inject(HttpClient);

  vehicleLookup({ jwt, urlDvla }: Session, reg: string): Observable<RegisteredVehicle> {
    if (!jwt) {
      throw new Error('JWT is missing');
    }
    return this.http
      .post<RegisteredVehicle>(`${urlDvla}?search`, { reg }, { headers: { Authorization: `Bearer ${jwt}` } })
      .pipe(timeout(TIME_LIMIT));
  }
}
