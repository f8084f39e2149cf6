import { of } from 'rxjs';

import { Msg } from './msg';
import { ofMessageType } from './of-message-type';
import { WsMsg } from './ws-msg';

describe('Msg', () => {
  it('reads a frame into its kind and writes the same text back', () => {
    const text = 'A1=J{"JN":7,"later":null,"PA":["Höhe","\\n"]}';
    const job = Msg.factory(text);
    expect(job).toBeInstanceOf(WsMsg.Job);
    expect(job?.address).toBe('A1');
    expect(job?.jobNo).toBe(7);
    expect(String(job)).toBe(text);
  });

  it.each(['', 'A1', '=QS', 'QS{}', '=QS[1]', '=QS{"QI":', '=QS null', '=QS{}x'])(
    'gives nothing for %j',
    (text) => {
      vi.spyOn(console, 'debug').mockReturnValue();
      expect(Msg.factory(text)).toBeUndefined();
    },
  );

  it('reads any separator, and writes its own', () => {
    expect(String(Msg.factory('A1:QS{"QI":1}'))).toBe('A1=QS{"QI":1}');
  });

  it('writes the fields in the order in which they were set', () => {
    const position = new WsMsg.GpsUpdate();
    expect(String(position)).toBe('=GU{}');
    position.gpsLong = NaN;
    position.gpsLat = 51_500_000;
    position.gpsDir = undefined;
    position.gpsLong = -120_000;
    expect(String(position)).toBe('=GU{"LO":-120000,"LA":51500000}');
  });

  it('hands a message of an unknown kind to no feature', () => {
    const unknown = Msg.factory('=NEW{"JN":7}') as Msg;
    const job = new WsMsg.Job();
    const received: Msg[] = [];
    of(unknown, job)
      .pipe(ofMessageType(...Object.values(WsMsg)))
      .subscribe((message) => received.push(message));
    expect(unknown.id).toBe('NEW');
    expect(received).toEqual([job]);
  });

  it('copies a message whose fields then change alone', () => {
    const reject = new WsMsg.Reject();
    reject.address = 'A1';
    reject.jobNo = 7;
    const copy = reject.copy();
    copy.gpsLat = 1;
    expect(copy).toBeInstanceOf(WsMsg.Reject);
    expect([reject, copy].map(String)).toEqual(['A1=RE{"JN":7}', 'A1=RE{"JN":7,"LA":1}']);
  });

  it('takes keys that name parts of an object as plain data', () => {
    const text = '=J{"__proto__":{"JN":7},"constructor":{"prototype":{"JN":7}}}';
    const job = Msg.factory(text);
    for (const message of [job, job?.copy()]) {
      expect(message?.jobNo).toBeUndefined();
      expect(String(message)).toBe(text);
    }
    expect(new WsMsg.Job().jobNo).toBeUndefined();
  });
});
