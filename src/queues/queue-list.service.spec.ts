/*
 * Feeds server messages into a simulated shift and checks what the queue list makes of them: the
 * merged queues, the driver's place, and the reports, sounds and alerts that follow. It also
 * covers the requests the service sends by itself, for counts while somebody watches, for changed
 * definitions and for a missing place. Time is fake throughout, so pauses and time limits are
 * stepped through exactly.
 */
import { TestBed } from '@angular/core/testing';

import { defaultDevicePreferences } from '../app/state/device-preferences';
import { QueueListService } from './queue-list.service';
import { QueueAvailability } from './model/queue-status';
import { FakeShift } from './testing/fake-shift';

const second = 1000;

describe('QueueListService', () => {
  let shift: FakeShift;
  let queues: QueueListService;

  // Compares strictly, so the type of the id matters: queue 5 has the string '5' and queue 6 the
  // number 6.
  const queue = (id: number | string) => queues.queueList.value?.find((item) => item.id === id);
  // The position shown for queue 5 and whether a worse one is being held back. A missing flag
  // counts as false.
  const place = () => [queue('5')?.position, queue('5')?.hasBeenDemoted ?? false];
  const status = () => shift.appState.driverStatus.value;

  beforeEach(() => {
    vi.useFakeTimers();
    shift = new FakeShift();
    queues = TestBed.inject(QueueListService);
  });

  afterEach(() => vi.useRealTimers());

  it('merges the queues with their counts, rights and the place of the driver', async () => {
    expect(queues.queueList.value).toBeNull();
    await shift.signOn();
    // The messages name queue 5 as a string, as a number and inside an array, and all must reach
    // the same entry. The driver's place there makes it BOOKED_ON.
    await shift.receive(
      '=QS{"QI":["5",6],"QS":[2,1]}',
      '=QL{"QI":[5,6],"QT":[4,0],"QJ":[1,2],"QB":[0,3],"QWNBJ":[false,true]}',
      '=QPR{"QI":[5],"QP":[2]}',
    );
    expect(queues.queueList.value).toEqual([
      expect.objectContaining({
        id: '5',
        name: 'Station',
        vehiclesCount: 4,
        position: 2,
        availability: QueueAvailability.BOOKED_ON,
      }),
      expect.objectContaining({
        id: 6,
        biddableJobs: 3,
        areNewBiddableJobsAvailable: true,
        availability: QueueAvailability.CAN_BOOK_ON,
      }),
    ]);
    expect(shift.appState.currentQueue.value?.name).toBe('Station');
    // Signing off empties both the list and the current queue, so nothing is carried into the next
    // shift.
    shift.signOff();
    expect(queues.queueList.value).toBeNull();
    expect(shift.appState.currentQueue.value).toBeNull();
  });

  // Both cases receive the positions 3, 5, 2, 4, 1. In the first, 5 is worse than 3, so 3 stays
  // and is marked as demoted. Then 2 is better and clears the mark, 4 leaves 2 marked, and 1
  // clears it again.
  it.each([
    [
      'holds back a worse position until a better one comes',
      'N',
      [
        [3, false],
        [3, true],
        [2, false],
        [2, true],
        [1, false],
      ],
    ],
    [
      'shows positions as sent where the fleet wants it',
      'Y',
      [
        [3, false],
        [5, false],
        [2, false],
        [4, false],
        [1, false],
      ],
    ],
  ])('%s', async (_, useOverallClearTime, expected) => {
    await shift.signOn({ useOverallClearTime });
    const shown = [];
    for (const position of [3, 5, 2, 4, 1]) {
      await shift.receive(`=QPR{"QI":5,"QP":${position}}`);
      shown.push(place());
    }
    expect(shown).toEqual(expected);
  });

  it('takes the first position after a time on no queue or signed off as it is', async () => {
    await shift.signOn();
    // Leaving the queue and the position 0 both end the comparison with 2. Otherwise the 4 would
    // be held back and 2 shown as demoted.
    await shift.receive(
      '=QPR{"QI":5,"QP":2}',
      '=QPR{"QI":-1,"QP":0}',
      '=QPR{"QI":5,"QP":0}',
      '=QPR{"QI":5,"QP":4}',
    );
    expect(place()).toEqual([4, false]);
    shift.signOff();
    await shift.signOn();
    // A worse position than the 4 before signing off, yet it is shown without a mark because a new
    // shift starts afresh.
    await shift.receive('=QPR{"QI":5,"QP":6}');
    expect(place()).toEqual([6, false]);
  });

  it('reports and sounds a change of queue, but not of the position alone', async () => {
    const reports: boolean[] = [];
    await shift.signOn();
    // Collects only the states flagged for a report, so a change of position alone must add
    // nothing.
    shift.appState.driverStatus.subscribe(({ isBookedOn, notify }) => notify && reports.push(isBookedOn));
    await shift.receive(
      '=QPR{"QI":5,"QP":3}',
      '=QPR{"QI":5,"QP":2}',
      '=QPR{"QI":6,"QP":2}',
      '=QPR{"QI":-1,"QP":0}',
    );
    // The four messages give three reports: on queue 5, on queue 6 and off. The step from 3 to 2
    // on queue 5 gives none.
    expect(reports).toEqual([true, true, false]);
    expect(shift.sounds).toHaveBeenCalledTimes(3);
    // The answer to an offer comes first, and a street hire is no time for news of queues.
    shift.appState.setIsOnJobOffer(8);
    // Queue 5 arrives while an offer is open. Neither a report nor a sound follows, and the driver
    // does not count as booked on during the street hire.
    await shift.receive('=QPR{"QI":5,"QP":3}');
    shift.appState.setIsOnJobOffer(0);
    shift.appState.setDriverStatus({ isOnFlagDownJob: true });
    expect(status().isBookedOn).toBe(false);
    expect(reports).toHaveLength(3);
    expect(shift.sounds).toHaveBeenCalledTimes(3);
  });

  it('tells when the driver moves up on the same queue, also after a time on none', async () => {
    const improved = vi.fn();
    queues.onQueuePositionChange.subscribe(improved);
    await shift.signOn();
    // The first position has nothing to be compared with, the second is equal, and leaving the
    // queue is no gain.
    await shift.receive('=QPR{"QI":5,"QP":5}', '=QPR{"QI":5,"QP":5}', '=QPR{"QI":-1,"QP":0}');
    expect(improved).not.toHaveBeenCalled();
    // Measured against the 5 held before the time on no queue, so 3 is a gain.
    await shift.receive('=QPR{"QI":5,"QP":3}');
    expect(improved).toHaveBeenCalledTimes(1);
    // A first position on another queue is not compared with the one on queue 5.
    await shift.receive('=QPR{"QI":6,"QP":1}');
    shift.preferences.next({ ...defaultDevicePreferences, playAlertOnCurrentQueueChangeEnabled: false });
    // With the preference off, going from 2 to 1 on queue 6 adds no call.
    await shift.receive('=QPR{"QI":6,"QP":2}', '=QPR{"QI":6,"QP":1}');
    expect(improved).toHaveBeenCalledTimes(1);
  });

  it('asks for the counts while somebody watches, never more often than the fleet allows', async () => {
    const asked = () => shift.sent('QLR').length;
    // The rate is the number of seconds between two requests, here 10.
    await shift.signOn({ autoRefreshQ: 'Y', maxQueueUpdateRate: 10 });
    await shift.wait(60 * second);
    expect(asked()).toBe(0);
    // Two watchers share one request, which goes out at once.
    const watchers = [queues.activeQueueList.subscribe(), queues.activeQueueList.subscribe()];
    await shift.wait(0);
    expect(shift.sent('QLR')).toEqual(['=QLR{"QI":[5,6],"ANBJ":false}']);
    await shift.wait(10 * second);
    expect(asked()).toBe(2);
    watchers.forEach((watcher) => watcher.unsubscribe());
    // Somebody puts the clock back.
    vi.setSystemTime(Date.now() - 3600 * second);
    await shift.wait(4 * second);
    // This watcher joins 4 seconds after the last request and has to wait for the other 6. The
    // pace outlasts a change of watchers and does not follow the system clock, which has just been
    // moved back an hour.
    const watcher = queues.activeQueueList.subscribe();
    await shift.wait(5.9 * second);
    expect(asked()).toBe(2);
    await shift.wait(0.1 * second);
    expect(asked()).toBe(3);
    // Whatever else changes in the session leaves the pace as it is; a new pace holds at once.
    shift.appState.setSession({ driverName: 'A. Driver' });
    shift.configure({ autoRefreshQ: 'Y', maxQueueUpdateRate: 2 });
    // With the new pace of 2 seconds the next request is due now, not after the 10 that applied
    // before.
    await shift.wait(2 * second);
    expect(asked()).toBe(4);
    watcher.unsubscribe();
    await shift.wait(60 * second);
    expect(asked()).toBe(4);
  });

  it('asks for the counts once where the fleet means never again', async () => {
    // In milliseconds this is far beyond 2147483647, the longest delay a timer can take. Passed on
    // as it is, the timer would fire almost at once and the requests would never stop.
    await shift.signOn({ autoRefreshQ: 'Y', maxQueueUpdateRate: 999_999_999 });
    const watcher = queues.activeQueueList.subscribe();
    await shift.wait(10 * second);
    expect(shift.sent('QLR')).toHaveLength(1);
    watcher.unsubscribe();
  });

  it('fetches changed definitions one after the other, and asks for a place that they leave out', async () => {
    await shift.signOn();
    // The second notice comes while the first request is open. It is remembered and leads to a
    // request of its own after the answer.
    await shift.receive('=QPR{"QI":5,"QP":2}', '=NPQ{}', '=NPQ{}');
    expect(shift.sent('QDU')).toEqual(['=QDU{"TN":"7"}']);
    await shift.receive('=QDUR{"QI":[5,9],"QNA":["Station","Airport"],"QLA":[1,1],"QLO":[1,1],"QP":[2,0]}');
    expect(shift.sent('QDU')).toHaveLength(2);
    expect(queues.queueList.value?.map(({ name }) => name)).toEqual(['Station', 'Airport']);
    expect(shift.appState.driverConfig.value?.queues).toHaveLength(2);
    expect(shift.appState.currentQueue.value?.position).toBe(2);
    // The answer carried position 2 for queue 5, so there is no need to ask for the place.
    expect(shift.sent('BOS')).toEqual([]);
    // This answer leaves out queue 5, where the driver was, so the service asks where the driver
    // stands.
    await shift.receive('=QDUR{"QI":9,"QNA":"Airport","QLA":1,"QLO":1}');
    expect(shift.sent('BOS')).toEqual(['=BOS{"TN":"7"}']);
  });

  it('fetches definitions again after an answer that never came', async () => {
    await shift.signOn();
    await shift.receive('=NPQ{}');
    // Long enough for the first request to be given up, which frees the way for another.
    await shift.wait(30 * second);
    // The late answer meets no open request and is ignored, so the list keeps its two queues. The
    // notice after it starts a new request, whose answer replaces them.
    await shift.receive('=QDUR{"QI":9,"QNA":"Late"}', '=NPQ{}');
    expect(queues.queueList.value).toHaveLength(2);
    await shift.receive('=QDUR{"QI":9,"QNA":"Airport"}');
    expect(queues.queueList.value).toHaveLength(1);
  });

  it('confirms a forced book-on, which ends a break, and tells the driver why', async () => {
    await shift.signOn();
    shift.appState.setDriverStatus({ onBreak: true });
    // The position in this message is used directly, with no separate message about the place. The
    // reason contains markup to show that it is handed on as text, unchanged.
    await shift.receive('=CBON{"QI":5,"QP":3,"REA":"Needed <b>there</b>"}');
    expect(shift.sent('BON')).toEqual(['=BON{"QI":5,"QP":"3"}']);
    expect(place()).toEqual([3, false]);
    expect(status()).toMatchObject({ wantsBookingOn: true, isBookedOn: true, onBreak: false });
    expect(shift.clearTimers).toHaveBeenCalledOnce();
    expect(shift.alerts.show).toHaveBeenCalledWith({
      header: 'forceBookOnChange.title.on',
      message: { text: 'Needed <b>there</b>' },
      hasNotice: false,
    });
  });

  it('takes the driver out of the sin bin for a forced book-on, in place of a confirmation', async () => {
    await shift.signOn();
    shift.sinBin.getCurrUserInSinBin.mockReturnValue({});
    await shift.receive('=CBON{"QI":5,"QP":3}');
    expect(shift.sent('BON')).toEqual([]);
    // Called with 0, and no BON is sent, although the driver's place is taken over as usual.
    expect(shift.sinBin.addCurrUserToSinBin).toHaveBeenCalledWith(0);
    expect(place()).toEqual([3, false]);
  });

  it('no longer wants a queue once booked off, also when that overtakes the confirmation', async () => {
    await shift.signOn();
    const [on, off] = ['=CBON{"QI":5,"QP":3}', '=CBO{"REA":"Late"}'];
    // Not awaited, so that booking off arrives while the confirmation is still under way. When
    // that finishes, it must not bring the wish to book on back.
    shift.connection.reports.received(on);
    await shift.receive(off);
    expect(status()).toMatchObject({ wantsBookingOn: false, isBookedOn: false });
    expect(shift.alerts.show).toHaveBeenCalledTimes(2);
    // Nothing new to a driver who is on no queue, or at work.
    await shift.receive(off);
    expect(shift.alerts.show).toHaveBeenCalledTimes(2);
  });
});
