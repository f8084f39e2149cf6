/*
 * Exercises the service against a FakeShift, which records the frames that go out and delivers the
 * frames a test feeds in. Every test starts signed on and under fake timers, so bid spacing, list
 * lifetimes and the timeout pass without real waiting. What was remembered shows in the number of
 * request frames: an answer from memory sends none.
 */
import { TestBed } from '@angular/core/testing';

import { QueueMessageService } from './queue-message.service';
import { FakeShift } from './testing/fake-shift';

const second = 1000;

describe('QueueMessageService', () => {
  let shift: FakeShift;
  let messages: QueueMessageService;

  // The timers are faked first, so that whatever the shift and the service schedule runs on them.
  beforeEach(async () => {
    vi.useFakeTimers();
    shift = new FakeShift();
    messages = TestBed.inject(QueueMessageService);
    await shift.signOn();
  });

  afterEach(() => vi.useRealTimers());

  // Queue '5' is written as the number 5, while job '0815' stays text and keeps its leading zero.
  // Of the job, the bid carries the number alone.
  it('writes a request for one queue', async () => {
    await messages.bookOn('5');
    await messages.reportSetDown('Station', 5);
    await messages.bidOnJob(5, { jobID: '0815', pickupAddress: '', destAddress: '', tripDistance: 0 });
    expect(shift.connection.frames).toEqual([
      '=BON{"QI":5}',
      '=SD{"DA":"Station","QI":5}',
      '=AB{"QI":5,"JN":"0815"}',
    ]);
  });

  // With the wall clock an hour back, a wait reckoned by it would be 3615 s after 5 s; the steady
  // clock leaves 20 - 5 = 15 s. The bid that fails on the closed link must not start a new wait.
  it('spaces the bids on queues that were sent', async () => {
    expect(messages.canBidOnQ()).toBe(0);
    await messages.bidOnQ(5);
    // Somebody puts the clock back.
    vi.setSystemTime(Date.now() - 3600 * second);
    await shift.wait(5 * second);
    expect(messages.canBidOnQ()).toBe(15 * second);
    await shift.wait(15 * second);
    expect(messages.canBidOnQ()).toBe(0);
    shift.connection.end({ type: 'close' });
    await shift.wait(0);
    await expect(messages.bidOnQ(5)).rejects.toThrow('Socket not ready');
    expect(messages.canBidOnQ()).toBe(0);
  });

  // All three are asked before a reply comes, so each reply has to find its request by message
  // type. The upcoming job without a time goes, as do Car 8 without a waiting time and the row
  // without a name. Job 92 stays despite its empty destination.
  it('reads the lists, without rows that say nothing', async () => {
    const lists = Promise.all([
      messages.getUpcomingJobsList(5),
      messages.getBookedOnDriversList(5),
      messages.getBiddableJobsList(5),
    ]);
    await shift.receive(
      '=UJL{"QI":5,"PTI":["14:35",""],"PA":["1 Quay","2 Quay"],"DA":["Airport",""],"TDM":["2500",0],"DVA":"WC"}',
      '=BDL{"QI":5,"VHN":["Car 7","Car 8",""],"WOQT":["12 min","","3 min"],"VHA":["S","S","S"]}',
      '=BJL{"JN":[91,92],"PA":["1 Quay","2 Quay"],"DA":["Airport",""],"TDM":[2500,0]}',
    );
    expect(await lists).toEqual([
      [
        {
          pickupTime: '14:35',
          pickupAddress: '1 Quay',
          destAddress: 'Airport',
          tripDistance: 2500,
          driverAttributes: 'WC',
        },
      ],
      [{ vehicleName: 'Car 7', waitingOnQueueTime: '12 min', vehicleAttributes: 'S' }],
      [
        { jobID: 91, pickupAddress: '1 Quay', destAddress: 'Airport', tripDistance: 2500 },
        { jobID: 92, pickupAddress: '2 Quay', destAddress: '', tripDistance: 0 },
      ],
    ]);
  });

  // The second look at queue 5 sends nothing. Queue 6 takes the place of 5, and the counts in QL
  // make even queue 6 be asked for again.
  it('asks for upcoming jobs again for another queue and after new counts only', async () => {
    const ask = async (queue: number) => {
      const list = messages.getUpcomingJobsList(queue);
      await shift.receive('=UJL{"PTI":"14:35"}');
      expect(await list).toHaveLength(1);
    };
    await ask(5);
    await ask(5);
    expect(shift.sent('UJLR')).toHaveLength(1);
    await ask(6);
    await shift.receive('=QL{"QI":5}');
    await ask(6);
    expect(shift.sent('UJLR')).toEqual(['=UJLR{"QI":5}', '=UJLR{"QI":6}', '=UJLR{"QI":6}']);
  });

  // Queue 5 is answered at 0 s and queue 6 at 10 s. At 25 s the first is 25 s old and asked for
  // again, the second 15 s old and still kept: three requests.
  it('keeps the biddable jobs of each queue for 20 s', async () => {
    const ask = async (queue: number) => {
      const list = messages.getBiddableJobsList(queue);
      await shift.receive(`=BJL{"JN":${queue}}`);
      expect(await list).toMatchObject([{ jobID: queue }]);
    };
    await ask(5);
    await shift.wait(10 * second);
    await ask(6);
    await ask(5);
    expect(shift.sent('BJLR')).toHaveLength(2);
    await shift.wait(15 * second);
    await ask(5);
    await ask(6);
    expect(shift.sent('BJLR')).toHaveLength(3);
  });

  it('gives up on a list after a minute, and asks anew the next time', async () => {
    const list = messages.getBookedOnDriversList(5);
    // The expectation is attached before the time passes, so that the rejection is already handled
    // when it comes.
    const outcome = expect(list).rejects.toThrow();
    await shift.wait(60 * second);
    await outcome;
    void messages.getBookedOnDriversList(5);
    await shift.wait(0);
    expect(shift.sent('BDLR')).toHaveLength(2);
  });
});
