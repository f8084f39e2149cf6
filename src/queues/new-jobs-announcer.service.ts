/*
 * Turns the stream of biddable queue data into spoken announcements. Each emission is dropped
 * unless the driver is free and has the alert switched on, then reduced to the names of queues
 * with new jobs the driver could bid for. The remaining names are spoken as one translated
 * sentence.
 */
import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { filter, map, Observable, tap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { TextToSpeechService } from '../speech/text-to-speech.service';
import { BiddingType, biddingType } from './model/bidding-type';
import { QueueListService } from './queue-list.service';

/** Tells a driver who is free of new jobs to bid for. */
@Injectable({ providedIn: 'root' })
export class NewJobsAnnouncerService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly translate = inject(TranslateService);
  private readonly speech = inject(TextToSpeechService);

  /** Speaks for as long as somebody listens. */
  readonly announcements: Observable<unknown> = inject(QueueListService).queueBiddableData.pipe(
    filter(() => this.isWanted),
    map((queues) => {
      // A missing config is passed on as undefined, and biddingType decides what that allows.
      const config = this.appState.driverConfig.value?.queueConfig;
      return queues
        .filter(
          (queue) => queue.areNewBiddableJobsAvailable && biddingType(queue, config) !== BiddingType.NONE,
        )
        .map(({ name }) => name);
    }),
    filter((names) => names.length > 0),
    tap((names) => {
      // Speech is not awaited, so the stream moves on while the text is still being spoken.
      void this.speech.speakText(this.translate.instant(textFor(names.length), { queues: names.join(',') }));
    }),
  );

  /**
   * Read afresh for each emission, so a change of preference, offer or job counts from the next
   * one.
   */
  private get isWanted(): boolean {
    return (
      this.deviceStore.devicePreferences.value?.playAlertOnNewBiddableJobAvailablityEnabled === true &&
      this.appState.isOnJobOffer.value === 0 &&
      !this.deviceStore.activeJob.value
    );
  }
}

/**
 * One queue gives single, 2 or 3 give few, and 4 or more give many.
 */
function textFor(count: number): string {
  return `home.queueList.queuesContainingNewBJBs.${count === 1 ? 'single' : count < 4 ? 'few' : 'many'}`;
}
