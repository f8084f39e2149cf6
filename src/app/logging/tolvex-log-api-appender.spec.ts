/*
 * Drives the appender through a stubbed fetch and checks what is sent, in what order, and how
 * losses are counted. Each test builds its own appender, feeds it events through the logging
 * service or directly, and reads the record texts back from the calls the stub has kept. Posting
 * goes on after append has returned, so the tests wait for the calls to show up before they
 * compare.
 */
import { TestBed } from '@angular/core/testing';

import { LogEvent, LoggingService } from '../../logging/logging.service';
import { LogExtras, TolvexLogApiAppender } from './tolvex-log-api-appender';

/**
 * The keys stand in the order in which the record spreads them, since the first test compares the
 * body as text.
 */
const extras: LogExtras = {
  deviceId: 'phone-1',
  driverUserId: 7,
  fleetId: 101,
  fleetName: 'Zürich Cars',
  driverStatus: 2,
  jobId: null,
  taxiId: 'T42',
  appVersion: '2.64.0',
  model: 'Galaxy',
  os: 'Android 14',
};

describe('TolvexLogApiAppender', () => {
  const post = vi.fn<typeof fetch>();
  const bodies = () => post.mock.calls.map(([, request]) => String(request?.body));
  const messages = () => bodies().map((body) => (JSON.parse(body) as { messages: string }).messages);
  // The secret is a text with a letter outside ASCII.
  const createAppender = () => new TolvexLogApiAppender('https://logs.example/log', 'Y2zp', () => extras);
  const event = (name: string): LogEvent => ({
    logger: 'Test',
    level: 'INFO',
    time: new Date(),
    parts: [name],
  });

  beforeEach(() => {
    // The reset also drops one-time outcomes that a test left unused. Every call gets a new
    // Response, because a body can be read just once.
    post.mockReset().mockImplementation(() => Promise.resolve(new Response()));
    vi.stubGlobal('fetch', post);
    // Date alone is faked, so the real setTimeout still drives the waits here and in the appender.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-05-14T08:15:00.123Z') });
  });
  afterEach(() => vi.unstubAllGlobals());

  it('posts what was logged, without secrets, signed as it is written', async () => {
    const logging = TestBed.inject(LoggingService);
    logging.addAppender(createAppender());
    logging.getLogger('LoginService').info('login', 'Zürich', { loginID: 7, password: 'S3cret' });
    await vi.waitFor(() => expect(post).toHaveBeenCalled());

    const [url, request] = post.mock.calls[0];
    expect(url).toBe('https://logs.example/log');
    // Compared as text and not as an object: the signature covers these very bytes, so even a
    // change in the order of keys would change it.
    expect(request?.body).toBe(
      String.raw`{"logger":"LoginService","timestamp":"2024-05-14T08:15:00.123Z","level":"INFO","method":"login","messages":"login Zürich {\"loginID\":7,\"password\":\"***\"}","deviceId":"phone-1","driverUserId":7,"fleetId":101,"fleetName":"Zürich Cars","driverStatus":2,"jobId":null,"taxiId":"T42","appVersion":"2.64.0","model":"Galaxy","os":"Android 14"}`,
    );
    // Computed by another program.
    expect(request?.headers).toEqual({ Authorization: 'lblcpERMr9SfUUgy8JDm9bb7aHbCAtafMIElZfQBvfU=' });
  });

  it('counts the records that did not arrive, until that count has arrived', async () => {
    const arrival = () => Promise.resolve(new Response());
    const offline = () => Promise.reject(new TypeError('Failed to fetch'));
    const refusal = () => {
      vi.setSystemTime('2024-05-14T10:00:00Z');
      return Promise.resolve(new Response(null, { status: 503 }));
    };
    // The first count is lost itself.
    for (const outcome of [offline, refusal, offline, arrival, offline]) {
      post.mockImplementationOnce(outcome);
    }
    const appender = createAppender();
    ['a', 'b', 'c', 'd', 'e', 'f'].forEach((name) => appender.append(event(name)));

    const count = (lost: number) =>
      `logFailure ${lost} log messages lost during loss of comms, loss started at: Tue, 14 May 2024 08:15:00 GMT`;
    // The posts of a, b and c fail, which makes 3. Then d arrives and the count of 3 is sent, but
    // fails: that failure counts as 1 and the 3 are added back, so 4 are reported after e. The
    // start stays at 08:15, although the clock jumped to 10:00 during b.
    await vi.waitFor(() => expect(messages()).toEqual(['a', 'b', 'c', 'd', count(3), 'e', count(4), 'f']));
  });

  it('posts one at a time, and holds only so many while a post hangs', async () => {
    // A promise runs its executor at once, so answer is set before the first append.
    let answer!: (reply: Response) => void;
    post.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    const appender = createAppender();
    // Event 0 leaves the queue at once to be posted, 1 to 200 fill it, and the other 799 are
    // counted as lost.
    for (let number = 0; number < 1000; number++) {
      appender.append(event(String(number)));
    }
    await vi.waitFor(() => expect(post).toHaveBeenCalled());
    // Leaves real time in which a second post would show up if the queue did not wait for the
    // first.
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(post).toHaveBeenCalledOnce();

    answer(new Response());
    // Event 0, the report of the losses and the 200 that waited make 202 posts.
    await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(202));
    expect(messages()[1]).toMatch(/^logFailure 799 /);
    expect(messages().at(-1)).toBe('200');
  });
});
