/*
 * Plays a driver's phone against a running fleet and checks what comes back over the dispatch link
 * and the portal. Each test gets a fleet, a control client and a phone of its own, so queue places
 * and jobs start afresh. The control client causes what the fleet or its operators would do, the
 * phone sends raw frames, and `next` waits for a frame by its ID while the others stay in `rest`.
 * Where silence is to be proved, an echo request is sent last: once its answer is there, the
 * frames before it have been dealt with.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, it } from 'node:test';
import { FleetControl } from '../control-client.ts';
import { startFleet, type RunningFleet } from '../fleet.ts';
import { Phone } from '../testing/phone.ts';

/** Status bits as a phone sends them. */
const wantsBookingOn = 4096;
/**
 * Statuses are made by adding distinct bits, which gives the same as a bitwise OR: 8 + 32 = 40,
 * and 8 + 32 + 64 = 104.
 */
const onJob = 8;
const onBreak = 512;

let fleet: RunningFleet;
let control: FleetControl;
let phone: Phone;

beforeEach(async () => {
  // Port 0 has the system pick a free one, so the phone and the control client take their address
  // from `fleet.url`.
  fleet = await startFleet({ port: 0 });
  control = new FleetControl(fleet.url);
  phone = new Phone(fleet.url);
});
afterEach(() => fleet.stop());

describe('signing on', () => {
  it('answers with the vehicle, then the settings, then the queues', async () => {
    await phone.logIn('07700900001', 'driver1');
    await phone.connect();
    phone.send(`=SON${JSON.stringify({ JWT: phone.jwt, SN: 'phone-1', REG: 'AB12 CDE', DST: 4097 })}`);
    const { body } = await phone.next('QPR');
    // `next` has taken the QPR out, and what came before it is left in order of arrival. That
    // proves the sequence, and the SOR can still be fetched below.
    assert.deepEqual(phone.rest, ['SOR', 'CFG', 'QS']);
    assert.deepEqual(body, { QI: [4], QP: [4] });
    const answer = await phone.next('SOR');
    assert.deepEqual(answer.body, { SRE: true, TN: 12, RVI: 7012, BN: 'Alex Morgan', OMAV: 0 });
  });

  // Each change is spread over an otherwise valid request. `REG: undefined` removes the field
  // altogether, since `JSON.stringify` leaves out undefined values. The empty change is refused
  // only because Robin has the vehicle already.
  const refusals = [
    { case: 'a token of somebody else', change: { JWT: 'a.b.c' }, text: /log in again/ },
    { case: 'a vehicle of another driver', change: { REG: 'XY90 ZAB' }, text: /not allowed you to drive/ },
    { case: 'no vehicle', change: { REG: undefined }, text: /No vehicle/ },
    { case: 'a vehicle in use', change: {}, text: /in use by Robin Taylor/ },
  ];
  for (const { case: name, change, text } of refusals) {
    it(`refuses ${name}`, async () => {
      // Robin drives the one that Alex would like.
      await control.driver('07700900002', { fleets: [membership(101, 201)] });
      await new Phone(fleet.url, 'phone-2').signOn('07700900002', 'driver2');
      await phone.logIn('07700900001', 'driver1');
      await phone.connect();
      phone.send(
        `=SON${JSON.stringify({ JWT: phone.jwt, SN: 'phone-1', REG: 'AB12 CDE', DST: 4097, ...change })}`,
      );
      const { body } = await phone.next('SOR');
      assert.equal(body['SRE'], false);
      assert.match(String(body['SRT']), text);
    });
  }

  it('knows a phone again on a new socket, and only then gives it what it missed', async () => {
    await phone.signOn();
    phone.close();
    await phone.closed;
    await control.broadcast('Road closed');
    await phone.connect();
    // A new socket alone must not release the broadcast. The echo shows that the link works in
    // both directions, so an M sent on connecting would be in `rest` by now; it comes only after
    // the CO.
    phone.send('=GU{"ECHO":true}');
    await phone.next('ERSP');
    assert.equal(phone.rest.includes('M'), false);
    phone.send('=CO{"SN":"phone-1","TN":12}');
    assert.equal((await phone.next('M')).body['MB'], 'Road closed');
  });

  it('signs a phone off that it does not know', async () => {
    await phone.connect();
    phone.send('=CO{"SN":"phone-1","TN":12}');
    assert.equal((await phone.next('CSO')).body['FJC'], false);
  });
});

