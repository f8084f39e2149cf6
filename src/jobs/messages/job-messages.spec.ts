import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { SetDestinationMessagesBase } from '../../addresses/set-destination-messages.base';
import { AnyMsg, Msg } from '../../dispatch/messages/msg';
import { SendMode, WebsocketService } from '../../dispatch/socket/websocket.service';
import { SumupErrorCode } from '../../cardterminal/model/terminal-error';
import { firstValue } from '../../ui/streams';
import { ActiveJob, DespatchMethod, JobRecord, PaymentMethod, StopOrder } from '../model/active-job';
import { createJobCompleteMessage, ReportedCharge } from './job-complete-message';
import { JobMessagesBase } from './job-messages.base';
import { JobOfferMessagesBase } from './job-offer-messages.base';

class JobMessages extends JobMessagesBase {
  complete(job: ActiveJob, quantities?: ReportedCharge[], signData?: string): Promise<void> {
    return firstValue(this.finish(createJobCompleteMessage(job, quantities, signData)));
  }
}
class JobOfferMessages extends JobOfferMessagesBase {}
class SetDestinationMessages extends SetDestinationMessagesBase {}

const jobWith = (more: JobRecord = {}) =>
  ActiveJob.init({
    id: 7,
    origin: 'B2',
    despatchMethod: DespatchMethod.QUEUE_DESPATCH,
    paymentMethod: PaymentMethod.CASH,
    distance: 900,
    deadDistance: 50,
    stops: [{ order: StopOrder.PICKUP, movementOrdinal: 0, countIn: 2, countOut: 0 }],
    ...more,
  });

const terminal = {
  chipPinAuthAmount: '1250',
  chipPinAuthText: 'A1',
  chipPinAuthDevice: 'D9',
  chipPinAuthAttempts: 0,
  chipPinAuthSuccesses: 0,
  chipPinAuthMiscFailures: 0,
  chipPinAuthNetworkFailures: 0,
};
const card = { cardNumber: '4242', expiryDate: '12/27' };

describe('job messages', () => {
  const message = new Subject<AnyMsg>();
  const send = vi.fn<(message: Msg, mode?: SendMode) => Promise<void>>();
  let messages: JobMessages;
  let offers: JobOfferMessages;
  let destinations: SetDestinationMessages;

  beforeEach(() => {
    send.mockReset().mockResolvedValue();
    TestBed.configureTestingModule({
      providers: [{ provide: WebsocketService, useValue: { message, send } }],
    });
    TestBed.runInInjectionContext(() => {
      messages = new JobMessages();
      offers = new JobOfferMessages();
      destinations = new SetDestinationMessages();
    });
  });

  const distances = '"TDDM":50,"TDM":900,"JN":7,"IC":2,"OC":0';
  const fare = [{ name: 'Fare', quantity: 12.5 }, { name: 'Toll' }];

  it.each<[string, () => unknown, string, SendMode?]>([
    ['a job that was not paid here', () => messages.complete(jobWith()), `=PD{${distances}}`],
    [
      'a payment',
      () => messages.complete(jobWith({ cardDetails: card }), fare, 'svg'),
      `=PD{${distances},"QY":[12.5,0],"CH":["Fare","Toll"],"PM":"CASH","SID":"svg"}`,
    ],
    [
      'a payment at the card terminal',
      () =>
        messages.complete(
          jobWith({
            cardDetails: card,
            chipAndPinDetails: { ...terminal, chipPinAuthAttempts: 2, cardAuthState: 'SUCCESSFUL' },
          }),
          [],
        ),
      `=PD{${distances},"QY":[],"CH":[],"PM":"CASH","CPAO":true,"CPAT":"A1","CPAA":"1250","CPDS":"D9",` +
        '"CPAAT":2,"CPAS":0,"CPAMF":0,"CPANF":0,"CCN":"4242","CCE":"12/27"}',
    ],
    [
      'a queue as the new destination',
      () => destinations.setNewDestination({ latitude: 52.0000005, longitude: -0.0000015, queue: { id: 4 } }),
      '=SD{"DLA":52000001,"DLO":-1,"QI":4}',
    ],
    ['an acceptance', () => offers.accept(jobWith()), '=AC{"JN":7,"DM":1}'],
    [
      'a reject, to where the offer came from',
      () => offers.reject(jobWith()),
      'B2=RE{"JN":7,"AR":false}',
      SendMode.QUEUE_UNTIL_STABLE,
    ],
    [
      'a reject too many',
      () => offers.reject(jobWith(), true, true, 'Sin bin'),
      'B2=RE{"JN":7,"AR":true,"ARR":"Sin bin","QBF":true}',
      SendMode.QUEUE_UNTIL_STABLE,
    ],
  ])('send %s', async (_, action, frame, mode) => {
    await action();
    expect(send.mock.calls.map(([sent, by]) => [String(sent), by])).toEqual([[frame, mode]]);
  });

  it.each([
    ['the token', '{"SUAT":"T","SUATE":"99","SUAEI":0}', { accessToken: 'T', expiry: 99 }],
    [
      'why there is none',
      '{"SUAEI":2,"SUAED":"Expired"}',
      { code: SumupErrorCode.INVALID_TOKEN, error: 'Expired', tokenFromVEXO: true },
    ],
    ['a code of another kind', '{"SUAEI":"0"}', { code: SumupErrorCode.INTERNAL_ERROR }],
  ])('get %s for the card terminal', async (_, fields, result) => {
    const answer = messages.authTokenFromVEXO().catch((error: unknown) => error);
    message.next(Msg.factory(`=TSARP${fields}`) as AnyMsg);
    expect(await answer).toMatchObject(result);
  });
});
