import { inject, Injectable } from '@angular/core';

import { sinBinEnd, SinBinService } from '../../sinbin/sin-bin.service';
import type { JobConfig } from '../model/job-config';

/** What follows when the driver turns an offer down: nothing yet, or what the fleet does after too many in a row. */
export type RejectConsequence = 'none' | 'sinBin' | 'bookOff';

/** Keeps to the number of offers that a fleet lets its drivers turn down in a row. */
@Injectable({ providedIn: 'root' })
export class RejectLimitService {
  private readonly sinBin = inject(SinBinService);

  get isInSinBin(): boolean {
    return this.sinBin.getCurrUserInSinBin() !== null;
  }

  nextConsequence({ maxRejects, sinBinDuration }: JobConfig): RejectConsequence {
    if ((this.sinBin.getCurrUserRejectCount()?.rejectCount ?? 0) < maxRejects) {
      return 'none';
    }
    return sinBinDuration > 0 ? 'sinBin' : 'bookOff';
  }

  /** Closing the app is no way round the sin bin: whoever leaves such an offer open finds it at the next sign-on. */
  onOffer(consequence: RejectConsequence, config: JobConfig): void {
    if (consequence === 'sinBin') {
      this.sinBin.updateCurrUserRejectExpiry(sinBinEnd(config.sinBinDuration));
    }
  }

  /** The offer was neither taken nor turned down. */
  onWithdrawal(consequence: RejectConsequence): void {
    if (consequence === 'sinBin') {
      this.sinBin.updateCurrUserRejectExpiry(0);
    }
  }

  onReject(consequence: RejectConsequence, config: JobConfig): void {
    if (consequence === 'sinBin') {
      this.sinBin.addCurrUserToSinBin(sinBinEnd(config.sinBinDuration));
      return;
    }
    this.sinBin.updateCurrUserRejectExpiry(0);
    if (consequence === 'bookOff') {
      this.sinBin.resetCurrUserRejectCount();
      this.sinBin.onForceBookOff.next();
    } else {
      this.sinBin.updateCurrUserRejectCount();
    }
  }

  /** Whoever takes a job is out of the sin bin, and starts anew. */
  onAccept(): void {
    this.sinBin.resetCurrUserRejectCount();
    if (this.isInSinBin) {
      this.sinBin.addCurrUserToSinBin(0);
    }
  }
}
