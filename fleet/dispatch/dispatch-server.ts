/*
 * Carries frames from the phones' sockets to the desks that act on them, and sends back
 * acknowledgements or refusals. Each readable frame may be lost, delayed or refused by the
 * interference, and is written to the journal before it is carried out. The desks' handlers are
 * merged into one table by frame ID, while signing on, reconnecting and signing off have branches
 * of their own because they may come without a shift. A `Refusal` thrown on the way becomes the
 * answer. Once `end` has run, newly arriving frames and link events are ignored.
 */
import type { WebSocket } from 'ws';
import type { Interference } from '../control/interference.ts';
import type { Journal } from '../control/journal.ts';
import { Refusal } from '../refusal.ts';
import type { World } from '../world.ts';
import type { Device } from './device.ts';
import { readFrame, type Frame } from './frame.ts';
import type { Handlers } from './handler.ts';
import { jobDesk } from './job-desk.ts';
import { messageDesk } from './message-desk.ts';
import { follow, queueDesk } from './queue-desk.ts';
import { refusalOf } from './refusals.ts';
import { endShift, reconnect, signOn } from './sign-on-desk.ts';

/** The dispatch link: reads each frame, finds who is meant to deal with it, and answers. */
export class DispatchServer {
  private readonly world: World;
  private readonly journal: Journal;
  private readonly interference: Interference;
  private readonly handlers: Handlers;
  /** After a reset the old sockets close with nobody to tell. */
  private ended = false;

  constructor(world: World, journal: Journal, interference: Interference) {
    this.world = world;
    this.journal = journal;
    this.interference = interference;
    this.handlers = { ...queueDesk(world), ...jobDesk(world), ...messageDesk(world) };
  }

  connect(socket: WebSocket, deviceID: string, origin: string): void {
    const device = this.world.device(deviceID);
    device.connect(socket, origin);
    this.note(device, 'connected');
    socket.on('message', (data: Buffer) => this.receive(device, data.toString()));
    socket.on('close', (code) => {
      device.disconnect(socket);
      this.note(device, 'closed', { code });
    });
    socket.on('error', () => socket.terminate());
  }

  /** Drops every phone and listens to none of them any more. */
  end(): void {
    // Set before the drops: a socket that closes runs the close listener, whose note would
    // otherwise still reach the journal.
    this.ended = true;
    for (const device of this.world.allDevices) {
      device.drop();
    }
  }

  private receive(device: Device, text: string): void {
    if (this.ended) {
      return;
    }
    const frame = readFrame(text);
    if (!frame) {
      this.record(device, { id: '?', body: { text } }, 'unreadable');
      return;
    }
    const disturbance = this.interference.next(frame.id);
    if (this.interference.link !== 'up' || disturbance?.lose) {
      this.record(device, frame, 'lost on the way');
      return;
    }
    const handle = (): void => this.handle(device, frame, disturbance?.refuse);
    if (disturbance?.delayMs) {
      // A frame that comes later without a delay may overtake this one. `unref` keeps a waiting
      // frame from holding the process open.
      setTimeout(handle, disturbance.delayMs).unref();
    } else {
      handle();
    }
  }

  private handle(device: Device, frame: Frame, refuse?: { code: number; text: string }): void {
    // Written down before it is answered, so that the journal reads in the order things happened.
    const note = this.oddityOf(device, frame);
    this.record(device, frame, refuse ? `refused: ${refuse.text}` : note);
    if (note !== undefined) {
      return;
    }
    try {
      if (refuse) {
        throw new Refusal(refuse.code, refuse.text);
      }
      const afterwards = this.carryOut(device, frame);
      // The acknowledgement goes out before `afterwards` runs, so that a changed job, for example,
      // reaches the phone after it. A frame without a GUID gets none, but its `afterwards` still
      // runs.
      if (frame.body['GUID'] !== undefined) {
        device.answer({ id: 'ACK', body: { GUID: frame.body['GUID'] } });
      }
      afterwards?.();
    } catch (failure) {
      if (!(failure instanceof Refusal)) {
        throw failure;
      }
      const answer = refusalOf(frame, failure);
      if (answer) {
        device.answer(answer);
      }
    }
  }

  /** Why a frame has no effect, if so. */
  private oddityOf(device: Device, { id }: Frame): string | undefined {
    if (['SON', 'CO', 'SOF'].includes(id)) {
      return undefined;
    }
    // `hasOwn` keeps an ID such as `constructor`, which the grammar lets through, from matching
    // what the table inherits.
    if (!Object.hasOwn(this.handlers, id)) {
      return 'unknown';
    }
    return this.world.shifts.onDevice(device.id) ? undefined : 'not signed on';
  }

  private carryOut(device: Device, frame: Frame): void | (() => void) {
    if (frame.id === 'SON') {
      signOn(this.world, device, frame);
      return;
    }
    const shift = this.world.shifts.onDevice(device.id);
    // A CO from a device with no shift still goes to `reconnect`, and ends at the check after it.
    if (frame.id === 'CO') {
      reconnect(this.world, device, frame);
    }
    if (!shift) {
      return;
    }
    if (frame.id === 'SOF') {
      endShift(this.world, shift);
      return;
    }
    const afterwards = this.handlers[frame.id]?.(shift, frame);
    // Runs before the acknowledgement, and not at all if the handler has thrown a refusal.
    follow(this.world, shift, frame);
    return afterwards;
  }

  private record(device: Device, frame: Frame, note?: string): void {
    this.journal.record({
      kind: 'frame',
      direction: 'in',
      name: frame.id,
      device: device.id,
      body: frame.body,
      address: frame.address,
      note,
    });
  }

  private note(device: Device, name: string, body: unknown = {}): void {
    if (this.ended) {
      return;
    }
    this.journal.record({ kind: 'link', direction: 'in', name, device: device.id, body });
  }
}
