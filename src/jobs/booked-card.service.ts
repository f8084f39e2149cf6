import { inject, Injectable } from '@angular/core';
import { catchError, EMPTY, filter, map, Observable, of, tap, throwError, timeout, TimeoutError } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { SteadyClock } from '../app/device/steady-clock';
import { DeviceStoreService } from '../app/state/device-store.service';
import { Environment } from '../app/state/environment';
import { journeyOf } from '../cardterminal/model/card-attempt';
import { ReconnectionService } from '../dispatch/link/reconnection.service';
import { ofMessageType } from '../dispatch/messages/of-message-type';
import { readEach } from '../dispatch/messages/read-each';
import { isOn, toNumber, toText } from '../dispatch/messages/settings';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { answerTo } from '../dispatch/socket/answer-to';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { CardAuthError } from '../payment/model/card-auth-error';
import type { ActiveJob } from './model/active-job';
import type { BookedCardCharge } from './model/job-record';

/**
 * Has the server charge the card that a journey was booked with. It does so once it is told that the journey is complete,
 * and is told so once, whatever becomes of its answer or the app.
 */
@Injectable({ providedIn: 'root' })
export class BookedCardService {
  private readonly websocket = inject(WebsocketService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly clock = inject(SteadyClock);
  private readonly reconnection = inject(ReconnectionService);
  private readonly alerts = inject(AlertPresenterService);

  private readonly answers = this.websocket.message.pipe(
    ofMessageType(WsMsg.CcPaymentAuthorised),
    readEach(({ jobNo, ccAuthOk, ccAuthText }) => ({
      journey: toNumber(jobNo),
      refusal: isOn(ccAuthOk) ? undefined : new CardAuthError(toText(ccAuthText)),
    })),
  );

  constructor() {
    // One may come while nobody waits for it, as after a restart.
    this.answers.subscribe(({ journey, refusal }) => {
      const job = this.deviceStore.activeJob.value;
      if (job?.bookedCard && journeyOf(job) === journey) {
        this.keep(refusal ? undefined : { ...job.bookedCard, isCharged: true });
      } else if (!refusal && this.isGivenUp(journey)) {
        const message = { key: 'jobPayment.cardPayment.late', params: { job: journey } };
        void this.alerts.show({ message, hasNotice: true });
      }
    });
  }

  /** Sends the completion, unless that is done. Fails with a `CardAuthError` when the card is declined. */
  charge(job: ActiveJob, completion: Observable<void>): Observable<void> {
    const asked = this.deviceStore.activeJob.value?.bookedCard;
    const patience = Environment.cardAuthorisationTimeout - (asked ? this.clock.since(asked.askedAt) : 0);
    if (asked?.isCharged || patience <= 0) {
      return of(undefined);
    }
    const answers = this.answers.pipe(
      filter(({ journey }) => journey === journeyOf(job)),
      map(({ refusal }) => {
        if (refusal) {
          throw refusal;
        }
      }),
    );
    const request = completion.pipe(tap(() => this.keep({ askedAt: this.clock.stamp().getTime() })));
    return answerTo(() => (asked ? EMPTY : request), answers).pipe(
      timeout(patience),
      this.reconnection.reconnectOp(),
      catchError((error: unknown) =>
        // The server has the completion by then, and charges the card when it can.
        error instanceof TimeoutError ? of(undefined) : throwError(() => error),
      ),
    );
  }

  private isGivenUp(journey: number): boolean {
    const { activeJob, previousJob } = this.deviceStore;
    return [activeJob.value, previousJob.value].some((job) =>
      job?.movements?.some(({ movementJobId, isCardGivenUp }) => movementJobId === journey && isCardGivenUp),
    );
  }

  private keep(bookedCard: BookedCardCharge | undefined): void {
    const job = this.deviceStore.activeJob.value;
    if (job) {
      this.deviceStore.updateActiveJob(job, { movements: job.movementsWith({ bookedCard }) });
    }
  }
}
