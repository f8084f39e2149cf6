/*
 * Exercises a running fleet from outside, over real connections. Each test gets its own fleet, a
 * control client that steers it and a simulated phone that plays the driver. The usual path is to
 * act through the phone or disturb the fleet through the control client, then check what the
 * journal recorded or what the phone got back. Short timeouts stand for "nothing comes", so those
 * tests wait a few milliseconds on purpose.
 */
import assert from 'node:assert/strict';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, it } from 'node:test';
import { FleetControl } from '../control-client.ts';
import { startFleet, type RunningFleet } from '../fleet.ts';
import { Phone } from '../testing/phone.ts';

/**
 * Replaced before each test, so journal, faults and taken entries do not carry over. Code that
 * runs while the tests are being declared must not read them yet.
 */
let fleet: RunningFleet;
let control: FleetControl;
let phone: Phone;
let app: string;

beforeEach(async () => {
  app = await mkdtemp(join(tmpdir(), 'fleet-'));
  // Port 0 lets the system pick a free port, so the address has to be read from the fleet
  // afterwards.
  fleet = await startFleet({ port: 0, app });
  control = new FleetControl(fleet.url);
  phone = new Phone(fleet.url);
});
afterEach(async () => {
  // The fleet stops before the folder it serves from is removed.
  await fleet.stop();
  await rm(app, { recursive: true });
});

describe('taking what came in', () => {
  beforeEach(() => phone.signOn());

  it('finds what came before the call, in any order and each once', async () => {
    phone.send('=EM{}');
    phone.send('=REP{"MB":"one"}');
    phone.send('=REP{"MB":"two"}');
    // Taking by name passes over the older `EM`, which stays available for the next line. Both
    // `REP` frames are used up after that, so the last call has to time out.
    assert.deepEqual((await control.take('REP')).body, { MB: 'one' });
    assert.equal((await control.take('EM')).device, 'phone-1');
    assert.deepEqual((await control.take('REP')).body, { MB: 'two' });
    await assert.rejects(control.take('REP', { timeoutMs: 20 }), /No REP/);
  });

  it('waits for what is still to come, and for the one with the body that is meant', async () => {
    // Not awaited yet, so the frames are sent while the call is pending. The first report does not
    // match, and the second does in spite of its extra `DST`, since the body is compared by the
    // named members.
    const report = control.take('REP', { body: { MB: 'two' } });
    phone.send('=REP{"MB":"one"}');
    phone.send('=REP{"MB":"two","DST":2}');
    assert.deepEqual((await report).body, { MB: 'two', DST: 2 });
  });

  it('sees back-office requests too, and leaves the past behind when told', async () => {
    // This request comes from the sign-on in `beforeEach`.
    assert.equal((await control.take('driverlogin')).kind, 'request');
    await phone.post('/DrvManWS', 'getdetails');
    // Moves the starting point past the `getdetails` just made, so the check below does not see
    // it.
    await control.skip();
    await control.expectNone('getdetails', 20);
  });

  it('notes a frame that the fleet cannot make sense of', async () => {
    // Without the leading `=` no name can be read, and the entry is filed under `?`. `XYZ` is well
    // formed but not a known ID, so it keeps its name.
    phone.send('REP{"MB":"no separator"}');
    phone.send('=XYZ{}');
    assert.equal((await control.take('?')).note, 'unreadable');
    assert.equal((await control.take('XYZ')).note, 'unknown');
  });
});

describe('faults', () => {
  beforeEach(() => phone.signOn());

  it('refuses, loses and replaces single answers', async () => {
    // Each fault lasts for one use, so the first request meets the refusal and the second the
    // replacement.
    await control.refuse('getdetails', 6);
    await control.reply('getdetails', { demographic: 'changed' });
    assert.equal((await phone.post('/DrvManWS', 'getdetails'))['errorCode'], 6);
    assert.equal((await phone.post('/DrvManWS', 'getdetails'))['demographic'], 'changed');
    // Two echoes are asked for and one answer is lost, so exactly one `ERSP` may arrive.
    await control.lose('ERSP');
    phone.send('=GU{"ECHO":true}');
    phone.send('=GU{"ECHO":true,"QI":4}');
    await phone.next('ERSP');
    assert.equal(phone.rest.includes('ERSP'), false);
  });

  it('goes silent: takes everything in and answers nothing', async () => {
    await control.link('silent');
    phone.send('=GU{"ECHO":true}');
    await control.take('GU');
    await assert.rejects(phone.next('ERSP', 50));
    // The request is left hanging until its own signal ends it. Checking for `TimeoutError` tells
    // this silence from a refused connection, which would fail with another error.
    const request = fetch(`${fleet.url}/DrvManWS?getdetails`, {
      method: 'POST',
      body: '{}',
      signal: AbortSignal.timeout(50),
    });
    await assert.rejects(request, { name: 'TimeoutError' });
  });

  it('goes down for a while: drops every phone and takes none, but the app is still there', async () => {
    await writeFile(join(app, 'index.html'), 'the app');
    // Picked up before the link goes down, so that the closing cannot be missed.
    const closed = phone.closed;
    await control.link('down', 100);
    await closed;
    await assert.rejects(phone.connect());
    await assert.rejects(phone.post('/DrvManWS', 'getdetails'));
    assert.equal(await (await fetch(`${fleet.url}/home`)).text(), 'the app');
    // Slightly longer than the 100 ms outage, after which connecting must work again.
    await new Promise((resolve) => setTimeout(resolve, 120));
    await phone.connect();
  });

  it('begins anew after a reset', async () => {
    // Changes settings, faults and driver data in turn, so that the reset has something of each to
    // undo.
    await control.configure({ CC: 'DEU', JOT: null });
    await control.refuse('driverlogin', 44);
    await control.driver('07700900001', { password: 'changed' });
    await control.reset();
    const state = await control.state();
    assert.deepEqual([state.shifts, state.config['CC'], state.config['JOT']], [[], 'GBR', 15]);
    assert.deepEqual(await control.journal(), []);
    // Comes last because signing on writes to the journal, which was just checked to be empty. It
    // also shows that the refusal set for `driverlogin` is gone.
    await phone.signOn();
  });
});

