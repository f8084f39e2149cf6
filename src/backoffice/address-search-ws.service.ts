import { Injectable } from '@angular/core';
import { map, Observable, tap } from 'rxjs';

import { accessRefusal } from './access-refusal';
import { DriverManagementResult } from './driver-management-result';
import { ErrorHandling } from './error-handling';
import { createClient, HttpApiService } from './http-api.service';
import { Address, FoundAddressJSON } from './model/address';

/** The service refuses with the result codes of driver management. */
@Injectable({ providedIn: 'root' })
export class AddressSearchErrorHandling extends ErrorHandling {
  protected readonly prefix = 'error.driverManagement.';
  protected readonly codes = DriverManagementResult;
}

export interface AddressList {
  readonly count: number;
  readonly addresses: readonly Address[];
}

export interface AddressResult {
  /** Absent when the service could not locate it. */
  readonly address?: Address;
}

export interface AddressSearchOptions {
  /** A search session of the caller's own. */
  readonly session?: string;
  /** Search in the client's session at the maps provider instead. */
  readonly useMapsSession?: boolean;
  /** In place of the session's token. */
  readonly jwt?: string;
}

interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

interface SearchReply {
  readonly count?: number;
  readonly results?: readonly FoundAddressJSON[];
  readonly match?: readonly FoundAddressJSON[];
}

const SESSION_LENGTH = 3 * 60_000;

/** Finds addresses as the driver types, and where a chosen one lies. */
@Injectable({
  providedIn: 'root',
  useFactory: () => createClient(AddressSearchWS, 'addressSearch', AddressSearchErrorHandling),
})
export class AddressSearchWS extends HttpApiService {
  /**
   * The maps provider counts every request for one address as one search, from the first letter to the locating, if
   * they all name the same session.
   */
  private mapsSession: { readonly uuid: string; readonly expiry: number; count: number } | null = null;

  /** `shortcuts` tells which of the fleet's named places to look through. */
  addressSearchByText(
    text: string,
    position: Position,
    shortcuts = 0,
    { session, useMapsSession, jwt }: AddressSearchOptions = {},
  ): Observable<AddressList> {
    if (useMapsSession && !this.isInMapsSession()) {
      this.mapsSession = { uuid: crypto.randomUUID(), expiry: Date.now() + SESSION_LENGTH, count: 0 };
    }
    const body = {
      session,
      version: '2.0',
      match: text,
      shortcuts,
      ...(useMapsSession && this.nextMapsRequest()),
    };
    return this.search('match', 'results', body, position, jwt);
  }

  addressSearchByGPS(
    position: Position,
    { session, jwt }: AddressSearchOptions = {},
  ): Observable<AddressList> {
    return this.search('location', 'match', { session, version: '2.0', precision: 1000 }, position, jwt);
  }

  /** Ends the maps session: with the place found, the driver's search is over. */
  locate(
    address: string,
    postcode: string,
    placeId?: string,
    { session, useMapsSession, jwt }: AddressSearchOptions = {},
  ): Observable<AddressResult> {
    const body = {
      address,
      postcode,
      version: '2.0',
      ...(useMapsSession ? this.nextMapsRequest() : { session }),
      googlePlaceId: placeId || undefined,
    };
    return this.postRequest('locate', body, jwt).pipe(
      tap(() => (this.mapsSession = null)),
      map(({ results }) => ({ address: results?.[0] && foundAddress(results[0]) })),
    );
  }

  private search(
    verb: string,
    found: 'results' | 'match',
    body: object,
    { latitude, longitude }: Position,
    jwt: string | undefined,
  ): Observable<AddressList> {
    const isPlaced = latitude !== 0 || longitude !== 0;
    return this.postRequest(
      verb,
      { userID: 1, max: 20, ...body, ...(isPlaced && { latitude, longitude }) },
      jwt,
    ).pipe(map((reply) => ({ count: reply.count ?? 0, addresses: (reply[found] ?? []).map(foundAddress) })));
  }

  private postRequest(verb: string, body: object, jwt: string | undefined): Observable<SearchReply> {
    return this.sendPostRequest(verb, body, { overrideJwt: jwt, validators: [accessRefusal] });
  }

  private isInMapsSession(): boolean {
    return this.mapsSession !== null && Date.now() <= this.mapsSession.expiry;
  }

  /** What names the session and counts its requests; nothing once the session is over. */
  private nextMapsRequest(): { session: string; sessionCount: number } | undefined {
    if (!this.mapsSession || !this.isInMapsSession()) {
      return undefined;
    }
    this.mapsSession.count += 1;
    return { session: this.mapsSession.uuid, sessionCount: this.mapsSession.count };
  }
}

function foundAddress(json: FoundAddressJSON): Address {
  return new Address().initWithSmartServerJSON(json, true);
}
