import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { AnyMsg, Msg } from '../dispatch/messages/msg';
import { MessageNotSent, WebsocketService } from '../dispatch/socket/websocket.service';
import { QueueMessagesBase } from './queue-messages.base';

/**
 * The base is abstract, so TestBed needs a concrete class to create.
 */
class QueueMessages extends QueueMessagesBase {}

describe('QueueMessagesBase', () => {
  let sent: string[];
  let send: (message: Msg) => Promise<void>;
  const message = new Subject<AnyMsg>();

  beforeEach(() => {
    sent = [];
    send = async (request) => void sent.push(String(request));
    // Looks up `send` at each call, so a test can exchange it after the service has been created.
    const socket = { message, send: (request: Msg) => send(request) };
    TestBed.configureTestingModule({
      providers: [QueueMessages, { provide: WebsocketService, useValue: socket }],
    });
  });

  // The lost request has already switched announcing on, so the second asks with true. Setting it
  // to false, as a sign-on does, holds for one request.
  it('asks to hear of new jobs from the second request after a sign-on, even if the first was lost', () => {
    const messages = TestBed.inject(QueueMessages);
    const sendNow = send;
    send = () => Promise.resolve();
    messages.sendQueueListRequest([5]);
    send = sendNow;
    messages.sendQueueListRequest([{ id: '5' }, 6]);
    messages.shouldAnnounceNewBiddableJobs = false;
    messages.sendQueueListRequest([5]);
    expect(sent).toEqual(['=QLR{"QI":[5,6],"ANBJ":true}', '=QLR{"QI":[5],"ANBJ":false}']);
  });

  it('writes a position as text, and tells a sender when a message was lost', async () => {
    const messages = TestBed.inject(QueueMessages);
    await messages.ackForcedBookOnRequest({ id: 5, position: 7 });
    expect(sent).toEqual(['=BON{"QI":5,"QP":"7"}']);
    send = () => Promise.reject(new MessageNotSent());
    await expect(messages.ackForcedBookOnRequest({ id: 5 })).rejects.toThrow(MessageNotSent);
  });

  // QPR carries the same fields as CBON, so only the message type keeps it out: three frames, two
  // changes.
  it('tells commands to book on from commands to book off', () => {
    const changes: boolean[] = [];
    const messages = TestBed.inject(QueueMessages);
    messages.forceBookStatusChangeMessage.subscribe(({ isBookedOn }) => changes.push(isBookedOn));
    for (const frame of ['=CBON{"QI":5,"QP":1}', '=QPR{"QI":5,"QP":1}', '=CBO{"REA":"Late"}']) {
      message.next(Msg.factory(frame) as AnyMsg);
    }
    expect(changes).toEqual([true, false]);
  });
});
