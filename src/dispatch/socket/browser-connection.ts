import { LinkProblem, OpenConnection } from './connection';

/** A connection over the web platform's own socket. */
export const openBrowserConnection: OpenConnection = (address, reports) => {
  const socket = new WebSocket(address);
  socket.onopen = () => reports.opened();
  socket.onmessage = ({ data }: MessageEvent<unknown>) => reports.received(String(data));
  return {
    ended: new Promise<LinkProblem>((resolve) => {
      // A failure reports both, first the error; the close that follows it has no code that says more.
      socket.onerror = () => resolve({ type: 'error' });
      socket.onclose = ({ code, reason }) => resolve({ type: 'close', code, reason });
    }),
    async send(frame) {
      // The socket would drop the frame in silence once it has begun to close.
      if (socket.readyState !== WebSocket.OPEN) {
        throw new Error('Socket is closing');
      }
      socket.send(frame);
    },
    close: () => socket.close(1000),
  };
};
