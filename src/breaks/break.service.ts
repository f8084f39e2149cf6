import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../app/state/app-state.service';
import { SinBinService } from '../sinbin/sin-bin.service';
import { ShortBreakTimerService } from './short-break-timer.service';
import { ShortBreakService } from './short-break.service';

/** Takes the driver off work for a while, and back. */
@Injectable({ providedIn: 'root' })
export class BreakService {
  private readonly appState = inject(AppStateService);
  private readonly shortBreak = inject(ShortBreakTimerService).shortBreak;
  private readonly shortBreaks = inject(ShortBreakService);
  private readonly sinBin = inject(SinBinService);

  /** It lasts until the driver comes back, who has then to book on anew. */
  takeRegularBreak(): void {
    this.appState.setDriverStatus({
      wantsBookingOn: false,
      wantsPromotion: false,
      onBreak: true,
      notify: true,
    });
  }

  /** From a break of either kind, or for a driver who just didn't want work. */
  async returnFromBreak(): Promise<void> {
    if (this.shortBreak.value) {
      await this.shortBreaks.endShortBreak();
    } else {
      this.appState.setDriverStatus({
        wantsBookingOn: !this.sinBin.getCurrUserInSinBin(),
        wantsPromotion: false,
        wantsBreak: false,
        onBreak: false,
        notify: true,
      });
    }
  }
}
