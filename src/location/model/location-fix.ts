/** Which source a position came from. */
export enum PositionWatchMode {
  /** The device's watch while the app is in the foreground. */
  FG_WATCH = 'FG_WATCH',
  /** The background location plugin. */
  BG_WATCH = 'BG_WATCH',
  /** A single position asked of the device. */
  FG_GET = 'FG_GET',
}

/** One position of the phone. */
export interface LocationFix {
  /** Degrees. */
  readonly latitude: number;
  readonly longitude: number;
  /** Metres. */
  readonly accuracy?: number;
  /** Heading in degrees. */
  readonly direction?: number;
  /** Metres per second. */
  readonly velocity?: number;
  /** Metres. */
  readonly altitude?: number;
  /** When the position was taken, in epoch milliseconds. */
  readonly date: number;
  /** When the app received it, in epoch milliseconds. */
  readonly deliverDate: number;
  /** As `date`, but only as the phone has measured it, and not where the phone's clock has given it. */
  readonly measuredAt?: number;
  readonly provider: PositionWatchMode;
  /** What a single position was asked with. */
  readonly opts?: PositionOptions;
}

/** Whether the phone's clock was put back between two fixes, so that their times have nothing to do with each other. */
export function isBeforeSetback(earlier: LocationFix, { deliverDate }: LocationFix): boolean {
  return earlier.date > deliverDate;
}

/** What the device or the background plugin reports when it has no position. */
export interface PositionError {
  readonly code: number | string;
  readonly message: string;
}

export function isPositionError(value: unknown): value is PositionError {
  return typeof value === 'object' && value !== null && 'code' in value && 'message' in value;
}
