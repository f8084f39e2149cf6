/*
 * Checks that LoggingService drops events below a logger's level, masks secrets before an appender
 * sees them, and survives an appender that throws. Both tests silence console.error, since the
 * service's own console appender writes errors there too.
 */
import { TestBed } from '@angular/core/testing';

import { eventText, LogEvent, LoggingService } from './logging.service';

describe('LoggingService', () => {
  it('hands on what a logger logs at its level and above, without secrets', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const service = TestBed.inject(LoggingService);
    const events: LogEvent[] = [];
    service.addAppender({ append: (event) => events.push(event) });
    // The entry without a level sets nothing. 'Quiet' gets ERROR (5), so the warning (4) is
    // dropped.
    service.configure({
      logLevels: [{ loggerName: 'Quiet', level: 'error' }, { loggerName: 'enableReplay' }],
    });
    const quiet = service.getLogger('Quiet');
    quiet.warn('login', 'slow');
    quiet.error('login', 'failed', { loginID: 7, password: 'S3cret' });
    expect(events.map(eventText)).toEqual(['login failed {"loginID":7,"password":"***"}']);
  });

  it('never fails whoever logs', () => {
    const lost = vi.spyOn(console, 'error').mockReturnValue();
    const service = TestBed.inject(LoggingService);
    service.addAppender({
      append: () => {
        throw new Error('Full');
      },
    });
    service.getLogger('Payment').error('complete');
    // The console appender has already written this event, so the loss is a later call.
    expect(lost).toHaveBeenCalledWith(
      'A log event was lost',
      'Payment',
      'complete',
      expect.stringContaining('Full'),
    );
  });
});
