import { NativeSocketError, NativeSocketReport, NativeWebsocket } from '../../platform/native-websocket';
import { Connection, ConnectionReports, LinkProblem } from './connection';

/**
 * A connection over the phone's native socket. It knows its own socket by the id that the phone gives it, so that
 * what it sends and closes is never another connection's socket.
 */
export function openNativeConnection(
  address: string,
  reports: ConnectionReports,
  plugin = NativeWebsocket,
): Connection {
  let webSocketId: string | undefined;
  // Closes the race between `close` and the first report, which brings the id to close with.
  let isGivenUp = false;
  let end: (problem: LinkProblem) => void;
  const ended = new Promise<LinkProblem>((resolve) => (end = resolve));

  const fail = (cause: NativeSocketError) =>
    end({
      type: 'error',
      code: Number(cause.code) || undefined,
      reason: cause.message ?? JSON.stringify(cause),
    });

  const close = () => {
    isGivenUp = true;
    if (webSocketId !== undefined) {
      plugin.wsClose({ webSocketId, code: 1000, reason: 'Close Connection' }).catch(fail);
    }
  };

  const onReport = (report: NativeSocketReport) => {
    webSocketId = report.webSocketId ?? webSocketId;
    // The connect call's own report has no method; the phone may tell of the open socket there, here or twice.
    const method = report.callbackMethod ?? (report.isConnected ? 'onOpen' : 'onConnect');
    if (method === 'onMessage') {
      reports.received(report.message ?? '');
    } else if (method === 'onClose') {
      end({ type: 'close', code: report.code });
    } else if (method === 'onOpen' || method === 'onConnect') {
      if (isGivenUp) {
        close();
      } else if (method === 'onOpen') {
        reports.opened();
      }
    } else {
      fail(report);
    }
  };

  plugin
    .wsConnect({ url: address, timeout: 60_000, pingInterval: 0, acceptAllCerts: false }, (report, error) =>
      report ? onReport(report) : fail(error ?? {}),
    )
    .catch(fail);

  return {
    ended,
    async send(frame) {
      try {
        await plugin.wsSend({ webSocketId: webSocketId ?? '', message: frame });
      } catch (cause) {
        // A phone that has lost the socket may not report its end.
        fail(cause as NativeSocketError);
        throw cause;
      }
    },
    close,
  };
}