it('pushes changed settings to who is signed on', async () => {
  await phone.signOn();
  // Drops the frames from sign-on, so the `CFG` awaited below is the pushed one.
  phone.forget();
  await control.configure({ JOT: 60 }, { push: true });
  assert.equal((await phone.next('CFG')).body['JOT'], 60);
});

it('keeps fleets apart that run side by side', async () => {
  // `afterEach` does not know this second fleet, so the test stops it itself.
  const other = await startFleet({ port: 0 });
  await phone.signOn();
  assert.equal((await new FleetControl(other.url).state()).shifts.length, 0);
  const stranger = new Phone(other.url);
  // The token is genuine but was signed with the first fleet's random key, so the second one must
  // turn it down.
  stranger.jwt = phone.jwt;
  assert.equal((await stranger.post('/DrvManWS', 'getdetails'))['errorCode'], 41);
  await other.stop();
});

describe('the control address', () => {
  /** The status of a request with headers that `fetch` would not let anybody choose. */
  const status = (headers: Record<string, string>): Promise<number | undefined> =>
    new Promise((resolve, reject) => {
      // Read at call time, because the fleet does not exist yet when this helper is defined.
      const { port } = fleet;
      request({ port, host: '127.0.0.1', path: '/control/reset', method: 'POST', headers }, (response) => {
        response.resume();
        resolve(response.statusCode);
      })
        .on('error', reject)
        .end('{}');
    });
  const type = { 'Content-Type': 'application/json' };

  for (const [name, headers, expected] of [
    ['answers this machine', { ...type, Host: 'localhost:4300' }, 200],
    ['refuses a name that only leads here', { ...type, Host: 'rebound.example' }, 403],
    ['refuses what a proxy hands on', { ...type, Host: 'localhost', 'X-Forwarded-For': '192.0.2.1' }, 403],
    ['refuses a form of another page', { 'Content-Type': 'text/plain', Host: 'localhost' }, 405],
  ] as const) {
    it(name, async () => assert.equal(await status(headers), expected));
  }
});

describe('the built app', () => {
  const get = (path: string, encoding = 'gzip') =>
    fetch(`${fleet.url}${path}`, { headers: { 'Accept-Encoding': encoding } });

  it('is served compressed, with names that never change kept for good', async () => {
    await writeFile(join(app, 'index.html'), '<p>app');
    await writeFile(join(app, 'main-ABCD1234.js'), 'let x;');
    // `fetch` unpacks the body but leaves the encoding header, so both the compression and the
    // plain text can be checked.
    const script = await get('/main-ABCD1234.js');
    assert.match(script.headers.get('content-type') ?? '', /javascript/);
    assert.match(script.headers.get('cache-control') ?? '', /immutable/);
    assert.equal(script.headers.get('content-encoding'), 'gzip');
    assert.equal(await script.text(), 'let x;');
    // A path without a file behind it gets the app's page, for the app to route itself, whereas a
    // missing script is a plain 404.
    const page = await get('/home/job/1001');
    assert.equal(page.headers.get('cache-control'), 'no-cache');
    assert.equal(await page.text(), '<p>app');
    assert.equal((await get('/missing.js')).status, 404);
  });

  it('never leaves its folder', async () => {
    await writeFile(join(app, '..', 'outside.txt'), 'secret');
    const path = '/../outside.txt';
    const answer = await new Promise<number | undefined>((resolve) => {
      // Sent with `request` because `fetch` would resolve the `..` before sending, and the fleet
      // would not see it.
      request({ port: fleet.port, path }, (response) => resolve(response.resume().statusCode)).end();
    });
    assert.equal(answer, 404);
    // The file lies beside the app folder, so `afterEach` would leave it behind.
    await rm(join(app, '..', 'outside.txt'));
  });
});
