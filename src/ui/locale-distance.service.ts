/*
 * Converts between kilometres and the unit the locale uses, rounded to two decimals.
 */
import { inject, Injectable, LOCALE_ID } from '@angular/core';

const kilometresPerMile = 1.609344;

/** Distances in the unit of the app's locale. */
@Injectable({ providedIn: 'root' })
export class LocaleDistanceService {
  /**
   * The match is exact: any other locale, even plain "en", gets kilometres.
   */
  readonly isEnglishLocale = ['en-US', 'en-GB'].includes(inject(LOCALE_ID));
  /** The text key of the unit's name. */
  readonly localizedUnit = this.isEnglishLocale ? 'settings.autoBid.miles' : 'settings.autoBid.kilometers';

  convertToLocalizedDistance(kilometres: number): number {
    return twoDecimals(this.isEnglishLocale ? kilometres / kilometresPerMile : kilometres);
  }

  /**
   * Both directions round, so a round trip can drift: 10 km become 6.21 miles, then 9.99 km.
   */
  convertFromLocalizedDistance(distance: number): number {
    return twoDecimals(this.isEnglishLocale ? distance * kilometresPerMile : distance);
  }
}

function twoDecimals(value: number): number {
  return Math.round(value * 100) / 100;
}
