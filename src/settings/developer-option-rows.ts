import { defaultDevicePreferences, DevicePreferences } from '../app/state/device-preferences';

type FieldOf<T> = {
  [K in keyof DevicePreferences]: DevicePreferences[K] extends T ? K : never;
}[keyof DevicePreferences];

/** A switch, or a number where it has a `least`. */
export interface DeveloperOption {
  readonly field: FieldOf<boolean> | FieldOf<number>;
  readonly label: string;
  /** The bounds of a number; null for one without. */
  readonly range?: readonly [min: number, max: number] | null;
  /** Only a phone has maps. */
  readonly isForMaps?: boolean;
}

const upToSixty = [0, 60] as const;
const text = (name: string): string => `settings.developerOptions.${name}`;

/** In the order of the page. */
export const developerOptionRows: readonly DeveloperOption[] = [
  { field: 'isMapsEnabled', label: text('enableMaps'), isForMaps: true },
  { field: 'isMapRoutingEnabled', label: text('enableRouting'), isForMaps: true },
  { field: 'useWatchForGpsApproach', label: text('gpsApproach') },
  { field: 'foregroundGpsFreq', label: text('foregroundGpsFreq'), range: [1, 60] },
  { field: 'enableBackgroundLocationDebugging', label: text('debugBackgroundLocation') },
  { field: 'jwtExpiryPadding', label: text('jwtExpiryPadding'), range: null },
  { field: 'isJobAcceptNavDisabled', label: text('isJobAcceptNavDisabled') },
  { field: 'returnToJobDelaySecs', label: text('returnToJobDelaySecs'), range: upToSixty },
  { field: 'isToDelaySetDriverStatus', label: text('isToDelaySetDriverStatus') },
  { field: 'setDriverStatusDelayTimeout', label: text('setDriverStatusDelayTimeout'), range: upToSixty },
  { field: 'isToDelayMarkDriverStatusAsInit', label: text('isToDelayMarkDriverStatusAsInit') },
  {
    field: 'markDriverStatusAsInitDelayTimeout',
    label: text('markDriverStatusAsInitDelayTimeout'),
    range: upToSixty,
  },
  { field: 'enableNpsSurveyFormPacing', label: text('enableNpsSurveyFormPacing') },
  {
    field: 'minFirstNpsSurveyFormPacingTime',
    label: text('minFirstNpsSurveyFormPacingTime'),
    range: upToSixty,
  },
  {
    field: 'maxFirstNpsSurveyFormPacingTime',
    label: text('maxFirstNpsSurveyFormPacingTime'),
    range: upToSixty,
  },
  {
    field: 'minNextNpsSurveyFormPacingTime',
    label: text('minNextNpsSurveyFormPacingTime'),
    range: upToSixty,
  },
  {
    field: 'maxNextNpsSurveyFormPacingTime',
    label: text('maxNextNpsSurveyFormPacingTime'),
    range: upToSixty,
  },
];

/** What the page shows: a browser has no maps until somebody has stored otherwise. */
export function shownValue(
  { field, isForMaps }: DeveloperOption,
  preferences: DevicePreferences | null,
  isDevice: boolean,
): boolean | number {
  return preferences ? preferences[field] : isForMaps ? isDevice : defaultDevicePreferences[field];
}

/** What is stored of a typed number. Nothing counts as 0, and what is no number as the least. */
export function acceptedNumber(typed: string, range: DeveloperOption['range']): number {
  const number = Number(typed);
  if (!range) {
    return number;
  }
  const [min, max] = range;
  return isNaN(number) ? min : Math.min(Math.max(number, min), max);
}
