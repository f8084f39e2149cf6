/*
 * Checks how fields of the server's messages become records of the queue model. The tests fill a
 * message object with Object.assign and hand it to an init. The samples mix texts with numbers and
 * arrays with single values, as the readers accept them all. The last table fixes the rules for
 * comparing queue ids.
 */
import { WsMsg } from '../../dispatch/messages/ws-msg';
import { QueueBase, QueueBaseWithPosition } from './queue-base';
import { QueueConfig } from './queue-config';
import { isSameQueue } from './queue-id';
import { ForcedBookStatusChange, QueuePosition } from './queue-position';
import { QueueStats } from './queue-stats';
import { QueueAvailability, QueueStatus } from './queue-status';

const { UNKNOWN, CAN_BOOK_ON, CAN_BID } = QueueAvailability;

describe('Queue records', () => {
  it('reads the queues of the configuration', () => {
    // Coordinates come in millionths of a degree: 51_500_000 gives 51.5 and -120_000 gives -0.12.
    // An id keeps its type, so '5' stays a text and 6 a number.
    const config = Object.assign(new WsMsg.Config(), {
      qNo: ['5', 6],
      qName: ['Station', 'Harbour'],
      qLat: [51_500_000, -1_250_000],
      qLong: [-120_000, 0],
    });
    expect(QueueBase.init(config)).toEqual([
      { id: '5', name: 'Station', center: { latitude: 51.5, longitude: -0.12 } },
      { id: 6, name: 'Harbour', center: { latitude: -1.25, longitude: 0 } },
    ]);
    // A message without queue fields gives an empty list, not an error.
    expect(QueueBase.init(new WsMsg.Config())).toEqual([]);
  });

  it('reads changed definitions, which may come without positions', () => {
    // Single values make one row, and the absent qPos leaves its position undefined instead of
    // dropping the row.
    const fields = { qNo: 5, qName: 'Station', qLat: 0, qLong: 0 };
    expect(QueueBaseWithPosition.init(Object.assign(new WsMsg.QDefUpdateResp(), fields))).toEqual([
      { id: 5, name: 'Station', center: { latitude: 0, longitude: 0 }, position: undefined },
    ]);
  });

  it('reads what the driver may do on each queue', () => {
    // The lowest bit is tested first: 3 has both bits and gives CAN_BOOK_ON, 2 gives CAN_BID, and
    // 0 has neither.
    const status = Object.assign(new WsMsg.QStatus(), { qNo: [1, 2, 3, 4], qStatus: ['1', 2, 3, 0] });
    expect(QueueStatus.init(status).map(({ availability }) => availability)).toEqual([
      CAN_BOOK_ON,
      CAN_BID,
      CAN_BOOK_ON,
      UNKNOWN,
    ]);
    // One negative number empties the whole result, the three good rows included.
    status.qNo = [1, 2, 3, -1];
    expect(QueueStatus.init(status)).toEqual([]);
  });

  it('reads a queue number below 0 as no position anywhere, but not in a command to book on', () => {
    // The text '-1' shows that the sign is judged after the conversion to a number.
    const numbers = { qNo: [12, '-1'], qPos: ['3', 0] };
    expect(QueuePosition.init(Object.assign(new WsMsg.QPos(), numbers))).toEqual([]);
    // The same numbers keep both rows here, because the command skips the check for negative ids
    // that QueuePosition.init makes.
    const bookOn = Object.assign(new WsMsg.CmndBookOn(), numbers, { reason: 'Moved' });
    expect(ForcedBookStatusChange.init(bookOn)).toEqual({
      isBookedOn: true,
      reason: 'Moved',
      queue: [
        { id: 12, position: 3 },
        { id: -1, position: 0 },
      ],
    });
    const bookOff = Object.assign(new WsMsg.CmndBookOff(), { reason: 'Late' });
    expect(ForcedBookStatusChange.init(bookOff)).toEqual({ isBookedOn: false, reason: 'Late' });
  });

  it('reads the counts of a single queue', () => {
    // No biddableJobs are sent, so that count is undefined, which toEqual treats like a missing
    // key.
    const list = Object.assign(new WsMsg.QList(), { qNo: 5, taxis: '2', jobs: 0 });
    expect(QueueStats.init(list)).toEqual([
      { id: 5, vehiclesCount: 2, availableJobs: 0, areNewBiddableJobsAvailable: false },
    ]);
  });

  it.each([
    ['Y', '15', 15],
    ['N', 15, 0],
    ['Y', 'often', 0],
  ])(
    'polls the queues when refresh is %s at rate %s every %i s',
    (autoRefreshQ, maxQueueUpdateRate, seconds) => {
      const config = Object.assign(new WsMsg.Config(), { autoRefreshQ, maxQueueUpdateRate });
      expect(QueueConfig.init(config).queueListPollingInterval).toBe(seconds);
    },
  );

  // A missing id turns into NaN, which equals nothing, not even itself. So two missing ids are not
  // the same queue, and null does not pass for queue 0.
  it.each([
    ['5', 5, true],
    [5, 6, false],
    [undefined, undefined, false],
    [null, 0, false],
    ['', 0, false],
  ])('compares queue %j with queue %j', (a, b, same) => {
    expect(isSameQueue(a, b)).toBe(same);
  });
});
