import { inject, Injectable } from '@angular/core';
import { combineLatest, distinctUntilChanged, map, Observable, Subject } from 'rxjs';

import { SteadyClock } from '../app/device/steady-clock';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { recordOf, withRecord } from '../app/state/per-driver-and-fleet';
import type { RejectCountEntry, SinBinEntry } from '../app/state/stored-records';
import { LoggingService } from '../logging/logging.service';

/**
 * Whether the driver is in the sin bin of the fleet, and how many offers in a row have led there. Who is in it gets no
 * ordinary work. What that means for the shift is up to `SinBinHandlerService`.
 */
@Injectable({ providedIn: 'root' })
export class SinBinService {
  private readonly logger = inject(LoggingService).getLogger('SinBinService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly clock = inject(SteadyClock);

  /** The entry as it is stored, which may be over; now and after each change. */
  readonly onSinBinUpdate: Observable<SinBinEntry | null> = combineLatest([
    this.appState.session,
    this.deviceStore.user,
    this.deviceStore.sinBinUsers,
  ]).pipe(
    map(() => this.entry),
    distinctUntilChanged(),
  );

  /** Raised when too many offers were turned down for a fleet that only books its drivers off. */
  readonly onForceBookOff = new Subject<void>();

  get entry(): SinBinEntry | null {
    return recordOf(this.deviceStore.sinBinUsers.value, this.appState.driverAndFleet);
  }

  /** Null when the driver is free to work. */
  getCurrUserInSinBin(): SinBinEntry | null {
    const { entry } = this;
    return entry && this.timeLeft(entry) > 0 ? entry : null;
  }

  /** In milliseconds, whatever the phone's clock is set to meanwhile; 0 or less when it is over. */
  timeLeft({ expirySecs }: Pick<SinBinEntry, 'expirySecs'>): number {
    return this.clock.until(expirySecs * 1000);
  }

  /** Until a time in epoch seconds; 0 takes the driver out. */
  addCurrUserToSinBin(expirySecs: number, forcedIn = false, reason = ''): void {
    // Who has been told of the sin bin needs no second alert when only its end moves.
    const pending = this.entry?.pending ?? true;
    this.logger.info('addCurrUserToSinBin', { expirySecs, reason, pending, forcedIn });
    this.setEntry({ expirySecs, reason, pending, forcedIn, forcedOut: false });
  }

  /** The driver has been told of the sin bin. */
  markAsAnnounced(): void {
    const { entry } = this;
    if (entry) {
      this.setEntry({ ...entry, pending: false });
    }
  }

  removeSinBinUser(): void {
    this.logger.info('removeSinBinUser', this.appState.driverAndFleet);
    this.setEntry(null);
  }

  getCurrUserRejectCount(): RejectCountEntry | null {
    return recordOf(this.deviceStore.rejectCountUsers.value, this.appState.driverAndFleet);
  }

  /** One more offer has been turned down. */
  updateCurrUserRejectCount(): void {
    const { rejectCount = 0, expirySecs = 0 } = this.getCurrUserRejectCount() ?? {};
    this.logger.info('updateCurrUserRejectCount', rejectCount + 1);
    this.setRejectCount({ expirySecs, rejectCount: rejectCount + 1 });
  }

  /** Until when the driver would be in the sin bin if the offer on the screen were never answered; 0 for not at all. */
  updateCurrUserRejectExpiry(expirySecs = 0): void {
    const last = this.getCurrUserRejectCount();
    if (last || expirySecs) {
      this.logger.info('updateCurrUserRejectExpiry', expirySecs);
      this.setRejectCount({ expirySecs, rejectCount: last?.rejectCount ?? 0 });
    }
  }

  resetCurrUserRejectCount(): void {
    this.logger.info('resetCurrUserRejectCount');
    this.setRejectCount(null);
  }

  private setEntry(entry: SinBinEntry | null): void {
    const owner = this.appState.driverAndFleet;
    if (owner) {
      this.deviceStore.setSinBinUsers(withRecord(this.deviceStore.sinBinUsers.value, owner, entry));
    }
  }

  private setRejectCount(entry: RejectCountEntry | null): void {
    const owner = this.appState.driverAndFleet;
    if (owner) {
      const all = this.deviceStore.rejectCountUsers.value;
      this.deviceStore.setRejectCountUsers(withRecord(all, owner, entry));
    }
  }
}

/** When a sin bin of so many minutes ends that begins now, in epoch seconds. */
export function sinBinEnd(minutes: number): number {
  return Math.floor(Date.now() / 1000 + 60 * minutes);
}