describe('queues', () => {
  beforeEach(() => phone.signOn());

  it('follows the status of the driver: off for a break, back on afterwards', async () => {
    phone.send(`=DS{"TN":12,"DST":${onBreak}}`);
    assert.deepEqual((await phone.next('QPR')).body, { QI: [-1], QP: [0] });
    phone.send('=BON{"QI":4,"QP":"4"}');
    assert.deepEqual((await phone.next('QPR')).body, { QI: [4], QP: [4] });
    phone.send(`=DS{"TN":12,"DST":${wantsBookingOn}}`);
    await control.moveUp();
    assert.deepEqual((await phone.next('QPR')).body, { QI: [4], QP: [3] });
  });

  it('answers what a driver asks about a queue', async () => {
    phone.send('=QLR{"QI":[4,6],"ANBJ":true}');
    const statistics = (await phone.next('QL')).body;
    // The lists run in parallel: the first entry of each belongs to queue 4 and the second to
    // queue 6, so queue 4 has a QT of 4 and queue 6 one of 0.
    assert.deepEqual(statistics, { QI: [4, 6], QT: [4, 0], QJ: [2, 1], QB: [1, 2], QWNBJ: [true, true] });
    for (const [request, answer, list, length] of [
      ['UJLR', 'UJL', 'PTI', 4],
      ['BDLR', 'BDL', 'WOQT', 5],
      ['BJLR', 'BJL', 'JN', 0],
    ] as const) {
      phone.send(`=${request}{"QI":5}`);
      assert.equal(((await phone.next(answer)).body[list] as unknown[]).length, length);
    }
  });

  it('gives a bidder the very job, once', async () => {
    // Turns the parallel lists into one row for each job, so that a whole job can be compared with
    // what the bidder is sent.
    const openJobs = async (): Promise<unknown[][]> => {
      phone.send('=BJLR{"QI":8}');
      const { JN, PA, DA } = (await phone.next('BJL')).body as Record<string, unknown[]>;
      return JN.map((number, index) => [number, PA[index], DA[index]]);
    };
    // The queue has to hold exactly three open jobs here. Bidding for the middle one shows that
    // the right row goes and that the order of the others stays.
    const [first, chosen, last] = await openJobs();
    phone.send(`=AB{"QI":8,"JN":${chosen[0]}}`);
    const { address, body } = await phone.next('J');
    assert.deepEqual([body['JN'], body['PA'], body['DA']], chosen);
    assert.deepEqual(await openJobs(), [first, last]);
    // Rejecting the job does not put it back among the open ones: the second bid for the same
    // number is turned down.
    phone.send(`${address}=RE{"JN":${chosen[0]},"AR":false}`);
    phone.send(`=AB{"QI":8,"JN":${chosen[0]}}`);
    assert.match(String((await phone.next('M')).body['MB']), /another driver/);
  });

  it('refuses a home time that is too near', async () => {
    phone.send('=GRQ{"GHM":"5"}');
    assert.match(String((await phone.next('GHR')).body['REA']), /15 minutes/);
  });
});

