/*
 * Plays the phone against `openNativeConnection`. A mocked plugin keeps the callback that the
 * connect call passes in, and each test feeds reports through it, then checks what reaches the two
 * event mocks, the plugin or the `ended` promise. No real socket or timer is involved.
 */
import { NativeSocketReport, NativeWebsocketPlugin } from '../../platform/native-websocket';
import { openNativeConnection } from './native-connection';

describe('openNativeConnection', () => {
  const open = () => {
    // Assigned while `openNativeConnection` runs, since that calls `wsConnect` before it returns;
    // the `!` tells the compiler so.
    let report!: (report: NativeSocketReport | null, error?: { code: string }) => void;
    const plugin = {
      wsConnect: vi.fn((_options: unknown, onReport: typeof report) => {
        report = onReport;
        return Promise.resolve();
      }),
      wsSend: vi.fn(() => Promise.resolve()),
      wsClose: vi.fn(() => Promise.resolve()),
    };
    const reports = { opened: vi.fn(), received: vi.fn() };
    const connection = openNativeConnection(
      'wss://fleet/ws/1',
      reports,
      plugin as unknown as NativeWebsocketPlugin,
    );
    return { connection, plugin, reports, report };
  };

  it.each<[string, NativeSocketReport]>([
    ['the connect call', { webSocketId: 'b', isConnected: true }],
    ['an event', { webSocketId: 'b', callbackMethod: 'onOpen' }],
  ])('learns from %s that it is open, and sends and closes by its own id', (_from, opened) => {
    const { connection, plugin, reports, report } = open();
    // Brings the id but not the open: without a method and with `isConnected` false it counts as
    // `onConnect`.
    report({ webSocketId: 'b', isConnected: false });
    expect(reports.opened).not.toHaveBeenCalled();
    report(opened);
    report({ webSocketId: 'b', callbackMethod: 'onMessage', message: '=ACK{}' });
    // Not awaited, because `wsSend` is called before the first pause inside `send`, so the checks
    // below already see it.
    void connection.send('=SOF{}');
    connection.close();

    expect(reports.opened).toHaveBeenCalledOnce();
    expect(reports.received).toHaveBeenCalledExactlyOnceWith('=ACK{}');
    expect(plugin.wsSend).toHaveBeenCalledExactlyOnceWith({ webSocketId: 'b', message: '=SOF{}' });
    expect(plugin.wsClose).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ webSocketId: 'b' }));
  });

  it('closes the socket of an attempt that was given up before it opened', () => {
    const { connection, plugin, reports, report } = open();
    connection.close();
    // Without a report there is no id to close with, so `close` has only noted that the attempt is
    // given up.
    expect(plugin.wsClose).not.toHaveBeenCalled();

    report({ webSocketId: 'a', callbackMethod: 'onOpen' });
    expect(plugin.wsClose).toHaveBeenCalledWith(expect.objectContaining({ webSocketId: 'a' }));
    expect(reports.opened).not.toHaveBeenCalled();
  });

  // The refused call comes with a null report and the error beside it. Its code is no number, so
  // it survives only in the reason, as JSON.
  it.each<[string, NativeSocketReport | null, object]>([
    ['a close', { callbackMethod: 'onClose', code: 1006 }, { type: 'close', code: 1006 }],
    ['a failure', { callbackMethod: 'onFail', code: 1001 }, { type: 'error', code: 1001 }],
    ['an unknown event', { callbackMethod: 'onNews' as 'onFail' }, { type: 'error' }],
    ['a refused connect call', null, { type: 'error', reason: '{"code":"UNAVAILABLE"}' }],
  ])('ends with %s', async (_what, event, problem) => {
    const { connection, report } = open();
    report(event, event ? undefined : { code: 'UNAVAILABLE' });
    expect(await connection.ended).toMatchObject(problem);
  });

  it('tells of a frame that the phone could not write, and ends', async () => {
    const { connection, plugin } = open();
    // One refused write shows twice: the sender gets the rejection, and `ended` settles with its
    // message as the reason.
    plugin.wsSend.mockRejectedValue(new Error('closed'));
    await expect(connection.send('=PD{}')).rejects.toThrow('closed');
    expect(await connection.ended).toMatchObject({ type: 'error', reason: 'closed' });
  });
});
