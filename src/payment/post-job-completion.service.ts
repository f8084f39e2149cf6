import { inject, Injectable, Type } from '@angular/core';
import type { ModalOptions } from '@ionic/angular';
import { ModalController } from '@ionic/angular/modal-controller';
import { Decimal } from 'decimal.js';
import { filter, map, timeout } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { PostJobCompletion } from '../jobs/post-job-completion';
import { sheetOptions } from '../ui/sheet-options';
import { firstValue } from '../ui/streams';
import { EarningsModalComponent } from './earnings-modal.component';
import { RatePassengerModalComponent } from './rate-passenger-modal.component';

/** How long the driver waits for the earnings, in milliseconds. Until then there is no next job. */
const patience = 5000;

/** What the driver sees after a job: what it brought, and the question how the passenger was. */
@Injectable({ providedIn: 'root' })
export class PostJobCompletionService implements PostJobCompletion {
  private readonly appState = inject(AppStateService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly portal = inject(DriverPortalService);
  private readonly modals = inject(ModalController);

  /** The fallback is what the app itself makes of the job, in the currency's units. */
  async showEarnings(jobId: number | undefined, currency: 'GBP' | 'EUR', fallback = () => 0): Promise<void> {
    const earned = await this.alerts.whileLoading('jobPayment.loadingEarnings', () => this.earningsOf(jobId));
    const amount = earned || fallback();
    if (amount !== 0) {
      await this.open(EarningsModalComponent, { componentProps: { amount, currency } });
    }
  }

  async showPassengerRating(jobId: number | undefined): Promise<void> {
    // The answer goes over the link, which ends with the shift.
    if (this.appState.isSignedOn.value) {
      await this.open(RatePassengerModalComponent, {
        componentProps: { jobNo: jobId },
        backdropDismiss: false,
      });
    }
  }

  /** 0 when the fleet's back office does not say. */
  private async earningsOf(jobID: number | undefined): Promise<number> {
    const pence = this.portal.post<{ earnings?: number }>(DriverPortalVerb.EARNINGS, { jobID }).pipe(
      timeout(patience),
      map(({ earnings }) => earnings ?? 0),
    );
    try {
      return new Decimal(await firstValue(pence)).div(100).toDecimalPlaces(2).toNumber();
    } catch {
      return 0;
    }
  }

  private async open(component: Type<unknown>, options: Omit<ModalOptions, 'component'>): Promise<void> {
    const dialog = await this.modals.create({
      component,
      ...sheetOptions,
      ...options,
    });
    // An offer has seconds to be answered, and is not to be covered.
    await firstValue(this.appState.isOnJobOffer.pipe(filter((offer) => offer === 0)));
    await dialog.present();
  }
}
