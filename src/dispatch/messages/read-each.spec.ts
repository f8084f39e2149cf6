/*
 * Sends a message that makes the reader throw, then a good one, through a single subscription, so
 * the second result shows that the stream outlived the first.
 */
import { Subject } from 'rxjs';

import { Msg } from './msg';
import { readEach } from './read-each';

it('reports a message that cannot be read, and reads the next', () => {
  const reportError = vi.spyOn(globalThis, 'reportError').mockReturnValue();
  const messages = new Subject<Msg>();
  const read: unknown[] = [];
  messages
    .pipe(readEach(({ fields }) => (fields['REA'] as string).toUpperCase()))
    .subscribe((text) => read.push(text));
  // The cast hides that 7 has no `toUpperCase`, so the reader throws here.
  messages.next(new Msg('CSO', { REA: 7 }));
  messages.next(new Msg('CSO', { REA: 'End' }));
  expect(read).toEqual(['END']);
  expect(reportError).toHaveBeenCalledOnce();
  expect(String(reportError.mock.calls[0][0])).toMatch(/toUpperCase.* reading =CSO{"REA":7}/);
});
