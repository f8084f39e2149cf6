import { inject, Injectable } from '@angular/core';
import { catchError, defer, map, Observable, of, startWith, switchMap, take, throwError } from 'rxjs';

import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { AddressSearchOptions, AddressSearchWS } from '../backoffice/address-search-ws.service';
import { SetDestinationFlags, SetDestinationMode } from '../jobs/model/set-destination';
import { LocationProvider } from '../location/location-provider';
import { LoggingService } from '../logging/logging.service';
import { QueueBase } from '../queues/model/queue-base';
import { QueueSearchService } from './queue-search.service';
import { SetDestinationMessagesBase } from './set-destination-messages.base';

const shortestText = 3;

/** An address that was found. */
export interface StopSearchAddress {
  /** Without the postcode. */
  readonly address: string;
  readonly postcode: string;
  /** Degrees; 0 where the service has not located it yet. */
  readonly latitude: number;
  readonly longitude: number;
  readonly googlePlaceId: string;
}

export interface StopSearchResults {
  readonly queues: readonly QueueBase[];
  /** Absent while nobody has searched for any, or when that has failed. */
  readonly addresses?: readonly StopSearchAddress[];
}

/**
 * Finds places by what the driver types. A `session` ties the searches for one address together for the outside map
 * control; where the fleet searches through the other maps provider, the client keeps a session of its own.
 */
@Injectable({ providedIn: 'root' })
export class AddressSearchService extends SetDestinationMessagesBase {
  private readonly logger = inject(LoggingService).getLogger('AddressSearchService');
  private readonly queueSearchService = inject(QueueSearchService);
  private readonly client = inject(AddressSearchWS);
  private readonly positions = inject(LocationProvider);
  private readonly maps = inject(GoogleMapsService);

  /** The queues at once and, in a fleet whose drivers may go to any address, the addresses as soon as they are known. */
  search(text: string, mode: number, session?: string): Observable<StopSearchResults> {
    if (mode === (SetDestinationMode.NO_EDIT as number)) {
      return throwError(() => new Error('EditStopsDisabled'));
    }
    const queues = this.queueSearchService.searchByName(text);
    return mode === (SetDestinationMode.QUEUES_ONLY as number)
      ? of({ queues })
      : this.searchAddressWS(text, mode, session).pipe(
          map((addresses) => ({ queues, addresses })),
          startWith({ queues }),
        );
  }

  /** The addresses near the driver that fit. Gives undefined for a text that is too short, and when the search fails. */
  searchAddressWS(
    text: string,
    mode: number,
    session?: string,
  ): Observable<readonly StopSearchAddress[] | undefined> {
    if (text.length < shortestText) {
      return of(undefined);
    }
    return this.positions.watchPosition().pipe(
      take(1),
      switchMap((fix) =>
        this.client.addressSearchByText(
          text,
          // Without a position the service looks everywhere.
          fix ?? { latitude: 0, longitude: 0 },
          shortcuts(mode),
          this.options(session),
        ),
      ),
      map(({ addresses }) =>
        addresses.map((found) => ({
          address: found.addressTextWithoutPostcode(false),
          postcode: found.postCode,
          latitude: found.latitude,
          longitude: found.longitude,
          googlePlaceId: found.googlePlaceId,
        })),
      ),
      catchError((error: unknown) => {
        this.logger.warn('searchAddressWS', error);
        return of(undefined);
      }),
    );
  }

  /** Whether only locating it tells where a found address is. */
  mustBeLocated({ latitude, longitude }: StopSearchAddress): boolean {
    return !!this.maps.effectiveAddressSearchKey || (!latitude && !longitude);
  }

  /** The address with its position. Fails with "LocateNoResult" when nobody knows that. */
  retrieveCoords(found: StopSearchAddress, session?: string): Observable<StopSearchAddress> {
    const { address, postcode, googlePlaceId } = found;
    return defer(() => this.client.locate(address, postcode, googlePlaceId, this.options(session))).pipe(
      map(({ address: located }) => {
        const latitude = located?.latitude || found.latitude;
        const longitude = located?.longitude || found.longitude;
        if ((!located && this.maps.effectiveAddressSearchKey) || !latitude || !longitude) {
          throw new Error('LocateNoResult');
        }
        return { ...found, postcode: located?.postCode || postcode, latitude, longitude };
      }),
    );
  }

  private options(session?: string): AddressSearchOptions {
    return { session: session || undefined, useMapsSession: !!this.maps.effectiveAddressSearchKey };
  }
}

/** Which of the fleet's named places to look through, in the service's own bits. */
function shortcuts(mode: number): number {
  return (mode ^ SetDestinationFlags.addressWSSearch) >> 1;
}
