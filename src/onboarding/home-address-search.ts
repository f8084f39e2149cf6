/*
 * Looks up addresses for a house number and postcode, offers them as options and keeps the one
 * that the driver picks. A search fills the results, the options are derived from them, and a
 * choice is matched against them by its text. Both steps clear the earlier selection first, so a
 * failure cannot leave an old address selected.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { timeout } from 'rxjs';

import { AddressSearchService, StopSearchAddress } from '../addresses/address-search.service';
import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { SetDestinationMode } from '../jobs/model/set-destination';
import { LoggingService } from '../logging/logging.service';
import { firstValue } from '../ui/streams';

/** How long a look-up may take, in milliseconds. */
const TIME_LIMIT = 30_000;

/** Finds where a driver lives by house number and postcode, and where that is. One for each page. */
@Injectable()
export class HomeAddressSearch {
  private readonly logger = inject(LoggingService).getLogger('HomeAddressSearch');
  private readonly addresses = inject(AddressSearchService);
  private readonly alerts = inject(AlertPresenterService);

  private readonly addressSearchResults = signal<readonly StopSearchAddress[]>([]);
  /**
   * The shown text is also the value, and choose finds the result by it. Of two results with the
   * same text, the first is taken.
   */
  readonly options = computed(() =>
    this.addressSearchResults().map((found) => {
      const text = getFriendlyAddress(found);
      return { value: text, displayValue: text };
    }),
  );

  /** Chosen and located. */
  selectedAddress: StopSearchAddress | null = null;

  async searchForAddress(houseNo: string, postcode: string): Promise<void> {
    const text = `${houseNo}, ${postcode}`;
    this.selectedAddress = null;
    await this.attempt(async () => {
      const found = await firstValue(
        this.addresses
          .searchAddressWS(text, SetDestinationMode.ADDRESS_SEARCH_WS_ONLY)
          .pipe(timeout(TIME_LIMIT)),
      );
      this.addressSearchResults.set(found ?? []);
      // Finding nothing is no failure: it has a message of its own and the attempt still counts as
      // done.
      if (!found?.length) {
        await this.alerts.show({ message: 'error.onboarding.addressNotFound' });
      }
    });
  }

  /** False when nobody knows where it is: then it cannot be chosen. */
  async choose(text: string): Promise<boolean> {
    this.selectedAddress = null;
    const found = this.addressSearchResults().find((result) => getFriendlyAddress(result) === text);
    if (!found) {
      return false;
    }
    // A result that needs no locating is selected at once, without a look-up or loading message.
    if (!this.addresses.mustBeLocated(found)) {
      this.selectedAddress = found;
      return true;
    }
    return this.attempt(async () => {
      this.selectedAddress = await firstValue(this.addresses.retrieveCoords(found).pipe(timeout(TIME_LIMIT)));
    });
  }

  /**
   * Runs the work behind the loading message and turns an error, a timeout among them, into a
   * logged warning, an alert and false. Callers therefore need no catch.
   */
  private async attempt(work: () => Promise<void>): Promise<boolean> {
    try {
      await this.alerts.whileLoading('signup.onboarding.loadingMessages.addressLookup', work);
      return true;
    } catch (error) {
      this.logger.warn('attempt', error);
      await this.alerts.show({ message: 'error.generic' });
      return false;
    }
  }
}

/**
 * Used for the options and for matching a choice, so that both sides build the text alike; a
 * difference between them would make choose find nothing.
 */
function getFriendlyAddress({ address, postcode }: StopSearchAddress): string {
  return `${address}, ${postcode}`;
}
