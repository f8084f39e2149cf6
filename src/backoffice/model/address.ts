import { takeFields } from './take-fields';

export enum AddressClass {
  /** A place that the fleet or its customer has named. */
  SHORTCUT = -100,
  GENERIC = 0,
  AIRPORT = 1,
}

const timeFields = [
  'time',
  'localTime',
  'arrivalTime',
  'arrivalLocalTime',
  'onBoardTime',
  'onBoardLocalTime',
  'noShowTime',
  'noShowLocalTime',
] as const;
type TimeField = (typeof timeFields)[number];

type Fields = { [Field in keyof Address]?: Address[Field] | null };

/** An address written down, with its times in whole seconds since 1970. */
export interface AddressJSON extends Omit<Fields, TimeField>, Partial<Record<TimeField, number | null>> {
  readonly notes?: string;
  readonly includeNotes?: boolean;
}

/** An address of the address-search server, with its times as "YYMMDDHHmmss". */
export interface FoundAddressJSON extends Omit<Fields, TimeField>, Partial<Record<TimeField, string | null>> {
  readonly address?: string;
  readonly postcode?: string;
  readonly class?: AddressClass;
  readonly numbered?: boolean;
  readonly usedWhat3Words?: boolean;
}

/** A place of address search and stop editing. */
export class Address {
  /** Without premise, code and postcode. */
  addressText = '';
  postCode = '';
  /** House number or name of the building. */
  premise = '';
  /** In degrees; 0 and 0 mean that the position is not known. */
  latitude = 0;
  longitude = 0;
  isNumbered = false;
  addressClass = AddressClass.GENERIC;
  /** Short name of the place, written before the address. */
  code = '';
  /** The three words that stand for the place, or a mark that the server found it by them. */
  w3w = '';
  driverNotes = '';
  /** The notes go with the address. */
  includeDNotes = false;
  name = '';
  isDropoff: boolean | null = null;
  time: Date | null = null;
  localTime: Date | null = null;
  arrivalTime: Date | null = null;
  arrivalLocalTime: Date | null = null;
  onBoardTime: Date | null = null;
  onBoardLocalTime: Date | null = null;
  noShow = false;
  noShowReason = '';
  noShowTime: Date | null = null;
  noShowLocalTime: Date | null = null;
  /** Names the place to the provider behind the search server. */
  googlePlaceId = '';

  reset(): void {
    Object.assign(this, new Address());
  }

  copy(): Address {
    return Object.assign(new Address(), structuredClone({ ...this }));
  }

  /** A copy of the base with what this address knows laid over it. */
  overwriteCopy(base?: Address): Address {
    const own = this.copy();
    if (!base) {
      return own;
    }
    const isLocated = own.latitude !== 0 || own.longitude !== 0;
    const copy = takeFields(base.copy(), {
      ...own,
      addressText: own.addressText || null,
      postCode: own.postCode || null,
      // A new street has no part in the old one's house number.
      premise: own.premise || (own.addressText ? '' : null),
      latitude: isLocated ? own.latitude : null,
      longitude: isLocated ? own.longitude : null,
      noShow: own.noShow || null,
      noShowReason: own.noShowReason || null,
    });
    copy.isDropoff = own.isDropoff;
    return copy;
  }

  isEmpty(): boolean {
    return !this.addressText && !this.postCode && !this.premise && !this.latitude && !this.longitude;
  }

  compare(other: Address): boolean {
    return (
      this.fullAddressText() === other.fullAddressText() &&
      this.isNumbered === other.isNumbered &&
      this.longitude === other.longitude &&
      this.latitude === other.latitude
    );
  }

  toJSON(): AddressJSON {
    const seconds = (time: Date | null) => (time ? Math.floor(time.getTime() / 1000) : undefined);
    return {
      addressText: this.addressText,
      postCode: this.postCode,
      premise: this.premise,
      latitude: this.latitude,
      longitude: this.longitude,
      isNumbered: this.isNumbered,
      addressClass: this.addressClass,
      code: this.code,
      w3w: this.w3w,
      notes: this.driverNotes,
      includeNotes: this.includeDNotes,
      name: this.name,
      isDropoff: this.isDropoff,
      googlePlaceId: this.googlePlaceId,
      time: seconds(this.time),
      localTime: seconds(this.localTime),
      arrivalTime: seconds(this.arrivalTime),
      arrivalLocalTime: seconds(this.arrivalLocalTime),
      onBoardTime: seconds(this.onBoardTime),
      onBoardLocalTime: seconds(this.onBoardLocalTime),
      noShow: this.noShow || undefined,
      noShowReason: this.noShowReason || undefined,
      noShowTime: seconds(this.noShowTime),
      noShowLocalTime: seconds(this.noShowLocalTime),
    };
  }

