/*
 * Checks that a phone's time is kept, scaled up from seconds or replaced by the delivery time, and
 * that a recurring problem becomes an error only once per report period. The console is spied on
 * to count the errors, and a fake clock moves the period on.
 */
import { LoggingService } from '../../logging/logging.service';
import { sanitizeFixDate } from './sanitize-fix-date';

const delivered = Date.UTC(2025, 5, 1, 12);
const second = 1000;
const minute = 60 * second;

describe('sanitizeFixDate', () => {
  beforeEach(() => {
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(console, 'debug').mockReturnValue();
  });
  afterEach(() => void vi.restoreAllMocks());

  const logger = new LoggingService().getLogger('test');

  it.each([
    ['no time', undefined, delivered],
    ['a text', '12:00', delivered],
    ['NaN', NaN, delivered],
    ['0', 0, delivered],
    ['a good time', delivered - 5 * second, delivered - 5 * second],
    ['a time to come', delivered + second, delivered],
    ['seconds', delivered / second - 5, delivered - 5 * second],
    ['seconds a little ahead', delivered / second + 300, delivered],
    ['seconds far ahead', delivered / second + 301, delivered],
    ['seconds before the year 2000', 900_000_000, delivered],
  ])('takes %s for what it can be', (_what, fixTime, date) => {
    expect(sanitizeFixDate(fixTime, delivered, logger)).toBe(date);
  });

  it('reports a problem that comes with every fix once in five minutes', () => {
    vi.useFakeTimers({ now: delivered });
    onTestFinished(() => void vi.useRealTimers());
    const reported = vi.spyOn(console, 'error').mockClear();
    for (let fixes = 0; fixes <= 300; fixes++) {
      // The module remembers its reports from test to test. The source 'background' gives this
      // test keys of its own, which the table above, reporting as 'unknown', has not used up.
      sanitizeFixDate(0, Date.now(), logger, 'background');
      vi.advanceTimersByTime(second);
    }
    // The calls at 0 s and 300 s are errors; the 299 between them are counted and told with the
    // second.
    expect(reported).toHaveBeenCalledTimes(2);
    expect(reported.mock.lastCall).toContain(299);
    // A different problem has its own key, so it is reported at once.
    sanitizeFixDate(Date.now() + minute, Date.now(), logger, 'background');
    expect(reported).toHaveBeenCalledTimes(3);
  });
});
