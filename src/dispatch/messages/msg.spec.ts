import { Msg } from './msg';
import { WsMsg } from './ws-msg';

describe('Msg', () => {
  it('reads a frame into its kind and writes the same text back', () => {
    const text = 'A1=J{"JN":7}';
    const job = Msg.factory(text);
    expect(job).toBeInstanceOf(WsMsg.Job);
    expect(job?.address).toBe('A1');
    expect(job?.jobNo).toBe(7);
    expect(String(job)).toBe(text);
  });
});
