import { inject, Injectable } from '@angular/core';
import { filter, merge, ReplaySubject } from 'rxjs';

import { AlertTexts } from '../app/alerts/alert-texts.service';
import { ModalController } from '../app/alerts/modal-controller';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { JobUpdateService } from '../jobs/job-update.service';
import type { JobProgression } from '../jobs/model/job-record';
import { dismissOn } from '../ui/dismiss-on';
import type { PaxRegStopGroup } from './model/stop-groups';

/** "jobUpdate": the job is not the one any more that the dialog was opened with. */
export type PaxRegisterRole = 'confirm' | 'cancel' | 'jobUpdate';

/** Opens the dialog of the register. What the driver decides there is decided on the stops of the groups. */
@Injectable({ providedIn: 'root' })
export class PaxRegisterController {
  private readonly modals = inject(ModalController);
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly jobUpdates = inject(JobUpdateService);
  private readonly texts = inject(AlertTexts);

  /** Resolves when the dialog is closed. `isDataDirty`: it takes up what another one has left undecided. */
  async present(
    paxRegStopGroups: readonly PaxRegStopGroup[],
    nextJobState: JobProgression,
    isDataDirty: boolean,
    focusOnFutureStop: boolean,
  ): Promise<PaxRegisterRole> {
    // From now on: the first dialog has to load, and the job may change by then.
    const changes = new ReplaySubject<unknown>(1);
    const watching = merge(
      this.jobUpdates.jobDidUpdate,
      this.deviceStore.activeJob.pipe(filter((job) => !job)),
    ).subscribe(changes);
    try {
      const { PaxRegisterModalComponent } = await import('./pax-register-modal.component');
      const dialog = await this.modals.create({
        component: PaxRegisterModalComponent,
        componentProps: {
          paxRegStopGroups,
          nextJobState,
          isDataDirty,
          focusOnFutureStop,
          absenceReasons: this.appState.driverConfig.value?.jobConfig.paxRegNoShowOptions ?? [],
        },
        htmlAttributes: { 'aria-label': this.texts.plain('paxRegister.title') },
        backdropDismiss: false,
      });
      await dialog.present();
      dismissOn(changes, dialog, 'jobUpdate');
      const { role } = await dialog.onDidDismiss();
      return role as PaxRegisterRole;
    } finally {
      watching.unsubscribe();
    }
  }
}
