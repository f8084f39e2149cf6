/*
 * Runs the real service and its reconnecting socket over fake connections and fake time. Each test
 * plays the network through `connections.latest`: it reports an open, ends the connection or holds
 * back its writes, and then moves the clock to let pauses, timeouts and stamping pass. What counts
 * is which frames reached which connection, how the promises ended and how many connections were
 * opened. Every test gets a new service from `beforeEach`, so no link or queue is shared between
 * tests.
 */
import { TestBed } from '@angular/core/testing';

import { WsMsg } from '../messages/ws-msg';
import { FakeConnections } from './testing/fake-connections';
import {
  LinkState,
  MessageFilter,
  OPEN_CONNECTION,
  OutgoingMessage,
  SendMode,
  WebsocketService,
} from './websocket.service';

const minute = 60_000;

describe('WebsocketService', () => {
  let connections: FakeConnections;
  let websocket: WebsocketService;
  /** How long the position takes that every message is stamped with. */
  let stampingTime: number;

  // The number tells the frames apart: `job(3)` goes out as `=RE{"JN":3}`.
  const job = (jobNo: number) => Object.assign(new WsMsg.Reject(), { jobNo });
  // Never rejects, so a test can leave a failing promise alone while it moves the clock, and
  // compare its end later.
  const outcome = (promise: Promise<unknown>) =>
    promise.then(
      () => 'done',
      (error: Error) => error.name,
    );

  /** A link that is up. */
  const open = async () => {
    // Awaited only after the open is reported, as it would otherwise wait forever. The service
    // starts the link in a later microtask, so the clock call is needed before `latest` exists.
    const connected = websocket.connect('wss://fleet/ws/1');
    await vi.advanceTimersByTimeAsync(0);
    connections.latest.reports.opened();
    await connected;
  };
  // Works once the connection has ended: the next try begins after the pause of 1000 ms and must
  // exist before it can report its open.
  const reopen = async () => {
    await vi.advanceTimersByTimeAsync(1000);
    connections.latest.reports.opened();
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'debug').mockReturnValue();
    vi.spyOn(console, 'warn').mockReturnValue();
    connections = new FakeConnections();
    stampingTime = 0;
    const filter: MessageFilter = {
      // Copies at once but answers through a timer, even at 0 ms. A stamped message therefore
      // reaches the link only when the test moves the clock.
      bindToMessage: async <T extends OutgoingMessage>(message: T) => {
        const copy = message.copy();
        await new Promise((resolve) => setTimeout(resolve, stampingTime));
        return copy;
      },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: MessageFilter, useValue: filter },
        { provide: OPEN_CONNECTION, useValue: connections.open },
      ],
    });
    websocket = TestBed.inject(WebsocketService);
  });

  it('sends by mode while the link is down, and nothing but what was queued when it is up again', async () => {
    await open();
    connections.latest.end({ type: 'close', code: 1006 });
    const sent = [
      outcome(websocket.send(job(1))),
      outcome(websocket.send(job(2), SendMode.FIRE_AND_FORGET)),
      outcome(websocket.send(job(3), SendMode.QUEUE_UNTIL_STABLE)),
      outcome(websocket.send(job(4), SendMode.QUEUE_UNTIL_STABLE)),
    ];
    await vi.advanceTimersByTimeAsync(0);
    expect(await Promise.all(sent)).toEqual(['MessageNotSent', 'done', 'done', 'done']);
    expect(websocket.error.value).toMatchObject({ code: 1006 });

    // Five minutes without a network: some tries fail at once, others hang until their time is up.
    for (let attempt = 0; attempt < 4; attempt++) {
      // A hanging try is dropped after 60 s and the next begins 1 s later. From the second pass
      // on, that one is failed at once by `end`; in the first, `end` hits a try already given up.
      // The last 1000 ms start another, so one is still connecting after the loop.
      await vi.advanceTimersByTimeAsync(1000 + minute);
      connections.latest.end({ type: 'error' });
      await vi.advanceTimersByTimeAsync(1000);
    }
    connections.latest.reports.opened();
    void websocket.send(job(5));
    await vi.advanceTimersByTimeAsync(0);

    // Taken over all connections, so it also shows that the failed tries carried nothing.
    expect(connections.all.flatMap(({ frames }) => frames)).toEqual([
      '=RE{"JN":3}',
      '=RE{"JN":4}',
      '=RE{"JN":5}',
    ]);
    expect(websocket.error.value).toBeNull();
  });

  it('keeps what is queued, or was refused, over a restart that replaces the connection', async () => {
    await open();
    const hung = connections.latest;
    const refuse = hung.hold();
    const queue = (jobNo: number) =>
      Promise.all([websocket.send(job(jobNo), SendMode.QUEUE_UNTIL_STABLE), vi.advanceTimersByTimeAsync(0)]);
    await queue(2);
    // Job 2 stays bound to the first promise and only later frames wait for this one, so the two
    // can be refused at different times.
    const refuseLate = hung.hold();
    await queue(3);
    const restarted = outcome(websocket.restart());
    expect(hung.isClosed).toBe(true);
    // The link is down, so this is queued first; job 2, refused next, lines up behind it. Job 3 is
    // refused after the reopening and is written straight to the new connection.
    await queue(1);
    refuse();
    await reopen();
    // The phone may take its time to give one back.
    refuseLate();
    await vi.advanceTimersByTimeAsync(0);

    expect(connections.latest.frames).toEqual(['=RE{"JN":1}', '=RE{"JN":2}', '=RE{"JN":3}']);
    expect(await restarted).toBe('done');
  });

  it.each([
    [SendMode.ERROR, 'MessageNotSent'],
    [null, 'MessageNotSent'],
    [SendMode.FIRE_AND_FORGET, 'done'],
  ])('never sends later what was refused in mode %s', async (mode, end) => {
    await open();
    const refuse = connections.latest.hold();
    const sent = outcome(websocket.send(job(1), mode));
    await vi.advanceTimersByTimeAsync(0);
    // Comes within the second after which silence counts as sent, so the frame still may not wait
    // and is dropped.
    refuse();
    expect(await sent).toBe(end);
    connections.latest.end({ type: 'close' });
    await reopen();
    await vi.advanceTimersByTimeAsync(0);
    expect(connections.latest.frames).toEqual([]);
  });

  it.each([SendMode.ERROR, SendMode.QUEUE_UNTIL_SENT])(
    'believes a phone that says nothing of a message for a second, and sends it again if that was wrong, in mode %s',
    async (mode) => {
      await open();
      const refuse = connections.latest.hold();
      const sent = vi.fn();
      void websocket.send(job(1), mode).then(sent);
      await vi.advanceTimersByTimeAsync(999);
      expect(sent).not.toHaveBeenCalled();
      // The 1000th millisecond settles the send as done. It also lets the frame wait from then on,
      // even in mode `ERROR`, which is why the late refusal leads to a second sending.
      await vi.advanceTimersByTimeAsync(1);
      expect(sent).toHaveBeenCalled();
      refuse();
      connections.latest.end({ type: 'close' });
      await reopen();
      expect(connections.latest.frames).toEqual(['=RE{"JN":1}']);
    },
  );

  it('tells when a message has left the phone, or that it never will', async () => {
    await open();
    const left = vi.fn();
    const send = (jobNo: number) =>
      void outcome(websocket.send(job(jobNo), SendMode.QUEUE_UNTIL_SENT)).then((end) => left(jobNo, end));
    const refuse = connections.latest.hold();
    send(1);
    await vi.advanceTimersByTimeAsync(0);
    refuse();
    connections.latest.end({ type: 'close' });
    send(2);
    await vi.advanceTimersByTimeAsync(999);
    // Job 1 was refused and job 2 found the link down; both are queued, and in this mode queued
    // does not yet mean done.
    expect(left).not.toHaveBeenCalled();
    await reopen();
    await vi.advanceTimersByTimeAsync(0);
    expect(left.mock.calls).toEqual([
      [1, 'done'],
      [2, 'done'],
    ]);

    const refuseLate = connections.latest.hold();
    send(3);
    await vi.advanceTimersByTimeAsync(0);
    connections.latest.end({ type: 'close' });
    send(4);
    await vi.advanceTimersByTimeAsync(0);
    // Fails job 4, which is in the queue. Job 3 is still with the old connection and fails only
    // when its refusal finds the link closed, hence the order below.
    await websocket.close();
    refuseLate();
    await vi.advanceTimersByTimeAsync(0);
    expect(left.mock.calls.slice(2)).toEqual([
      [4, 'MessageNotSent'],
      [3, 'MessageNotSent'],
    ]);
  });

  it('joins the running attempt when a restart is asked for while the link is down', async () => {
    await open();
    connections.latest.end({ type: 'close' });
    await vi.advanceTimersByTimeAsync(1000);
    // Not awaited: the second connection never opens here, so this would never resolve.
    void websocket.restart();
    await vi.advanceTimersByTimeAsync(5000);

    expect(connections.all).toHaveLength(2);
    expect(connections.latest.isClosed).toBe(false);
  });

  it('takes no report of a connection that was given up', async () => {
    await open();
    const old = connections.latest;
    void websocket.restart();
    await vi.advanceTimersByTimeAsync(1000);
    const messages = vi.fn();
    websocket.message.subscribe(messages);
    old.reports.opened();
    old.reports.received('=J{"JN":1}');
    old.end({ type: 'close' });
    await vi.advanceTimersByTimeAsync(0);

    // A new try does not change the state, which stays `CLOSED` until an open counts. `OPEN` would
    // mean that the old connection's report was taken.
    expect(websocket.readyState.value).toBe(LinkState.CLOSED);
    expect(messages).not.toHaveBeenCalled();
    expect(connections.all).toHaveLength(2);
  });

  it('tells of each reopening once, however often the connection reports it', async () => {
    const reopened = vi.fn();
    websocket.reopened.subscribe(reopened);
    await open();
    connections.latest.reports.opened();
    // The first open is no reopening, and the repeated report is ignored because the link is
    // already open.
    expect(reopened).not.toHaveBeenCalled();

    connections.latest.end({ type: 'close' });
    await reopen();
    connections.latest.reports.opened();
    expect(reopened).toHaveBeenCalledTimes(1);
  });

  it('lets a sign-off end whoever waits for the link, and opens no further connection', async () => {
    const connected = outcome(websocket.connect('wss://fleet/ws/1'));
    await vi.advanceTimersByTimeAsync(0);
    const restarted = outcome(websocket.restart());
    await websocket.close();
    expect(await connected).toBe('ConnectionClosed');
    expect(await restarted).toBe('ConnectionClosed');

    await open();
    connections.latest.end({ type: 'close' });
    // Halfway through the pause, so the close has to cancel a try that is already scheduled.
    await vi.advanceTimersByTimeAsync(500);
    await websocket.close();
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(connections.all).toHaveLength(2);

    await open();
    void websocket.close();
    // This link still waits for the previous one to close when it is closed itself. Its delayed
    // start must then do nothing, so the count stays at 3.
    const waiting = outcome(websocket.connect('wss://fleet/ws/1'));
    void websocket.close();
    expect(await waiting).toBe('ConnectionClosed');
    await vi.advanceTimersByTimeAsync(5 * minute);
    expect(connections.all).toHaveLength(3);
    expect(websocket.readyState.value).toBe(LinkState.CLOSED);
  });

  it('opens the next link when the last one has closed, and no later than after 5 s', async () => {
    await open();
    const closed = outcome(websocket.close());
    const connected = outcome(websocket.connect('wss://fleet/ws/1'));
    expect(await outcome(websocket.connect('wss://fleet/ws/1'))).toBe('ConnectionAlreadyExists');
    // The fake never reports its end, so the close takes its full 5000 ms: at 4999 there is still
    // one connection, and 1 ms later the second is opened.
    await vi.advanceTimersByTimeAsync(4999);
    expect(connections.all).toHaveLength(1);

    await vi.advanceTimersByTimeAsync(1);
    connections.latest.reports.opened();
    expect([await closed, await connected]).toEqual(['done', 'done']);
    expect(websocket.readyState.value).toBe(LinkState.OPEN);
  });

  it('carries nothing over from one sign-on to the next', async () => {
    await open();
    stampingTime = 5000;
    // The delay is read at the call, so this keeps its 5000 ms although `stampingTime` is reset
    // below. It finishes under the next link and must fail there.
    const late = outcome(websocket.send(job(1), SendMode.QUEUE_UNTIL_STABLE));
    connections.latest.end({ type: 'close' });
    await vi.advanceTimersByTimeAsync(0);
    stampingTime = 0;
    void websocket.send(job(2), SendMode.QUEUE_UNTIL_STABLE);
    await vi.advanceTimersByTimeAsync(0);
    await websocket.close();
    const withoutLink = outcome(websocket.send(job(3), SendMode.QUEUE_UNTIL_STABLE));
    await vi.advanceTimersByTimeAsync(0);
    expect(await withoutLink).toBe('MessageNotSent');

    await open();
    await vi.advanceTimersByTimeAsync(5000);
    expect(await late).toBe('MessageNotSent');
    expect(connections.latest.frames).toEqual([]);
  });

  it('pairs a request with its answer', async () => {
    await open();
    const request = job(1);
    const answers: unknown[] = [];
    const failures: unknown[] = [];
    const ask = () =>
      websocket
        .sendThenRespond(request)
        .subscribe({ next: (answer) => answers.push(answer.id), error: (error) => failures.push(error) });

    ask();
    await vi.advanceTimersByTimeAsync(0);
    expect(connections.latest.frames).toEqual([`=RE{"JN":1,"GUID":"${String(request.messageGUID)}"}`]);
    // Neither an answer without a GUID nor one with another GUID may reach the asker; only the
    // third matches.
    connections.latest.reports.received('=ACK{}');
    connections.latest.reports.received('=ACK{"GUID":"another"}');
    connections.latest.reports.received(`=ACK{"GUID":"${String(request.messageGUID)}"}`);
    // Gives the same request a new GUID, so the error below belongs to this ask alone. It arrives
    // before the clock has moved, while the request is still being stamped, and is caught because
    // listening begins before sending.
    ask();
    connections.latest.reports.received(`=ERROR{"ERRID":22,"GUID":"${String(request.messageGUID)}"}`);

    expect(answers).toEqual(['ACK']);
    expect(failures).toEqual([expect.objectContaining({ errorErr: 22 })]);
  });
});
