import { Component, DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';
import { of } from 'rxjs';

import { DeviceStoreService } from '../app/state/device-store.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { DriverNotesContentComponent } from './driver-notes-content.component';

/** The notes over the page of the job. They follow its changes, and go with it. */
@Component({
  selector: 'app-driver-notes-modal',
  imports: [ButtonFooterComponent, DriverNotesContentComponent, IonButton, TranslatePipe],
  template: `
    @if (job(); as job) {
      <div class="notes ion-content-scroll-host"><app-driver-notes-content [job]="job" /></div>
    }
    <button-footer>
      <ion-button id="dismiss" expand="block" size="large" (click)="onDismiss()">{{
        'common.ok' | translate
      }}</ion-button>
    </button-footer>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      max-height: 92dvh;
      padding-block-start: var(--app-space-5);
    }

    .notes {
      overflow-y: auto;
    }

    button-footer {
      width: 100%;
    }
  `,
})
export class DriverNotesModalComponent {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly dialog = inject(IonModalToken);
  protected readonly job = toSignal(this.deviceStore.activeJob);

  constructor() {
    const { activeJob, jobHandover } = this.deviceStore;
    // The job may have ended while this was on its way to the screen.
    const end = activeJob.value ? jobHandover : of(null);
    end.pipe(takeUntilDestroyed()).subscribe(() => void this.dialog.dismiss());
    inject(DestroyRef).onDestroy(() => window.top?.postMessage('onDidDismiss-fs-modal', '*'));
  }

  /** Only now the driver has read them, and is not shown them again. */
  protected onDismiss(): void {
    const job = this.deviceStore.activeJob.value;
    if (job?.currentStop) {
      job.currentStop.hasNotesToBeRead = false;
      this.deviceStore.updateActiveJob(job, {});
    }
    void this.dialog.dismiss();
  }
}
