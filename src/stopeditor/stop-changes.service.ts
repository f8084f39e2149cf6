import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter, merge, ReplaySubject, timeout } from 'rxjs';

import { AddressSearchService } from '../addresses/address-search.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ReconnectionService } from '../dispatch/link/reconnection.service';
import { SetViaError } from '../jobs/job-requests.base';
import { JobUpdateService } from '../jobs/job-update.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import type { JobStop } from '../jobs/model/job-record';
import { RepriceService } from '../jobs/reprice.service';
import { firstValue } from '../ui/streams';
import { draftOf, hasViasChanged, isValid, StopDraft, stopsOf } from './model/stop-draft';

const patience = 30_000;

/** Brings the driver's changes of the stops to the dispatch server, which answers with the job as it is from then on. */
@Injectable({ providedIn: 'root' })
export class StopChangesService {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly reconnection = inject(ReconnectionService);
  private readonly reprice = inject(RepriceService);
  private readonly search = inject(AddressSearchService);
  private readonly translate = inject(TranslateService);

  /** Ends when the job has all changes. A failure leaves it as far as it has got: what is missing can be sent again. */
  async send(job: ActiveJob, draft: StopDraft): Promise<void> {
    const destination = draft.destination.isChanged ? draft.destination.stop : undefined;
    if (job.id == null) {
      await this.changeStreetHire(job, draft, destination);
      return;
    }
    if (hasViasChanged(draft)) {
      const vias = draft.vias.filter((row) => row.isEditable && isValid(row));
      await this.changeVias(
        job,
        vias.flatMap(({ stop }) => stop ?? []),
      );
    }
    // As the new vias have left it, unless it has ended meanwhile.
    const current = this.deviceStore.activeJob.value;
    if (destination && current && this.deviceStore.isActiveJob(job)) {
      await this.changeDestination(current, destination);
    }
  }

  /** Nobody else knows the stops of a street hire that the server has not numbered yet. */
  private async changeStreetHire(
    job: ActiveJob,
    draft: StopDraft,
    destination: JobStop | undefined,
  ): Promise<void> {
    if (destination) {
      await this.search.setNewDestination(destination);
    }
    if (this.deviceStore.activeJob.value?.id != null) {
      // The server has just numbered it, and has stops of its own for it.
      throw new SetViaError(this.translate.instant('error.message.BAD_JOB_GENERATION_ID') as string);
    }
    this.deviceStore.updateActiveJob(job, { stops: stopsOf(job, draft) });
  }

  private async changeVias(job: ActiveJob, vias: readonly JobStop[]): Promise<void> {
    // The job may change before the answer has come.
    const updates = new ReplaySubject<ActiveJob | null>(1);
    const isGone = updates.pipe(filter((update) => update === null));
    const watching = this.jobUpdates.jobDidUpdate.subscribe(updates);
    this.reprice.suppressJobUpdateToastAlert = true;
    try {
      await this.reconnection.waitForReconnect(patience).catch((error: Error) => {
        throw new SetViaError(error.message);
      });
      await firstValue(merge(this.jobUpdates.updateVias(vias, job), isGone));
      await firstValue(updates.pipe(timeout(patience)));
    } catch (error) {
      this.reprice.suppressJobUpdateToastAlert = false;
      throw error;
    } finally {
      watching.unsubscribe();
    }
  }

  /** Where a place has no postcode, the server can't price the way there; the fare is then worked out at the end. */
  private async changeDestination(job: ActiveJob, destination: JobStop): Promise<void> {
    if (!JobDisplayHelpers.hasAnAsDirectedStop([destination])) {
      await this.reprice.editDestinationReprice(destination, job);
      return;
    }
    await this.search.setNewDestination(destination, job.isSharedJob ? job.movementJobId : job.id);
    const current = this.deviceStore.activeJob.value ?? job;
    const index = draftOf(current)?.destination.targetIndex;
    this.deviceStore.updateActiveJob(job, {
      stops: current.stops?.map((stop, position) => (position === index ? destination : stop)),
      repriceRequested: false,
      asDirectedPricedAtPD: current.initialAsDirectedPricedAtPD,
      repriceOnComplete: true,
    });
  }
}
