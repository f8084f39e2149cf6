import { Injectable } from '@angular/core';

/** What the fleet's settings say about the maps provider: the map page shows with it, and address search runs on it. */
@Injectable({ providedIn: 'root' })
export class GoogleMapsService {
  private apiKey = '';
  private mapUrl = '';
  private isAddressSearchEnabled = false;

  /** Empty while the fleet has none; then the other map shows. */
  get googleMapsApiKey(): string {
    return this.apiKey;
  }

  /** Address of the embedded map page. */
  get googleMapUrl(): string {
    return this.mapUrl;
  }

  get googleAddressSearchEnabled(): boolean {
    return this.isAddressSearchEnabled;
  }

  /** Not empty when addresses are searched through the maps provider. */
  get effectiveAddressSearchKey(): string {
    return this.apiKey || (this.isAddressSearchEnabled ? 'google-address-search' : '');
  }

  setGoogleMapsApiKey(key: string): void {
    this.apiKey = key;
  }

  setGoogleMapUrl(url: string): void {
    this.mapUrl = url;
  }

  setGoogleAddressSearchEnabled(isEnabled: boolean): void {
    this.isAddressSearchEnabled = isEnabled;
  }
}
