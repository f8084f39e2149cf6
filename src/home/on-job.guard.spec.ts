/*
 * Runs OnJobGuard on a simulated phone and checks where opening the home page leads. A test stores
 * a job, calls `openHome` without waiting for it, and then moves the fake clock or plays the
 * server's answer with `answerSignOn`. Only after that does `outcome.end` hold the result: true,
 * false or the address of a redirect. The driver counts as restarted unless `phone.signOn()` came
 * first.
 */
import { TestBed } from '@angular/core/testing';
import { RedirectCommand } from '@angular/router';

import { ActiveJob, DespatchMethod, JobProgression, JobRecord } from '../jobs/model/active-job';
import { DriverPhone, wait } from '../signon/testing/driver-phone';
import { OnJobGuard } from './on-job.guard';

const { ARRIVED, POB, PAY, DONE } = JobProgression;

describe('OnJobGuard', () => {
  let phone: DriverPhone;

  // The guard imports these two modules only when it needs them. Loading them here first means
  // that its own imports find them ready once the clock is faked.
  beforeEach(async () => {
    // Loads with real time.
    await import('../signon/sign-on-handler');
    await import('../app/alerts/alert-presenter.service');
    vi.useFakeTimers();
    vi.spyOn(console, 'info').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    phone = new DriverPhone();
  });
  // Gives the next setup real time again for its imports.
  afterEach(() => void vi.useRealTimers());

  // By default a queue job with the number 7 and a single stop. `record` is spread last and so
  // overrides these values, even with undefined.
  const store = (record: JobRecord) =>
    phone.deviceStore.setActiveJob(
      ActiveJob.init({
        id: 7,
        despatchMethod: DespatchMethod.QUEUE_DESPATCH,
        stops: [{ address: 'High Street', order: 0, movementOrdinal: 0 }],
        ...record,
      }),
    );

  /** Opens the home page; gives where that leads to, once it leads anywhere. */
  const openHome = () => {
    // Returned before the guard has finished, so that the test can go on to play the server. `end`
    // stays undefined until then.
    const outcome: { end?: string | boolean } = {};
    void TestBed.inject(OnJobGuard)
      .canActivate()
      .then((result) => {
        outcome.end = result instanceof RedirectCommand ? String(result.redirectTo) : (result as boolean);
      });
    return outcome;
  };

  // The order matters: the guard first gets time to start the sign-on, then the link opens, and
  // only then can the answer arrive.
  const answerSignOn = async (answer: string) => {
    await wait(0);
    await phone.openLink();
    await phone.receive(`=SOR${answer}`);
  };

  // The second job has one stop, at index 0, so an index of 3 points to none. Both unusable jobs
  // are cleared, and the page opens as if there had been no job.
  it.each<[string, JobRecord | null]>([
    ['no job', null],
    ['a job without a stop to go to', { currentDestinationIndex: 3 }],
    ['a job that is done', { jobProgression: DONE }],
  ])('opens the home page for a driver with %s', async (_, record) => {
    if (record) {
      store(record);
    }
    const outcome = openHome();
    await wait(0);
    expect(outcome.end).toBe(true);
    expect(phone.deviceStore.activeJob.value).toBeNull();
    expect(phone.appState.isDriverStatusInitialised.value).toBe(true);
    expect(phone.appState.driverStatus.value).toMatchObject({ isPOB: false, isOnDespatchedJob: false });
  });

  it('leads a driver who is signed on straight to the job, and reports the status', async () => {
    // Signed on before the guard runs, so it does not count as a restart, and the status is set
    // with `notify` true.
    await phone.signOn();
    store({ jobProgression: ARRIVED });
    const outcome = openHome();
    await wait(0);
    expect(outcome.end).toBe('/home/job/7');
    expect(phone.appState.driverStatus.value).toMatchObject({
      isOnDespatchedJob: true,
      isArrived: true,
      notify: true,
    });
  });

  it('signs the driver on first after a restart', async () => {
    // A job without a number gets `streethire` in its address in place of the number.
    store({ id: undefined, despatchMethod: DespatchMethod.NO_DESPATCH, jobProgression: POB });
    const outcome = openHome();
    await answerSignOn('{"SRE":true,"TN":12}');
    expect(phone.alerts.showLoading).toHaveBeenCalledWith('login.resumeJob');
    expect(phone.sent('SON')).toHaveLength(1);
    expect(outcome.end).toBe('/home/job/streethire');
    expect(phone.appState.driverStatus.value).toMatchObject({ isOnFlagDownJob: true, isPOB: true });
  });

  it.each<[string, string, JobRecord]>([
    [
      'the payment',
      '/home/job/7/pay',
      { charges: [{ chargeBasis: 0, driverRate: 1, passengerRate: 1, accountRate: 0 }] },
    ],
    // There it would end without a word of the driver's.
    ['the job, where there is nothing to pay', '/home/job/7', {}],
  ])('leads a driver who was at the payment back to %s', async (_, page, record) => {
    store({ jobProgression: PAY, ...record });
    const restarted = openHome();
    await answerSignOn('{"SRE":true,"TN":12}');
    expect(restarted.end).toBe(page);
    // The driver is signed on by now, so this is no restart. The job is still at the payment, yet
    // the guard leads to the job's own page.
    const back = openHome();
    await wait(0);
    expect(back.end).toBe('/home/job/7');
  });

  // Only `retry` starts a second sign-on. The other roles, including those of an alert that closed
  // without an answer, end in false after one attempt.
  it.each([
    ['retry', '/home/job/7', 2],
    ['cancel', false, 1],
    ['backdrop', false, 1],
    ['job-offer', false, 1],
  ])('tells why the sign-on was refused, and takes "%s" for the answer', async (role, end, attempts) => {
    const ask = vi.fn((_alert: object) => Promise.resolve({ role }));
    Object.assign(phone.alerts, { ask });
    store({ jobProgression: ARRIVED });
    const outcome = openHome();
    await answerSignOn('{"SRE":false,"SRT":"No vehicle check"}');
    expect(ask.mock.calls).toMatchObject([[{ message: { text: 'No vehicle check' } }]]);
    // The retry runs the whole guard again, so the old link has to end before a new one can open
    // and be answered.
    if (attempts > 1) {
      await phone.endClosed();
      await answerSignOn('{"SRE":true,"TN":12}');
    }
    expect(outcome.end).toBe(end);
    expect(phone.sent('SON')).toHaveLength(attempts);
    // A refused sign-on leaves the job as it was, so it can still be resumed later.
    expect(phone.deviceStore.activeJob.value?.jobProgression).toBe(ARRIVED);
  });
});
