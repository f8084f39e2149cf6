import type { DriverConfig } from '../../dispatch/model/driver-config';
import type { Logger } from '../../logging/logging.service';
import { isBeforeSetback, LocationFix, PositionWatchMode } from './location-fix';

type FilterSettings = Pick<
  DriverConfig,
  'gpsFilterMaxSpeed' | 'gpsFilterMaxAltitude' | 'gpsFilterMaxAcc' | 'gpsDistCheckRecovery'
>;

/** After an impossible speed or altitude, this many good fixes are not enough yet. */
const recoveryWindow = 20;
const minAltitude = -150;
/** How far the altitude may be wrong, in metres. */
const altitudeTolerance = 150;
const metresPerDegree = 60 * 1852;

/**
 * Keeps out the positions that a phone makes up in tunnels and between high buildings. One bad fix puts all in doubt:
 * the positions count again only after a run of good ones.
 */
export class LocationFilter {
  private isTrusted = false;
  /** This many good fixes in a row are not enough yet. It grows with what went wrong, and stays so. */
  private window = 2;
  private goodFixes = 0;
  /** The last three of them, oldest first. */
  private latest: readonly LocationFix[] = [];

  constructor(private readonly logger: Logger) {}

  /** Whether the last fixes could be trusted. */
  get isHealthy(): boolean {
    return this.isTrusted;
  }

  /** Whether the fix can be trusted, and is news after the last one that could. Signed off there are no settings. */
  accept(fix: LocationFix, lastValid: LocationFix | null, settings: FilterSettings | null): boolean {
    const isComparable = (earlier: LocationFix) => !isBeforeSetback(earlier, fix);
    if (lastValid && isComparable(lastValid) && fix.date < lastValid.date) {
      const age = Math.floor((fix.deliverDate - fix.date) / 1000);
      this.logger.debug('accept', `next location stale - fix age at delivery(s): ${age}`);
      return false;
    }
    if (fix.provider === PositionWatchMode.FG_GET && !fix.opts?.enableHighAccuracy) {
      return false;
    }
    this.goodFixes++;
    this.latest = [...this.latest.slice(-2).filter(isComparable), fix];
    if (!this.isPossible(fix, settings) || !this.isNear(fix, settings)) {
      this.isTrusted = false;
      this.goodFixes = 0;
      this.latest = [];
    } else if (this.goodFixes === this.window + 1) {
      this.logger.warn('accept', 'Using GPS once more');
      this.isTrusted = true;
    }
    return this.isTrusted;
  }

  private isPossible(
    { altitude = 0, velocity = 0, accuracy = 0 }: LocationFix,
    settings: FilterSettings | null,
  ): boolean {
    const speed = velocity * 3.6;
    const maxAltitude = positiveOr(670, settings?.gpsFilterMaxAltitude) + altitudeTolerance;
    if (altitude >= maxAltitude || altitude <= minAltitude || speed >= maxSpeed(settings)) {
      this.logger.warn('accept', 'GPS Suppressed, Alt:', altitude, 'Speed(km/h)', speed);
      this.window = recoveryWindow;
      return false;
    }
    const maxAccuracy = settings?.gpsFilterMaxAcc ?? 0;
    if (maxAccuracy >= 20 && accuracy > maxAccuracy) {
      this.logger.warn('accept', 'GPS ignored, Accuracy:', accuracy);
      return false;
    }
    return true;
  }

  /** Whether the phone can have come here in the time since the fix before the last. */
  private isNear(fix: LocationFix, settings: FilterSettings | null): boolean {
    if (this.latest.length < 3) {
      return true;
    }
    const [reference] = this.latest;
    const seconds = Math.max(1, Math.round((fix.date - reference.date) / 1000));
    const distance = flatDistance(reference, fix);
    const limit = (maxSpeed(settings) * 2 * seconds) / 3.6;
    if (distance <= limit) {
      return true;
    }
    const jump = ['GPS Suppressed, Travelled(m): ', distance, 'in time(s):', seconds, 'limit(m):', limit];
    const recovery = settings?.gpsDistCheckRecovery ?? 0;
    if (recovery <= 2) {
      // The fleet only wants to know.
      this.logger.warn('accept', ...jump);
      return true;
    }
    this.logger.warn('accept', ...jump, ', Recovery in(ticks):', recovery);
    this.window = Math.max(this.window, recovery);
    return false;
  }
}

function maxSpeed(settings: FilterSettings | null): number {
  return positiveOr(200, settings?.gpsFilterMaxSpeed);
}

function positiveOr(fallback: number, setting = 0): number {
  return setting > 0 ? setting : fallback;
}

/** In metres, as if the earth were flat: good enough for a few seconds' drive. */
function flatDistance(from: LocationFix, to: LocationFix): number {
  const north = (to.latitude - from.latitude) * metresPerDegree;
  const east = (to.longitude - from.longitude) * Math.cos((to.latitude * Math.PI) / 180) * metresPerDegree;
  return Math.hypot(north, east);
}
