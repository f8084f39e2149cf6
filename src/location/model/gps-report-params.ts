import type { AnyMsg } from '../../dispatch/messages/msg';
import { toNumberOr0, toSeconds } from '../../dispatch/messages/settings';

/** When the dispatch server wants to know the position: after so much time, or so far away. */
export interface GpsReportParams {
  /** Seconds. At 0 or less, every position will do. */
  readonly gpsUpdateFrequency: number;
  /** Metres. */
  readonly gpsUpdateDistance: number;
}

type Settings = Pick<AnyMsg, 'gpsRepFreq' | 'gpsRepDist'>;

/** What a message says about it, or null when it says nothing. */
export function toGpsParams({ gpsRepFreq, gpsRepDist }: Settings): GpsReportParams | null {
  const params = {
    gpsUpdateFrequency: toSeconds(gpsRepFreq) || 0,
    gpsUpdateDistance: toNumberOr0(gpsRepDist),
  };
  return params.gpsUpdateFrequency || params.gpsUpdateDistance ? params : null;
}

/**
 * As `toGpsParams`, for the message by which the control centre follows one driver for a while. Its period is taken
 * to 5, 15, 25 ... seconds, a little less than was asked for; null ends the following.
 */
export function toTrackingParams(message: Settings): GpsReportParams | null {
  const params = toGpsParams(message);
  if (!params) {
    return null;
  }
  const gpsUpdateFrequency = 10 * Math.trunc((params.gpsUpdateFrequency + 5) / 10) - 5;
  return gpsUpdateFrequency > 0 || params.gpsUpdateDistance > 0 ? { ...params, gpsUpdateFrequency } : null;
}
