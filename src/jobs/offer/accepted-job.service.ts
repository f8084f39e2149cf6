import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

import { SteadyClock } from '../../app/device/steady-clock';
import { jobPage } from '../../app/routing/app-route';
import { developerOptions } from '../../app/state/device-preferences';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { LoggingService } from '../../logging/logging.service';
import { TextToSpeechService } from '../../speech/text-to-speech.service';
import { AdviseArrivalToastControllerService } from '../advise-arrival-toast.controller';
import type { ActiveJob } from '../model/active-job';
import type { OpenOffer } from './open-offer';
import { SpokenNotesService } from './spoken-notes.service';

/** Makes an accepted offer the job that the driver works on. */
@Injectable({ providedIn: 'root' })
export class AcceptedJobService {
  private readonly logger = inject(LoggingService).getLogger('AcceptedJobService');
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly navigation = inject(NavController);
  private readonly arrivalAdvice = inject(AdviseArrivalToastControllerService);
  private readonly notes = inject(SpokenNotesService);
  private readonly speech = inject(TextToSpeechService);
  private readonly clock = inject(SteadyClock);

  /** Resolves when the job's page is open. */
  async start({ job: { value: offered }, config, isAutoAccepted }: OpenOffer): Promise<void> {
    const job = offered.withChanges({
      acceptedTime: this.clock.stamp(),
      initialAsDirectedPricedAtPD: offered.asDirectedPricedAtPD,
    });
    this.deviceStore.setActiveJob(job);
    await this.navToActiveJob(job);
    if (!isAutoAccepted && !config.jobConfig.showMinimalRingbackInfo) {
      this.adviseOfArrival(job);
    }
    const notes = this.speech.shouldSpeakNotes && this.notes.getSpokenNotes(job, config);
    if (notes) {
      void this.speech.speakText(notes);
    }
  }

  private async navToActiveJob(job: ActiveJob): Promise<void> {
    if (developerOptions(this.deviceStore.devicePreferences.value).isJobAcceptNavDisabled) {
      return;
    }
    try {
      await this.navigation.navigateRoot(jobPage(job), { animated: false });
    } catch (error) {
      // The job is stored, and the home page leads into it.
      this.logger.error('navToActiveJob', job.id, error);
    }
  }

  private adviseOfArrival({ ringbackArriveReq, smsArriveReq }: ActiveJob): void {
    if (ringbackArriveReq) {
      void this.arrivalAdvice.present('jobNavigation.ringbackAdviseAlert.jobTypeMessage');
    } else if (smsArriveReq) {
      void this.arrivalAdvice.present('jobNavigation.smsTextAdviseAlert.jobTypeMessage');
    }
  }
}
