import { asNumber } from '../values.ts';
import type { World } from '../world.ts';
import type { Handlers } from './handler.ts';
import { setState } from './job-book.ts';

/** Reports that only need to be kept, and the few that want a word back. */
export function messageDesk(world: World): Handlers {
  const keep = (): void => undefined;
  return {
    GU: (shift, { body }) => {
      if (body['ECHO'] === true) {
        shift.device.answer({ id: 'ERSP', body: {} });
      }
    },
    DS: (shift, { body }) => {
      const sinBinEnd = asNumber(body['SBE']);
      if (sinBinEnd !== undefined) {
        shift.sinBinUntil = sinBinEnd * 1000;
      }
      // A phone that signed on anew without the job it had will never finish it.
      const job = world.jobs.of(shift, 'active');
      if (job && asNumber(body['JN']) === undefined && job.changedAt < shift.since) {
        setState(job, 'lost');
      }
    },
    // Back in the foreground, the app wants to know what it may have missed.
    DAFG: (shift, { body }) => {
      if (body['DAFGJC'] === true || body['DAFGFOJC'] === true) {
        world.jobs.remind(shift);
      }
    },
    BRJ: (shift) => shift.device.answer(world.chat.broadcast('The return journey has been booked')),
    MR: keep,
    REP: keep,
    EM: keep,
    RTR: keep,
    PR: keep,
    RAB: keep,
  };
}
