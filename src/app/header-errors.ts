import { locationAccuracyError, locationPermissionError } from '../location/location-errors';
import { sinBinError } from '../sinbin/sin-bin-error';
import { connectionError } from './header/connection-error';
import type { HeaderErrorSource } from './header/header-error';
import { noFleetError } from './header/no-fleet-error';

/** The rows under the header of a page, the first one on top. */
export const headerErrors: readonly HeaderErrorSource[] = [
  sinBinError,
  connectionError,
  noFleetError,
  locationPermissionError,
  locationAccuracyError,
];