describe('jobs', () => {
  beforeEach(() => phone.signOn());

  /** Offers a job and accepts it. */
  const accepted = async (kind: Parameters<FleetControl['offer']>[0]): Promise<number> => {
    // The steps wait for each other: the acceptance goes out once the offer has arrived, and the
    // caller gets the number once the ACK is there.
    const { number } = await control.offer(kind);
    await phone.next('J');
    phone.send(`=AC{"JN":${number},"DM":1,"GUID":"accept"}`);
    await phone.next('ACK');
    // Empties what has been received, so that a later look at `rest` sees only what the test
    // itself has caused.
    phone.forget();
    return number;
  };
  const stateOf = async (number: number): Promise<unknown> =>
    (await control.state()).jobs.find((job) => job.number === number)?.state;
  const ask = (verb: string, body = {}) => phone.post('/DriverDashboard/DrvPortISAPI.dll', verb, body);
  // Earnings come in hundredths of the unit that fares are sent in: a QY of 12.5 is reported as
  // 1250.
  const earningsOf = async (jobID: number) => (await ask('earnings', { jobID }))['earnings'];
  const planned = async () => (await ask('advancejobs'))['jobs'] as Record<string, string>[];
  // The amount stands at positions 2 and 3, counted from 0, and position 8 holds 0. The pricing
  // test further down reads the same positions as the driver's, the passenger's and the account's
  // share.
  const fare = (pounds: number): string => `0¦Fare¦${pounds}¦${pounds}¦£¦¦¦¦0¦`;

  it('takes a job from the offer to the next queue place', async () => {
    const number = await accepted('cash');
    phone.send(`=AA{"JN":${number},"JP":1,"DST":${onJob}}`);
    phone.send(`=PO{"JN":${number},"JP":2,"IC":0,"OC":0,"DST":${onJob + 32}}`);
    phone.send(`=PD{"JN":${number},"MI":${number},"CH":["Fare"],"QY":[12.5],"PM":"CASH","GUID":"done"}`);
    assert.equal((await phone.next('ACK')).body['GUID'], 'done');
    phone.send(`=DS{"TN":12,"DST":${wantsBookingOn}}`);
    assert.deepEqual((await phone.next('QPR')).body, { QI: [4], QP: [4] });
    assert.equal(await stateOf(number), 'completed');
    assert.equal(await earningsOf(number), 1250);
  });

  it('hears a rejection only with the address of its offer', async () => {
    const { number } = await control.offer();
    const { address } = await phone.next('J');
    // Without the address the frame changes nothing and nothing is sent that could be awaited.
    // Only the echo after it tells when the state may be looked at.
    phone.send(`=RE{"JN":${number},"AR":false}`);
    phone.send('=GU{"ECHO":true}');
    await phone.next('ERSP');
    assert.equal(await stateOf(number), 'offered');
    phone.send(`${address}=RE{"JN":${number},"AR":false}`);
    phone.send('=GU{"ECHO":true}');
    await phone.next('ERSP');
    assert.equal(await stateOf(number), 'rejected');
  });

  it('acknowledges an acceptance that comes twice, and refuses one that comes too late', async () => {
    const number = await accepted('account');
    phone.send(`=AC{"JN":${number},"DM":1,"GUID":"again"}`);
    assert.equal((await phone.next('ACK')).body['GUID'], 'again');
    await control.cancel({ job: number });
    // The job is cancelled by now, so the acceptance gets an ERROR instead of an ACK. It carries
    // the GUID of the request, by which the phone can tell which one failed.
    phone.send(`=AC{"JN":${number},"DM":1,"GUID":"late"}`);
    const { body } = await phone.next('ERROR');
    assert.deepEqual([body['GUID'], body['ERRID']], ['late', 1]);
  });

  it('offers again what a phone may have missed, but not to a driver who is on a job by now', async () => {
    const { number } = await control.offer();
    // Waits for the old socket to be closed and forgets what came over it. The first offer may
    // have arrived already, and would otherwise pass for the repeated one.
    const reconnect = async (): Promise<void> => {
      phone.close();
      await phone.closed;
      phone.forget();
      await phone.connect();
      phone.send('=CO{"SN":"phone-1","TN":12}');
    };
    await reconnect();
    assert.equal((await phone.next('J')).body['JN'], number);
    await accepted('cash');
    await reconnect();
    phone.send('=GU{"ECHO":true}');
    await phone.next('ERSP');
    assert.equal(phone.rest.includes('J'), false);
  });

  it('takes a job from a phone that works on it for nobody', async () => {
    const { number } = await control.offer();
    await phone.next('J');
    // The job has only been offered, never accepted. The phone is told to drop it with a JC, and
    // the job counts as rejected rather than active.
    phone.send(`=AA{"JN":${number},"JP":1}`);
    assert.equal((await phone.next('JC')).body['JN'], number);
    assert.equal(await stateOf(number), 'rejected');
  });

  it('authorises a card payment, or declines it and leaves the job open', async () => {
    const number = await accepted('card');
    // Hits one PD only. The identical request further down goes through, which is possible because
    // the declined job is still active.
    await control.refuse('PD', 1, 'Card declined');
    phone.send(`=PD{"JN":${number},"MI":${number}}`);
    const declined = { JN: number, CCAO: false, CCAT: 'Card declined' };
    assert.deepEqual((await phone.next('CCA')).body, declined);
    assert.equal(await stateOf(number), 'active');
    phone.send(`=PD{"JN":${number},"MI":${number}}`);
    assert.equal((await phone.next('CCA')).body['CCAO'], true);
  });

  it('pays the driver for each journey of a shared job, and ends it with the last one', async () => {
    // Two journeys share the CG list, with the blank entry between their fares. Their numbers
    // follow that of the job: for job 100 they would be 101 and 102.
    const { number } = await control.offer('shared', { CG: [fare(5), ' ', fare(7)] });
    phone.send(`=AC{"JN":${number}}`);
    // Earnings add up over the journeys: 500 after the first, then 500 + 700 = 1200. The job stays
    // active until the second is paid.
    for (const [journey, state, earnings] of [
      [number + 1, 'active', 500],
      [number + 2, 'completed', 1200],
    ]) {
      phone.send(`=PD{"JN":${number},"MI":${journey},"GUID":"paid"}`);
      await phone.next('ACK');
      assert.equal(await stateOf(number), state);
      assert.equal(await earningsOf(number), earnings);
    }
    const { history } = await ask('jobhistory', { period: { begin: 0, duration: 1 }, limit: 2 });
    // The latest payment comes first in the history, so the 700 of the second journey stands
    // before the 500 of the first.
    const [account, cash] = [4, 1];
    assert.deepEqual(
      (history as Record<string, number>[]).map(({ paymentMethod, earnings }) => [paymentMethod, earnings]),
      [
        [account, 700],
        [cash, 500],
      ],
    );
  });

  it('gives up the job of a driver who has taken another one', async () => {
    const first = await accepted('cash');
    await accepted('cash');
    assert.equal(await stateOf(first), 'lost');
  });

  // A fragment without braces, to be put into a larger body. Each list has one entry, which makes
  // it a single via.
  const via = '"PA":["Town Hall"],"PC":["AB1 1AA"],"PLA":[51501000],"PLO":[-121000],"QI":[null]';

  it('answers new vias first and sends the changed job after that', async () => {
    const number = await accepted('via');
    // The first via lies behind the driver, so the new one comes after it.
    phone.send(`=PO{"JN":${number},"JP":4}`);
    phone.send(`=VIARQ{"JN":${number},"MI":${number},"JG":1,${via},"GUID":"vias"}`);
    const { body } = await phone.next('JU');
    // `accepted` has emptied `rest`, so this proves that the ACK came before the JU and that
    // nothing else did. The handler has to hand the sending back as a function for this order to
    // hold.
    assert.deepEqual(phone.rest, ['ACK']);
    assert.equal(body['JG'], 2);
    assert.equal((body['PA'] as string[]).length, 3);
    assert.equal((body['PA'] as string[])[2], 'Town Hall');
    assert.deepEqual(body['PX'], [0, 1, 2, -1]);
  });

  // The cash job is asked for with generation 7, while the request above succeeds with 1 on a
  // fresh job. The card and shared jobs send 1 and are refused all the same, each with a code of
  // its own.
  for (const { kind, generation, code } of [
    { kind: 'cash', generation: 7, code: 22 },
    { kind: 'card', generation: 1, code: 21 },
    { kind: 'shared', generation: 1, code: 1 },
  ] as const) {
    it(`refuses new vias with code ${code}`, async () => {
      const number = await accepted(kind);
      phone.send(`=VIARQ{"JN":${number},"MI":${number},"JG":${generation},${via},"GUID":"vias"}`);
      assert.equal((await phone.next('ERROR')).body['ERRID'], code);
    });
  }

  it('prices the way to another destination, for whoever pays for the job', async () => {
    const number = await accepted('account');
    const prices: number[] = [];
    for (const [place, queue] of [
      ['"DA":"Station Road","DC":"AB2 3EF","DLA":51510000,"DLO":-130000', 5],
      ['"DA":"Airport, Long Stay Car Park","DC":"AB9 4LS","DLA":51467400,"DLO":-209300', 8],
    ]) {
      phone.send(`=PCR{"JN":${number},"MI":${number},${place}}`);
      const { body } = await phone.next('JU');
      const [, , driver, passenger, , , , , account] = String(body['CG']).split('¦');
      // On an account job the passenger owes nothing and the account pays the same amount as the
      // driver gets.
      assert.deepEqual([body['QI'], passenger, account], [queue, '0', driver]);
      prices.push(Number(driver));
    }
    assert.ok(prices[0] < prices[1]);
  });

  it('changes the destination of one journey of a shared ride, and nothing else', async () => {
    const number = await accepted('shared');
    const { fields } = (await control.state()).jobs[0];
    const [, second] = fields['DA'] as string[];
    // MI picks the journey: `number + 1` replaces the first destination only, and the queue and
    // the fares stay as they were.
    phone.send(`=PCR{"JN":${number},"MI":${number + 1},"DA":"Mill","DC":"AB1 5GH","DLA":1,"DLO":2}`);
    const { body } = await phone.next('JU');
    assert.deepEqual([body['DA'], body['QI'], body['CG']], [['Mill', second], fields['QI'], fields['CG']]);
    // Here the journey number stands in JN itself. The second destination changes and QI becomes
    // 7, while the Mill of the step before has to survive.
    phone.send(`=SD{"JN":${number + 2},"DA":"Harbour","DLA":51488000,"DLO":-94000,"QI":7}`);
    const { DA, QI } = (await phone.next('JU')).body;
    assert.deepEqual([DA, QI], [['Mill', 'Harbour'], 7]);
  });

  it('takes the register of a job, also late, and refuses one that does not fit it', async () => {
    const number = await accepted('register');
    const report = (users: number[], reasons: string[]): void =>
      phone.send(
        `=PXRG{"JN":${number},"ADDAUD":${JSON.stringify(users)},"PRNS":${JSON.stringify(reasons)},"GUID":"r"}`,
      );
    const [ann, ben, cleo] = [number + 7000, number + 7001, number + 7002];
    // Seven users are too many and give 24. Three in another order than the job's give 25, so the
    // order counts as well as the number. Neither attempt may spoil the valid register sent later.
    for (const [users, code] of [
      [[ann, ben, cleo, ann, ben, cleo, ann], 24],
      [[ann, cleo, ben], 25],
    ] as const) {
      report([...users], Array<string>(users.length).fill(''));
      assert.equal((await phone.next('ERROR')).body['ERRID'], code);
    }
    // Pays before the register goes in, so the register below is the late one.
    phone.send(`=PD{"JN":${number},"MI":${number}}`);
    report([ann, ben, cleo], ['', 'Late', 'Ill']);
    await phone.next('ACK');
    const { jobs } = await control.state();
    assert.deepEqual(jobs.find((job) => job.number === number)?.fields['ADDINS'], [1, 2, 2, 0, 2, 2]);
  });

  it('converts to wait and return once', async () => {
    const number = await accepted('cash');
    phone.send(`=WARRQ{"JN":${number},"MI":${number}}`);
    const { body } = await phone.next('JU');
    assert.equal(body['DA'], (body['PA'] as string[])[0]);
    phone.send(`=WARRQ{"JN":${number},"MI":${number}}`);
    assert.match(String((await phone.next('WARRP')).body['WARERR']), /already/);
  });

  it('makes a job of a street hire, which may end before the phone has heard of that', async () => {
    phone.send('=STH{"POB":true}');
    // Neither this frame nor the one before names a job. The phone learns the number from the JU
    // that follows, which is why the empty PD below has to be enough to end it.
    phone.send('=ACJ{"FAAT":true}');
    const { body } = await phone.next('JU');
    assert.equal((body['FMT'] as string[]).length, 2);
    // CT counts seconds and `Date.now()` milliseconds, hence the division.
    assert.ok(Number(body['CT']) <= Date.now() / 1000);
    assert.equal(await stateOf(Number(body['JN'])), 'active');
    phone.send('=PD{}');
    phone.send('=GU{"ECHO":true}');
    await phone.next('ERSP');
    assert.equal(await stateOf(Number(body['JN'])), 'completed');
  });

  it('offers an accepted follow-on job again once the driver is free', async () => {
    const first = await accepted('cash');
    // While the driver is on a job the offer comes as a FOJOFR. Accepting that does not start it:
    // the same number comes again as a J once the driver is free.
    const next = await control.offer('cash', {}, { followOn: true });
    await phone.next('FOJOFR');
    phone.send(`=FOJACC{"JN":${next.number},"GUID":"next"}`);
    await phone.next('ACK');
    phone.send(`=PD{"JN":${first},"MI":${first},"DST":${onJob}}`);
    phone.send(`=DS{"TN":12,"DST":${wantsBookingOn}}`);
    const { body } = await phone.next('J');
    assert.deepEqual([body['JN'], body['DM']], [next.number, 2]);
  });

  it('sends a driver the planned job when its time comes', async (test) => {
    // Replaces `Date` alone. Sockets and timers go on in real time, so the fleet keeps ticking
    // while its clock stands still until `setTime`.
    test.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    const [given] = await planned();
    const { jobs } = await ask('selfAllocatedJobs');
    const free = (jobs as Record<string, unknown>[]).filter((job) => !job['isPreAllocated']);
    // The diary turns down a number that has a holder, even if the holder is the one who asks, so
    // the second claim fails. The given job is the second in the diary and `free[1]` the third, a
    // quarter of an hour later, so the given one stays first in the plan.
    const claim = async () => (await ask('driverAllocatedJob', { jobID: free[1]['jobID'] }))['allocError'];
    assert.deepEqual([await claim(), await claim()], [false, true]);
    assert.deepEqual((await planned())[0], given);

    await control.switches({ offers: true });
    // The given job is more than 25 minutes away: the first one listed lies over 10 minutes ahead,
    // and this is the one after it. With the clock standing still, nothing falls due.
    await control.expectNone('J', 400, { direction: 'out' });
    // Exactly the diary's lead of 10 minutes, which already counts as due. The jump also uses up
    // the wait for ordinary work, but a booked job is looked for first.
    test.mock.timers.setTime(Date.parse(given['pickupTime']) - 10 * 60_000);
    const { body } = await phone.next('J');
    assert.deepEqual([body['JN'], body['DM']], [given['jobID'], 2]);
    assert.equal(Number(body['CT']) * 1000, Date.parse(given['pickupTime']));
    assert.ok(given['displayPickupAddress'].startsWith(String([body['PA']].flat()[0])));
    assert.deepEqual(
      (await planned()).map((job) => job['jobID']),
      [free[1]['jobID']],
    );
  });

  it('tells a driver who is busy at the time of the planned job that somebody else has it', async (test) => {
    test.mock.timers.enable({ apis: ['Date'], now: Date.now() });
    const [{ jobID, pickupTime, displayPickupTime }] = await planned();
    await accepted('cash');
    await control.switches({ offers: true });
    // One millisecond early, the job still belongs to the driver. It is given away at the pick-up
    // time itself, not before, even though the driver was busy when it first fell due.
    test.mock.timers.setTime(Date.parse(pickupTime) - 1);
    await control.expectNone('M', 400, { direction: 'out' });
    test.mock.timers.setTime(Date.parse(pickupTime));
    const { body } = await phone.next('M');
    assert.ok(String(body['MB']).includes(displayPickupTime.slice(0, 5)));
    // The plan is not empty afterwards: asking for it gives a driver with nothing ahead another
    // booking.
    assert.notEqual((await planned())[0]['jobID'], jobID);
  });

  it('keeps a free driver busy, but only when told to', async () => {
    await control.expectNone('J', 400, { direction: 'out' });
    // With no seconds to wait, a free driver gets work at the next tick, without moving up the
    // queue first.
    await control.switches({ offers: true, offerAfterSeconds: 0 });
    const first = (await phone.next('J')).body['JN'];
    phone.send(`=AC{"JN":${first},"DM":1}`);
    // On board, and ready for the next one.
    phone.send(`=PO{"JN":${first},"JP":2,"DST":${onJob + 32 + 64}}`);
    const next = (await phone.next('FOJOFR')).body['JN'];
    phone.send(`=FOJREJ{"JN":${next},"GUID":"no"}`);
    phone.send(`=PD{"JN":${first},"MI":${first},"DST":${onJob}}`);
    phone.send(`=DS{"TN":12,"DST":${wantsBookingOn}}`);
    const second = (await phone.next('J')).body['JN'];
    phone.send(`=AC{"JN":${second},"DM":1,"GUID":"yes"}`);
    // Follow-on offers do not count as turns, so this is the second entry of the programme, an
    // account job that is updated once under way. That update raises JG from 1 to 2.
    const { body } = await phone.next('JU');
    assert.deepEqual([body['JN'], body['JG']], [second, 2]);
  });
});

function membership(fleetID: number, ...vehicleIDs: number[]) {
  // `as const` keeps the type of the 0 literal, where it would otherwise widen to `number`.
  return { fleetID, membership: 0 as const, lastLogin: '2026-01-01T00:00:00Z', vehicleIDs };
}
