/*
 * Tests the back office of the demo fleet over HTTP, the way a phone would use it: login, account,
 * chat, history, payments, documents and logging. Each test starts a fleet of its own, talks to it
 * through a phone client and steers it through a control client. The phone holds the token that
 * later requests are made with, so the order of logins and token changes within a test matters.
 * Most checks compare error codes and figures, often from two services that have to agree.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, it } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { FleetControl } from '../control-client.ts';
import { startFleet, type RunningFleet } from '../fleet.ts';
import { Phone } from '../testing/phone.ts';

const portal = '/DriverDashboard/DrvPortISAPI.dll';

let fleet: RunningFleet;
let control: FleetControl;
let phone: Phone;

// Port 0 lets the system choose a free port, so the clients can be made only once the fleet runs
// and its URL is known. A new fleet each time keeps changed passwords and deleted drivers out of
// the next test.
beforeEach(async () => {
  fleet = await startFleet({ port: 0 });
  control = new FleetControl(fleet.url);
  phone = new Phone(fleet.url);
});
afterEach(() => fleet.stop());

describe('login', () => {
  it('gives a token that lasts, the fleet and its address', async () => {
    const reply = await phone.logIn('07700 900001', 'driver1');
    // The middle part of the token holds the claims as base64url JSON. They are read here without
    // checking the signature.
    const claims = JSON.parse(Buffer.from(phone.jwt.split('.')[1] ?? '', 'base64url').toString()) as {
      exp: number;
    };
    // `exp` counts seconds and `Date.now()` milliseconds; the token has to last more than an hour
    // from now.
    assert.ok(claims.exp > Date.now() / 1000 + 3600);
    // Spreading the reply's own fleet into the expected value makes its other fields equal to
    // themselves, so only the three named here are checked.
    assert.deepEqual(reply['fleet'], {
      ...(reply['fleet'] as object),
      fleetID: 101,
      fleetName: 'City Cars',
      fleetURL: fleet.url,
    });
    assert.equal(reply['driverStatus'], 2);
  });

  const alex = ['07700900001', 'driver1'] as const;
  const cases = [
    { case: 'a wrong password', login: ['07700900001', 'driver2'], code: 44 },
    { case: 'an unknown number', login: ['07700900999', 'driver1'], code: 6 },
    { case: 'no device', login: alex, more: { deviceID: '' }, code: 15 },
    { case: 'an unknown fleet', login: alex, more: { fleetID: 999 }, code: 45 },
    { case: 'a fleet of others', login: alex, more: { fleetID: 102 }, code: 46 },
    { case: 'a blacklisted driver', login: alex, status: 4, code: 7 },
  ] as const;
  // What is left in `given` is either `more` for the login or `status` for the driver, or nothing,
  // and the test asks which with `in`.
  for (const { case: name, login, code, ...given } of cases) {
    it(`refuses ${name} with code ${code}`, async () => {
      // The status has to be set before the login that is meant to be refused.
      if ('status' in given) {
        await control.driver(login[0], { status: given.status });
      }
      const reply = await phone.logIn(login[0], login[1], 'more' in given ? given.more : {});
      assert.equal(reply['errorCode'], code);
    });
  }

  it('lists the fleets of a driver, and says so when there are none', async () => {
    const reply = await phone.post('/DrvManWS', 'listfleets', { driverUserID: 2, deviceID: 'phone-1' });
    assert.equal((reply['fleetList'] as unknown[]).length, 3);
    const none = await phone.post('/DrvManWS', 'listfleets', { driverUserID: 3, deviceID: 'phone-1' });
    // A driver without fleets gets an error code, not an empty list.
    assert.equal(none['errorCode'], 30);
  });

  it('takes a new driver from the phone number into a fleet', async () => {
    const reply = await phone.post('/DrvManWS', 'driverregister', {
      deviceID: 'phone-1',
      phoneNumber: '07700900777',
      password: 'secret1',
    });
    assert.equal(reply['driverStatus'], 1);
    // Registering does not go through `logIn`, so the test puts the token into the phone itself.
    phone.jwt = String(reply['jwt']);
    // A wrong code must not spoil the registration: the right one still works afterwards and moves
    // the status from 1 to 2.
    assert.equal((await phone.post('/DrvManWS', 'driververify', { verifyCode: '9999' }))['errorCode'], 22);
    assert.equal((await phone.post('/DrvManWS', 'driververify', { verifyCode: '1234' }))['driverStatus'], 2);
    assert.equal(
      (await phone.post('/DrvManWS', 'driverjoin', { inviteCode: 'NOSUCHCODE' }))['errorCode'],
      52,
    );
    const joined = await phone.post('/DrvManWS', 'driverjoin', { inviteCode: 'JOINCITYCA' });
    // Despite its name, `fleetList` is a single fleet in this reply and not an array.
    assert.equal((joined['fleetList'] as { fleetID: number }).fleetID, 101);
    // From here on the requests need the token that came with joining, as they ask about the
    // driver in that fleet.
    phone.jwt = String(joined['jwt']);
    const { availableVehicles } = await phone.post(portal, 'getdrivervehicles');
    // Joining by invitation brings one vehicle along, so the driver can work at once.
    assert.equal((availableVehicles as unknown[]).length, 1);
    const { balance, ledgers } = await phone.post(portal, 'financial');
    assert.deepEqual([balance, ledgers], [0, []]);

    // The same date of birth is written month first in one service and as year-month-day in the
    // other: 05/17/1980 has to come back as 1980-05-17.
    await phone.post('/DrvManWS', 'setdetails', { demographic: { dob: '05/17/1980' } });
    const { demographic } = await phone.post('/DrvManWS', 'getdetails');
    assert.equal((demographic as { dob: string }).dob, '05/17/1980');
    const { driver } = await phone.post('/AdminWS', 'getDriver');
    assert.equal((driver as { dob: string }).dob, '1980-05-17');
  });
});

describe('the account of a driver', () => {
  const management = '/DrvManWS';
  const alex = ['07700900001', 'driver1'] as const;
  const resultOf = async (verb: string, body: Record<string, unknown>) =>
    (await phone.post(management, verb, body))['errorCode'];

  it('takes a changed phone number for good once its code has come back', async () => {
    await phone.logIn(...alex);
    // With no changed number waiting there is nothing to confirm, hence code 13.
    assert.equal(await resultOf('driverregister', { deviceID: 'phone-1' }), 13);
    const demographic = { mobileTelNo: '07700900123' };
    assert.equal(await resultOf('setdetails', { demographic }), 0);
    const { jwt } = await phone.post(management, 'driverregister', { deviceID: 'phone-1' });
    phone.jwt = String(jwt);
    // The session keeps working while the new number is unconfirmed.
    assert.equal((await phone.post(portal, 'credentials'))['error'], 0);

    // Until the code comes back, the old number still logs in, but with status 1. After that the
    // old number is unknown and the new one gives status 2.
    assert.equal((await phone.logIn(...alex))['driverStatus'], 1);
    assert.equal(await resultOf('driververify', { verifyCode: '1234' }), 0);
    assert.equal((await phone.logIn(...alex))['errorCode'], 6);
    assert.equal((await phone.logIn('07700900123', 'driver1'))['driverStatus'], 2);
  });

  it('changes, and goes, only with the right password', async () => {
    await phone.logIn(...alex);
    // The cases build on each other: a wrong current password, a new one that is too short, one
    // equal to the old, and then a real change. The deletions below need the password that this
    // last call sets.
    const change = (currentPassword: string, newPassword: string) =>
      resultOf('setpassword', { currentPassword, newPassword });
    assert.equal(await change('driver2', 'secret1'), 44);
    assert.equal(await change('driver1', 'short'), 62);
    assert.equal(await change('driver1', 'driver1'), 63);
    assert.equal(await change('driver1', 'secret1'), 0);
    assert.equal(await resultOf('driverdelete', { password: 'driver1' }), 151);
    assert.equal(await resultOf('driverdelete', { password: 'secret1' }), 0);
    // A deleted driver gets the same code as a number that was never known.
    assert.equal((await phone.logIn('07700900001', 'secret1'))['errorCode'], 6);
  });
});

describe('a request without a valid session', () => {
  // Each service has its own way to refuse, so the whole reply is compared and not just a code.
  const refusals = [
    [portal, 'credentials', { error: 7 }],
    ['/DrvManWS', 'getdetails', { errorCode: 41, error: 'No valid session' }],
    ['/chatmailpoll', 'driverCheck', { error: 3 }],
    ['/Ecommerce', 'charge', { access: true }],
    ['/AddressSearchWS', 'match', { access: true }],
    ['/ReportsWS', 'run', { error: 6 }],
  ] as const;
  for (const [path, verb, reply] of refusals) {
    it(`is refused by ${path}`, async () => {
      assert.deepEqual(await phone.post(path, verb), reply);
      // A negative lifetime makes the next token expire before it is issued. The login itself
      // succeeds, yet the request has to be refused just as it was without a token.
      await control.switches({ tokenSeconds: -1 });
      await phone.logIn('07700900001', 'driver1');
      assert.deepEqual(await phone.post(path, verb), reply);
    });
  }
});

describe('a logged-in driver', () => {
  // Runs after the outer `beforeEach`, which has made the fleet and the phone it needs.
  beforeEach(() => phone.logIn('07700900001', 'driver1'));

  it('counts the chat messages from the first on that no phone has had, and keeps the talk', async () => {
    const check = (lastChatID: number) => phone.post('/chatmailpoll', 'driverCheck', { lastChatID });
    assert.deepEqual(await check(0), { error: 0, count: 0, hasReadMessages: true });
    const question = await control.chat('Fine?', ['Yes', 'No'], '07700900001');
    await phone.post('/chatmail', 'driverSend', { text: 'Hello' });
    assert.deepEqual(await check(0), { error: 0, count: 2, hasReadMessages: true });
    // Fetching the messages is what marks them as had; `driverCheck` before it only counts them.
    const { chat } = await phone.post('/chatmailpoll', 'driverRetrieve', { count: 2, searchForward: true });
    // The newest message comes first: "Hello" is at 0 and the earlier question at 1.
    assert.equal((chat as { chatID: number }[])[1]?.chatID, question);
    // Asking from before the question would count two messages if the ID alone decided. The count
    // is 0 because the phone has fetched both.
    assert.equal((await check(question - 1))['count'], 0);
    // Options count from 0, so option 1 of Yes and No is No.
    const answered = await phone.post('/chatmail', 'driverRespond', { chatID: question, option: 1 });
    assert.deepEqual([answered['response'], answered['type']], ['No', 3]);
  });

  it('gets an answer after some seconds, when the control centre talks by itself', async () => {
    await control.switches({ talk: true });
    const sent = await phone.post('/chatmail', 'driverSend', { text: 'Is anybody there?' });
    const last = { lastChatID: sent['chatID'] };
    assert.equal((await phone.post('/chatmailpoll', 'driverCheck', last))['count'], 0);
    // Real time has to pass here. The count of 0 just before shows that the answer does not come
    // together with the sent message.
    await wait(4500);
    assert.equal((await phone.post('/chatmailpoll', 'driverCheck', last))['count'], 1);
  });

  it('pages through a history that adds up to the statistics', async () => {
    const period = { begin: 13, duration: 7, type: 'day' };
    const seen: { earnings: number }[] = [];
    // Each page returns the `lastJob` from which the next one goes on, and null asks for the first
    // page. An empty page ends the loop, so a last page with fewer than 15 jobs costs one more
    // request.
    for (let lastJob: unknown = null; ;) {
      const page = await phone.post(portal, 'jobhistory', { period, limit: 15, lastJob });
      const history = page['history'] as typeof seen;
      if (history.length === 0) {
        break;
      }
      seen.push(...history);
      lastJob = page['lastJob'];
    }
    const { acceptCount } = await phone.post(portal, 'jobstats', { period });
    const { timeSlots } = await phone.post(portal, 'earnings', { period });
    const total = (timeSlots as { earnings: number }[]).reduce((sum, slot) => sum + slot.earnings, 0);
    assert.equal(seen.length, acceptCount);
    // The history gives pence and the time slots give pounds. The sum is multiplied by 100 and
    // rounded to get rid of floating-point remainders.
    assert.equal(
      seen.reduce((sum, job) => sum + job.earnings, 0),
      Math.round(total * 100),
    );
  });

  it('has jobs in the history that no other driver has', async () => {
    const period = { begin: 13, duration: 14 };
    const numbers = async (): Promise<unknown[]> => {
      const { history } = await phone.post(portal, 'jobhistory', { period, limit: 200 });
      return (history as { jobID: number }[]).map(({ jobID }) => jobID);
    };
    const own = await numbers();
    // The second driver logs in to the same fleet with the same phone, so `numbers` now reads that
    // driver's history.
    await phone.logIn('07700900002', 'driver2', { fleetID: 101 });
    const all = [...own, ...(await numbers())];
    // Makes sure the second driver has jobs at all; without any, the check for duplicates would
    // prove nothing.
    assert.ok(all.length > own.length);
    assert.equal(new Set(all).size, all.length);
  });

  it('has done today what was done before the shift, and then what the shift brings', async (test) => {
    const noon = new Date(2026, 0, 7, 12).getTime();
    // Only `Date` is faked, so real timers and the network go on as usual. Noon leaves room for
    // six more hours on the same day.
    test.mock.timers.enable({ apis: ['Date'], now: noon });
    await phone.signOn();
    const today = async (): Promise<unknown[]> => {
      const { history } = await phone.post(portal, 'jobhistory', { period: { begin: 0, duration: 1 } });
      return history as unknown[];
    };
    const morning = await today();
    assert.notEqual(morning.length, 0);
    test.mock.timers.setTime(noon + 6 * 3_600_000);
    // The clock alone must not add jobs: six hours later the list is still the same.
    assert.deepEqual(await today(), morning);
    const { number } = await control.offer();
    phone.send(`=AC{"JN":${number}}`);
    phone.send(`=PD{"JN":${number},"GUID":"paid"}`);
    // Messages from the phone get no direct reply, so the test waits for the acknowledgement
    // before it looks at the history.
    await phone.next('ACK');
    assert.equal((await today()).length, morning.length + 1);
  });

  it('counts what the driver rejects as an offer that was not accepted', async () => {
    await phone.signOn();
    const figures = async () => {
      const stats = await phone.post(portal, 'jobstats', { period: { begin: 0, duration: 1 } });
      const { acceptCount, rejectCount, rejectValue } = stats as Record<string, number>;
      return [acceptCount, rejectCount, Math.round(rejectValue * 100)];
    };
    // Taken as a starting point, since the day already has figures from before the shift.
    const [accepted, rejected, pence] = await figures();
    const { number } = await control.offer('cash', { CG: ['0¦Fare¦8¦8¦£¦¦¦¦0¦'] });
    phone.send(`T${number}=RE{"JN":${number},"AR":false}`);
    // Waits until the rejection has reached the fleet, or the figures might be read too early.
    await control.take('RE');
    // The fare of 8 pounds adds 800 pence to the rejected value, and the accepted count stays the
    // same.
    assert.deepEqual(await figures(), [accepted, rejected + 1, pence + 800]);
  });

  it('pays the fleet by card once the card holder has agreed', async () => {
    const charge = await phone.post('/Ecommerce', 'charge', {
      uuid: 'c-1',
      card: { pan: '4242' },
      amount: 1040,
      three_ds: true,
      returnUrl: `${fleet.url}/assets/redirect/ccRedirect.html`,
    });
    // Asks about the same charge by its `uuid`: Pending before the card holder has answered,
    // Authorised after.
    const resolve = () => phone.post('/Ecommerce', 'resolvecharge', { uuid: 'c-1', payConf: 'OK' });
    assert.equal((await resolve())['status'], 'Pending');
    // Plays the card holder's answer on the payment page. The redirect is not followed, so that
    // its target can be read from the `location` header.
    const answer = await fetch(String(charge['payUrl']), {
      method: 'POST',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
      body: 'answer=yes',
      redirect: 'manual',
    });
    assert.match(answer.headers.get('location') ?? '', /ccRedirect/);
    assert.equal((await resolve())['status'], 'Authorised');
    assert.equal((await phone.post(portal, 'financial'))['balance'], 13);
  });

  it('stores the pages of a document at the addresses it was given', async () => {
    // A `docID` of 0 makes a new document, and the reply tells the number it was given.
    const { currentDoc } = await phone.post(portal, 'updatedocument', {
      docID: 0,
      name: 'Medical Certificate',
      start: null,
      expiry: null,
      isVehicle: false,
      value: '',
      vehicleID: 0,
    });
    const { docID } = currentDoc as { docID: number };
    // The key of a page is a complete address, used for storing the page as well as for fetching
    // it.
    const keyOf = (reply: Record<string, unknown>) =>
      (reply['accessKeys'] as { key: string }[])[0]?.key ?? '';
    const page = keyOf(await phone.post(portal, 'uploaddocument', { docID, pageCount: 1 }));
    const put = (address: string) =>
      fetch(address, { method: 'PUT', headers: { 'Content-Type': 'image/png' }, body: 'picture' });
    assert.equal((await put(page)).status, 201);
    // An address that was not handed out is not found, even under the same path.
    assert.equal((await put(`${fleet.url}/files/elsewhere`)).status, 404);
    const stored = await fetch(keyOf(await phone.post(portal, 'downloaddocument', { docID })));
    assert.equal(await stored.text(), 'picture');
  });

  it('has one store of documents, of which portal and administration tell alike', async () => {
    const { currentDocs } = await phone.post(portal, 'listdocuments');
    const { driver } = await phone.post('/AdminWS', 'getDriver');
    const lists = driver as Record<'approvalDocs' | 'currentDocs', { documentID: number }[]> & {
      documentOwnerVehiclesEx: (typeof lists)[];
    };
    // The administration groups documents by owner, first the driver and then each vehicle, and
    // splits them into approved and current. The portal has one flat list, so the groups are
    // joined before comparing.
    const told = [lists, ...lists.documentOwnerVehiclesEx]
      .flatMap((owner) => [...owner.approvalDocs, ...owner.currentDocs])
      .map(({ documentID }) => documentID);
    assert.deepEqual(
      told.toSorted(),
      (currentDocs as { docID: number }[]).map(({ docID }) => docID),
    );
  });
});

it('takes log records that are signed with the shared secret, and no others', async () => {
  // The signature below belongs to exactly this text, so any change to the record needs a new one.
  // The "ü" takes two bytes in UTF-8, which makes the test notice a signature worked out over
  // other bytes than those sent.
  const record = '{"logger":"App","method":"start","messages":"Zürich"}';
  const post = (Authorization: string) =>
    fetch(`${fleet.url}/logging/api/log`, { method: 'POST', headers: { Authorization }, body: record });
  assert.equal((await post('2uZN0c41k5LvqOxHWVL6iggC7coJ4SAky1+NorxQ8vM=')).status, 200);
  assert.equal((await post('c29tZXRoaW5nIGVsc2U=')).status, 401);
});
