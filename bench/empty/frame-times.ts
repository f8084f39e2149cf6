import { Msg } from '../../src/dispatch/messages/msg';
import '../../src/dispatch/messages/ws-msg';

/**
 * Reads and writes a frame, and only its body for comparison. Gives the milliseconds that a thousand of each take:
 * the best of many rounds, in turns, so that whatever else the machine does hits both alike.
 */
export function frameTimes(frame: string): { message: number; json: number } {
  const body = frame.slice(frame.indexOf('{'));
  const best = { message: Infinity, json: Infinity };
  let length = 0;
  for (let round = 0; round < 200; round++) {
    best.message = Math.min(
      best.message,
      time(() => (length += Msg.factory(frame)?.toString().length ?? NaN)),
    );
    best.json = Math.min(
      best.json,
      time(() => (length += JSON.stringify(JSON.parse(body)).length)),
    );
  }
  // Using the results keeps the engine from leaving the work out, and shows whether all frames were read.
  if (Number.isNaN(length)) {
    throw new Error('The frame cannot be read');
  }
  return best;
}

function time(work: () => void): number {
  const start = performance.now();
  for (let run = 0; run < 1000; run++) {
    work();
  }
  return performance.now() - start;
}
