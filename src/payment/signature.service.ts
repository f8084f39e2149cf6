import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Subject } from 'rxjs';

import { jobPage } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobStageService } from '../jobs/job-stage.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { firstValue } from '../ui/streams';

export interface Signature {
  /** A small PNG in base64. */
  readonly signData: string;
  /** Of who signed for parcels. */
  readonly name?: string;
}

/** What the receiver of parcels signs for. */
export interface ParcelReceipt {
  readonly defaultName: string;
  readonly countIn: number | undefined;
  readonly countOut: number | undefined;
}

/** Has the customer sign on a page of its own. */
@Injectable({ providedIn: 'root' })
export class SignatureService {
  private readonly navigation = inject(NavController);
  private readonly activeJob = inject(DeviceStoreService).activeJob;
  private readonly stage = inject(JobStageService);
  private readonly answers = new Subject<Signature | null>();

  /** What the open page is for; a passenger just signs. */
  receipt?: ParcelReceipt;

  /**
   * Opens the signature page over the one at the given address, which has a route for it. Resolves when the driver is
   * back there: with the signature, or with null when there is none.
   */
  async navigateToSignature(opener: string, job: ActiveJob): Promise<Signature | null> {
    const { currentStop, passengers } = job;
    this.receipt = job.isCourier
      ? {
          defaultName: passengers?.[job.currentDestinationIndex]?.name ?? '',
          countIn: currentStop?.countIn,
          countOut: currentStop?.countOut,
        }
      : undefined;
    const answer = firstValue(this.answers);
    const isOpen = await this.navigation.navigateForward(`${opener}/signature`);
    // Without a job, the way there has led home.
    if (!isOpen || !this.activeJob.value) {
      return null;
    }
    // The control centre may have taken out what is signed for.
    const leaving = this.stage.whenLeft(job).subscribe(() => {
      const current = this.activeJob.value;
      if (current) {
        void this.navigation.navigateBack(jobPage(current));
      }
    });
    return answer.finally(() => leaving.unsubscribe());
  }

  /** The page is closed. */
  finishSignature(signature: Signature | null): void {
    this.answers.next(signature);
  }
}
