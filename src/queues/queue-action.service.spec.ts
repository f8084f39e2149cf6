import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';

import { Choice } from '../app/alerts/alert-presenter.service';
import { ErrorCode } from '../app/alerts/error-alert.controller';
import { WireValue } from '../dispatch/messages/msg';
import { OpenMapService } from '../navigation/open-map.service';
import { QueueListItem } from './model/queue-list-item';
import { QueueActionService } from './queue-action.service';
import { QueueListService } from './queue-list.service';
import { FakeShift } from './testing/fake-shift';

const second = 1000;
/**
 * With these rights and a queue open for booking on, each action is offered except the bid list,
 * which needs allowManBidListReq as well.
 */
const everything = { allowBidding: 'Y', showQUpjobs: 'Y', showQBookdrvs: 'Y' };

describe('QueueActionService', () => {
  let shift: FakeShift;
  let actions: QueueActionService;
  let queues: QueueListService;
  const navigate = vi.fn();
  const navigateForward = vi.fn(() => Promise.resolve());
  // A plain object, so a test can move the driver to another page by assigning url.
  const router = { url: '/home' };

  /** Queue 6 as the list has it; the driver is on queue 5 if anywhere. */
  const harbour = () => queues.queueList.value?.[1] as QueueListItem;
  // Signs on and leaves the driver on no queue, with both queues open for booking on and two
  // biddable jobs on queue 6.
  const signOn = async (settings: Readonly<Record<string, WireValue>> = everything) => {
    await shift.signOn(settings);
    await shift.receive('=QS{"QI":[5,6],"QS":[1,1]}', '=QL{"QI":[5,6],"QB":[0,2]}');
  };
  // Opens the action sheet and returns the last part of each text key, so
  // home.queueList.queueActionSheet.bookOn is compared as bookOn. The mock is cleared first, so
  // that the last call belongs to this sheet.
  const offered = async () => {
    shift.alerts.choose.mockClear();
    await actions.present(harbour());
    const { choices } = shift.alerts.choose.mock.lastCall?.[0] as { choices: Choice<unknown>[] };
    return choices.map(({ text }) => (text as string).replace(/.*\./, ''));
  };

  beforeEach(() => {
    // Clears the recorded calls of the shared mocks, which would otherwise break the checks that
    // count calls.
    vi.useFakeTimers();
    vi.clearAllMocks();
    // One test leaves the router on a job page, and open compares this value before it navigates.
    router.url = '/home';
    shift = new FakeShift(
      { provide: NavController, useValue: { navigateForward } },
      { provide: Router, useValue: router },
      { provide: OpenMapService, useValue: { navigate: (whereTo: () => unknown) => navigate(whereTo()) } },
    );
    actions = TestBed.inject(QueueActionService);
    queues = TestBed.inject(QueueListService);
  });

  afterEach(() => vi.useRealTimers());

  it('offers what the driver may do with the queue now', async () => {
    await signOn();
    const all = ['navToQueue', 'setAsDestinationQ', 'bookOn', 'listJobs', 'listDrivers', 'bid'];
    expect(await offered()).toEqual(all);
    shift.configure({ ...everything, allowManBidListReq: 'Y' });
    expect(await offered()).toContain('bidList');
    // Being on queue 5 removes the destination, and the new status and empty count of queue 6
    // remove booking on and bidding. Both lists stay, as they depend on rights alone.
    await shift.receive('=QPR{"QI":5,"QP":1}', '=QS{"QI":6,"QS":2}', '=QL{"QI":6,"QB":0}');
    expect(await offered()).toEqual(['navToQueue', 'listJobs', 'listDrivers']);
    // The sin bin takes away the lists and the bidding but not the entry for booking on. That step
    // is refused when it is taken.
    shift.sinBin.getCurrUserInSinBin.mockReturnValue({});
    await shift.receive('=QPR{"QI":-1}', '=QS{"QI":6,"QS":1}');
    expect(await offered()).toEqual(['navToQueue', 'setAsDestinationQ', 'bookOn']);
    // Without a latitude the queue has no centre to lead to.
    shift.configure({ qLat: undefined });
    expect(await offered()).not.toContain('navToQueue');
  });

  it('books on, which ends a break and its timers', async () => {
    await signOn();
    shift.appState.setDriverStatus({ onBreak: true });
    await actions.bookOnQ(harbour());
    expect(shift.sent('BON')).toEqual(['=BON{"QI":6}']);
    expect(shift.clearTimers).toHaveBeenCalledOnce();
    expect(shift.appState.driverStatus.value).toMatchObject({
      wantsBookingOn: true,
      onBreak: false,
      notify: true,
    });
  });

  it.each([
    ['on the queue already', '=QPR{"QI":6,"QP":1}', ErrorCode.BOOK_ON_ALREADY_ON_Q],
    ['no longer allowed there', '=QS{"QI":6,"QS":2}', ErrorCode.BOOK_ON_INVALID],
  ])('does not book on a driver who is %s', async (_, news, error) => {
    await signOn();
    // The queue is taken from the list before the news arrives, so the action gets an outdated
    // copy and has to look up the current state itself.
    const tapped = harbour();
    await shift.receive(news);
    await actions.bookOnQ(tapped);
    expect(shift.sent('BON')).toEqual([]);
    expect(shift.toasts).toHaveBeenCalledExactlyOnceWith(error);
  });

  it.each([
    ['in the sin bin', {}, '=NOP{}', ErrorCode.IN_SIN_BIN],
    [
      'on no queue where that is required',
      { mustBeBookedOnToBid: 'Y' },
      '=NOP{}',
      ErrorCode.MUST_BOOK_ON_TO_BID,
    ],
    ['on that queue', {}, '=QPR{"QI":6,"QP":1}', ErrorCode.BOOK_ON_ALREADY_ON_Q],
    ['no longer allowed there', {}, '=QS{"QI":6,"QS":0}', ErrorCode.BIDDING_INVALID],
  ])('takes no bid of a driver who is %s', async (_, settings, news, error) => {
    await signOn({ ...everything, ...settings });
    const tapped = harbour();
    await shift.receive(news);
    // Any object means that the driver is in the sin bin, and null means not.
    shift.sinBin.getCurrUserInSinBin.mockReturnValue(error === ErrorCode.IN_SIN_BIN ? {} : null);
    await actions.bidOnQ(tapped);
    await actions.listBiddableJobs(tapped);
    expect([...shift.sent('AB'), ...shift.sent('BJLR')]).toEqual([]);
    // Bidding and asking for the bid list share one check, so the same refusal appears once for
    // each.
    expect(shift.toasts.mock.calls).toEqual([[error], [error]]);
  });

  it('tells how long to wait before the next bid', async () => {
    await signOn();
    await actions.resolveBiddableJobTap(harbour());
    // Less than a second of the waiting time is left after 19.2 seconds, and it is rounded up to
    // the 1 in the toast.
    await shift.wait(19.2 * second);
    await actions.resolveBiddableJobTap(harbour());
    expect(shift.sent('AB')).toEqual(['=AB{"QI":6}']);
    expect(shift.toasts).toHaveBeenCalledExactlyOnceWith(ErrorCode.BIDDING_TOO_SOON, 1);
  });

  it('opens a list once for many taps, and not over the job that was accepted meanwhile', async () => {
    await signOn();
    void actions.listJobs(harbour());
    // The first request is still waiting for its answer, so this one is dropped without a message
    // or a toast.
    void actions.listJobs(harbour());
    await shift.wait(0);
    expect(shift.sent('UJLR')).toHaveLength(1);
    await shift.receive('=UJL{"PTI":"14:35"}');
    expect(navigateForward).toHaveBeenCalledExactlyOnceWith('home/upcoming-jobs-on-queue', {
      info: { queue: { id: 6, name: 'Harbour' }, rows: [expect.objectContaining({ pickupTime: '14:35' })] },
    });
    void actions.listDrivers(harbour());
    await shift.wait(0);
    // The page changes between the request and its answer, so the rows that arrive are not shown.
    router.url = '/home/job/8';
    await shift.receive('=BDL{"VHN":"Car 7","WOQT":"1 min"}');
    expect(navigateForward).toHaveBeenCalledOnce();
  });

  // The third column lists the toasts expected. Only a driver who is signed on and not engaged
  // hears of the failure.
  it.each<[string, () => unknown, ErrorCode[][]]>([
    ['a lost link', () => shift.connection.end({ type: 'close' }), [[ErrorCode.LIST_JOBS]]],
    ['the end of the shift, without a word,', () => shift.signOff(), []],
    [
      'a link that is lost on a job, without a word,',
      () => {
        shift.appState.setDriverStatus({ isOnDespatchedJob: true });
        shift.connection.end({ type: 'close' });
      },
      [],
    ],
  ])('lets %s end the wait for a list', async (_, cutOff, toasts) => {
    await signOn();
    const isOver = vi.fn();
    void actions.listJobs(harbour()).then(isOver);
    // Lets the request go out before it is cut off, so that it is the wait for the answer that
    // ends.
    await shift.wait(0);
    cutOff();
    await shift.wait(0);
    expect(isOver).toHaveBeenCalled();
    expect(shift.toasts.mock.calls).toEqual(toasts);
  });

  it('says that a request has failed, and goes on to the next', async () => {
    await signOn();
    shift.connection.end({ type: 'close' });
    await shift.wait(0);
    await actions.listDrivers(harbour());
    // Proves that the busy flag was released after the failure before. The wish to book on stays
    // false, because the status changes only after the message has gone through.
    await actions.bookOnQ(harbour());
    expect(shift.toasts.mock.calls).toEqual([[ErrorCode.LIST_DRIVERS], [ErrorCode.BOOK_ON]]);
    expect(shift.appState.driverStatus.value.wantsBookingOn).toBe(false);
  });

  it('reports a destination, and leads there if the driver likes', async () => {
    await signOn();
    await actions.setDestinationQ(harbour());
    expect(shift.sent('SD')).toEqual(['=SD{"DA":"Harbour","QI":6}']);
    expect(navigate).not.toHaveBeenCalled();
    shift.alerts.confirm.mockResolvedValue(true);
    await actions.setDestinationQ(harbour());
    expect(navigate).toHaveBeenCalledExactlyOnceWith({ latitude: 51.6, longitude: 0 });

    // The report is left pending while a job arrives. Although confirm would still answer yes, the
    // question is skipped and the count of navigations stays at one.
    const report = actions.setDestinationQ(harbour());
    shift.appState.setDriverStatus({ isOnDespatchedJob: true });
    await report;
    expect(navigate).toHaveBeenCalledOnce();
  });
});
