/*
 * Turns one reading of the foreground watch into a LocationFix: it turns down readings without
 * usable coordinates and dates the others by the phone's time or, failing that, by their delivery.
 */
import type { Logger } from '../../logging/logging.service';
import type { DevicePosition } from '../../platform/device-location';
import { LocationFix, PositionWatchMode } from './location-fix';
import { measuredTime, sanitizeFixDate } from './sanitize-fix-date';

/** The device's position as the app keeps it, or null when it doesn't say where the phone is. */
export function toLocation({ coords, timestamp }: DevicePosition, logger: Logger): LocationFix | null {
  const { latitude, longitude } = coords;
  // Number.isFinite converts nothing: null, undefined and NaN fail, while 0 degrees passes.
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude)) {
    return null;
  }
  // Read once, so that all three times are judged by the same moment and `date` can't lie after
  // `deliverDate`.
  const now = Date.now();
  return {
    latitude,
    longitude,
    accuracy: coords.accuracy ?? undefined,
    direction: coords.heading ?? undefined,
    velocity: coords.speed ?? undefined,
    altitude: coords.altitude ?? undefined,
    date: sanitizeFixDate(timestamp, now, logger, 'foreground'),
    deliverDate: now,
    measuredAt: measuredTime(timestamp, now),
    provider: PositionWatchMode.FG_WATCH,
  };
}