  /** Reads what {@link toJSON} writes; the notes also under the names that the record itself has for them. */
  initWithJSON(json: AddressJSON): this {
    takeFields<Address>(this, {
      ...json,
      driverNotes: json.driverNotes ?? json.notes,
      includeDNotes: json.includeDNotes ?? json.includeNotes,
      ...readTimes(json, (seconds) => new Date(seconds * 1000)),
    });
    return this;
  }

  toSmartServerJSON(): FoundAddressJSON {
    return {
      address: this.addressTextWithoutPostcode(false),
      postcode: this.postCode,
      latitude: this.latitude,
      longitude: this.longitude,
      class: this.addressClass,
      code: this.code || undefined,
      usedWhat3Words: this.w3w !== '',
    };
  }

  /** The results of a search carry the code in their text, so there it is not taken a second time. */
  initWithSmartServerJSON(json: FoundAddressJSON, fromSearch = false): this {
    takeFields<Address>(this, {
      addressText: json.address,
      latitude: within(90, json.latitude),
      longitude: within(180, json.longitude),
      postCode: json.postcode,
      addressClass: json.class ?? json.addressClass,
      code: fromSearch ? null : json.code,
      isNumbered: (fromSearch && Boolean(json.premise)) || json.numbered,
      premise: json.premise,
      w3w: json.usedWhat3Words ? 'set.by.tolvexResponse' : null,
      driverNotes: json.driverNotes || null,
      includeDNotes: json.driverNotes ? true : null,
      name: json.name,
      isDropoff: json.isDropoff,
      noShow: json.noShow,
      noShowReason: json.noShowReason,
      googlePlaceId: json.googlePlaceId,
      ...readTimes(json, readLocalTime),
    });
    if (this.code && this.addressText.startsWith(this.code)) {
      this.addressText = this.addressText.slice(this.code.length).replace(/^, /, '');
    }
    return this;
  }

  /** Code, premise and address: "HQ, 12 High Street, Leeds", "Rose Cottage, Mill Lane". */
  addressTextWithoutPostcode(includeCode = true): string {
    const withComma = (text: string) => (text === '' || text.endsWith(',') ? text : `${text},`);
    const isNumber = !Number.isNaN(Number(this.premise));
    return [
      includeCode ? withComma(this.code) : '',
      isNumber ? this.premise : withComma(this.premise),
      this.addressText,
    ]
      .filter((part) => part !== '')
      .join(' ');
  }

  fullAddressText(includeCode = true): string {
    return this.withPostcode(this.addressTextWithoutPostcode(includeCode));
  }

  /** The full text without what follows the street. */
  shortAddressText(includeCode = true): string {
    const text = this.addressTextWithoutPostcode(includeCode);
    const leadsWithPremise =
      this.addressClass === AddressClass.GENERIC || this.addressClass === AddressClass.SHORTCUT;
    const lead = this.code || (leadsWithPremise ? this.premise : '');
    // The comma that ends the code or the premise does not end the street.
    const end = text.indexOf(',', lead ? lead.length + 1 : 0);
    return this.withPostcode(end > 0 ? text.slice(0, end) : text);
  }

  addressFirstSubstring(): string {
    return this.fullAddressText().split(',')[0] ?? '';
  }

  addressSecondSubstring(): string {
    return this.fullAddressText().split(',').slice(1).join(',').trim();
  }

  mapAddressFirstSubstring(): string {
    return this.addressFirstSubstring().trim();
  }

  mapAddressSecondSubstring(): string {
    return this.fullAddressText().split(',')[1]?.trim() ?? '';
  }

  mapAddressThirdSubstring(): string {
    return this.fullAddressText().split(',').slice(2).join(',').trim();
  }

  private withPostcode(text: string): string {
    return [text, this.postCode].filter((part) => part !== '').join(', ');
  }
}

/** A degree that cannot be is as good as none. */
function within(limit: number, degrees: number | null | undefined): number | null | undefined {
  return degrees && Math.abs(degrees) > limit ? 0 : degrees;
}

/** Each time that the record has; null for the others. */
function readTimes<T extends number | string>(
  json: Partial<Record<TimeField, T | null>>,
  read: (time: T) => Date,
): Record<TimeField, Date | null> {
  const times = timeFields.map((field) => {
    const time = json[field] ?? '';
    return [field, time === '' ? null : read(time)];
  });
  return Object.fromEntries(times) as Record<TimeField, Date | null>;
}

/** Reads "YYMMDDHHmmss" by the phone's clock; the years 69 to 99 are those of the last century. */
function readLocalTime(text: string): Date {
  const form = /^(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/;
  const century = text < '69' ? '20' : '19';
  return new Date(form.test(text) ? text.replace(form, `${century}$1-$2-$3T$4:$5:$6`) : NaN);
}
