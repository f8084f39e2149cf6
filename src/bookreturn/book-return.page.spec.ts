import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import { AnyMsg } from '../dispatch/messages/msg';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { WebsocketService } from '../dispatch/socket/websocket.service';
import { ActiveJob } from '../jobs/model/active-job';
import { JobRecord, StopOrder } from '../jobs/model/job-record';
import { BookReturnPage } from './book-return.page';

const out: JobRecord = {
  id: 1234,
  passengers: [{ name: 'Mr Jones' }],
  stops: [
    {
      order: StopOrder.PICKUP,
      movementOrdinal: 0,
      address: '12 Lighthouse Lane',
      postcode: 'AB4 2LL',
      latitude: 51,
      longitude: 0,
    },
    {
      order: StopOrder.DROPOFF,
      movementOrdinal: 0,
      address: '1 High Street',
      postcode: 'AB1 2CD',
      latitude: 51,
      longitude: 0.1,
    },
  ],
};

describe('the booking of a way back', () => {
  const sent: AnyMsg[] = [];
  let answers: Subject<object>;
  let send: (message: AnyMsg) => Promise<void>;
  let bed: FormPageTestBed<BookReturnPage>;
  const showToast = vi.fn();
  const pop = vi.fn(() => Promise.resolve(true));

  beforeEach(() => {
    // Half past two, in the middle of the minute.
    vi.useFakeTimers({
      toFake: ['Date', 'setInterval', 'clearInterval'],
      now: new Date(2026, 5, 3, 14, 30, 40),
    });
    sent.length = 0;
    showToast.mockClear();
    pop.mockClear();
    answers = new Subject();
    send = (message) => {
      sent.push(message);
      return Promise.resolve();
    };
    bed = new FormPageTestBed<BookReturnPage>();
    Object.assign(bed.navigation, { pop });
    TestBed.overrideProvider(WebsocketService, {
      useValue: { message: answers, send: (message: AnyMsg) => send(message) },
    });
    TestBed.overrideProvider(ErrorAlertController, { useValue: { showToast } });
  });

  afterEach(() => {
    bed.leave();
    vi.useRealTimers();
  });

  const pick = async (time: string) => {
    const input = bed.find('input[type="time"]') as HTMLInputElement;
    input.value = time;
    input.dispatchEvent(new Event('change'));
    await bed.settle();
  };
  const answer = async () => {
    answers.next(new WsMsg.Mail());
    await bed.settle();
  };
  const request = () => sent[0] as InstanceType<typeof WsMsg.BookReturn>;

  it('belongs to the job at hand, and the control centre answers it', async () => {
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    expect(bed.find('[name="locationHint"]')).toBeNull();
    await pick('15:00');
    await bed.tap('Tomorrow');
    await bed.tap('Send');
    const { pTime, name, relatedJobNo, locationHint } = request();
    expect({ pTime, name, relatedJobNo, locationHint }).toEqual({
      pTime: String(new Date(2026, 5, 4, 15, 0).getTime() / 1000),
      name: 'Mr Jones',
      relatedJobNo: 1234,
      locationHint: undefined,
    });
    expect(pop).not.toHaveBeenCalled();
    await answer();
    expect(pop).toHaveBeenCalledOnce();
  });

  it('hears an answer that comes before the phone tells that it has asked', async () => {
    send = () => {
      answers.next(new WsMsg.Mail());
      return Promise.resolve();
    };
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    await pick('15:00');
    await bed.tap('Send');
    expect(pop).toHaveBeenCalledOnce();
  });

  it('leads nobody away from the page that is there when the answer comes', async () => {
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    await pick('15:00');
    await bed.tap('Send');
    bed.hide();
    await answer();
    expect(pop).not.toHaveBeenCalled();
  });

  it('is asked for once, also by a driver who comes back to the page meanwhile', async () => {
    bed.store.setActiveJob(ActiveJob.init(out));
    for (const [time, count] of [
      ['15:00', 1],
      ['15:00', 1],
      ['16:00', 2],
    ] as const) {
      bed.leave();
      await bed.enter(BookReturnPage);
      await pick(time);
      await bed.tap('Send');
      expect(sent).toHaveLength(count);
    }
    await answer();
    await bed.tap('Send');
    expect(sent).toHaveLength(3);
  });

  it('from here needs a hint to the place instead of a job', async () => {
    await bed.enter(BookReturnPage);
    expect(bed.text).not.toContain('Current Job');
    await pick('14:30');
    await bed.type('passengerName', 'Ann');
    expect(bed.isActionEnabled).toBe(false);
    await bed.type('locationHint', 'North gate');
    expect(bed.isActionEnabled).toBe(true);
    await bed.tap('Send');
    expect(request().relatedJobNo).toBeUndefined();
    expect(request().locationHint).toBe('North gate');
  });

  it.each([
    ['14:29', 'Today', false],
    ['14:30', 'Today', true],
    ['00:00', 'Tomorrow', true],
  ])('at %s %s: %s', async (time, day, isPossible) => {
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    await pick(time);
    await bed.tap(day);
    expect(bed.isActionEnabled).toBe(isPossible);
    expect(bed.find('app-form-field:first-of-type .tick') !== null).toBe(isPossible);
  });

  it('can no longer be sent once its time has passed', async () => {
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    await pick('14:30');
    expect(bed.isActionEnabled).toBe(true);
    vi.advanceTimersByTime(20_000);
    await bed.settle();
    expect(bed.isActionEnabled).toBe(false);
  });

  it.each([
    ['Tomorrow', 'Today', true],
    ['Today', undefined, false],
  ])('takes %s for %s after midnight', async (day, shown, isPossible) => {
    vi.setSystemTime(new Date(2026, 5, 3, 23, 58));
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    await pick('23:59');
    await bed.tap(day);
    expect(bed.isActionEnabled).toBe(true);
    vi.advanceTimersByTime(3 * 60_000);
    await bed.settle();
    expect(bed.find('[name="day"]:checked')?.parentElement?.textContent.trim()).toBe(shown);
    expect(bed.isActionEnabled).toBe(isPossible);
    if (!isPossible) {
      await bed.tap('Today');
    }
    await bed.tap('Send');
    expect(request().pTime).toBe(String(new Date(2026, 5, 4, 23, 59).getTime() / 1000));
  });

  it('keeps what was typed when the link is down', async () => {
    bed.store.setActiveJob(ActiveJob.init(out));
    await bed.enter(BookReturnPage);
    await pick('15:00');
    await bed.type('passengerName', 'Ann');
    send = () => Promise.reject(new Error('down'));
    await bed.tap('Send');
    expect(showToast).toHaveBeenCalledOnce();
    expect(pop).not.toHaveBeenCalled();
    expect((bed.find('[name="passengerName"]') as HTMLInputElement).value).toBe('Ann');
  });

  it('waits for the end of a job whose destination the passenger tells on the way', async () => {
    const [pickup] = out.stops ?? [];
    bed.store.setActiveJob(
      ActiveJob.init({ ...out, stops: [pickup, { order: StopOrder.DROPOFF, movementOrdinal: 0 }] }),
    );
    await bed.enter(BookReturnPage);
    expect(bed.alerts.show).toHaveBeenCalledOnce();
    expect(bed.find(':checked[name="source"]')).toBeNull();
  });

  it.each([
    ['of this driver', [1, 2], true],
    ['that another driver had on this phone', [9, 2], false],
  ] as const)('for the previous job %s', async (_, owner, isOffered) => {
    vi.spyOn(TestBed.inject(AppStateService), 'driverAndFleet', 'get').mockReturnValue([1, 2]);
    bed.store.setActiveJob(ActiveJob.init({ ...out, owner }));
    bed.store.clearActiveJob();
    await bed.enter(BookReturnPage);
    expect(bed.text.includes('Previous Job')).toBe(isOffered);
  });
});
