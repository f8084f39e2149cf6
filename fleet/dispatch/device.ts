import type { WebSocket } from 'ws';
import type { Interference } from '../control/interference.ts';
import type { Journal } from '../control/journal.ts';
import { writeFrame, type Frame } from './frame.ts';

/** A phone on the dispatch link; it outlives its sockets. */
export class Device {
  readonly id: string;
  private readonly journal: Journal;
  private readonly interference: Interference;
  private socket: WebSocket | undefined;
  /** Whether the phone has said on this socket who it is; until then only answers go out. */
  private identified = false;
  private held: Frame[] = [];
  /** The address by which the phone reaches this server. */
  origin = '';

  constructor(id: string, journal: Journal, interference: Interference) {
    this.id = id;
    this.journal = journal;
    this.interference = interference;
  }

  get connected(): boolean {
    return this.socket !== undefined;
  }

  /** A phone has one socket: a new one ends the one before. */
  connect(socket: WebSocket, origin: string): void {
    const previous = this.socket;
    this.origin = origin;
    this.socket = socket;
    this.identified = false;
    previous?.close(1000, 'Replaced by a new connection');
  }

  disconnect(socket: WebSocket): void {
    if (this.socket === socket) {
      this.socket = undefined;
      this.identified = false;
    }
  }

  /** Delivers what was held while nobody could tell who was there. */
  identify(): void {
    this.identified = true;
    for (const frame of this.held.splice(0)) {
      this.write(frame);
    }
  }

  /** Answers what has just come in. */
  answer(frame: Frame): void {
    this.write(frame);
  }

  /** Sends what the driver must not miss: held until the phone is back. */
  send(frame: Frame): void {
    if (this.socket && this.identified) {
      this.write(frame);
    } else {
      this.held.push(frame);
    }
  }

  /** Sends what is stale by the time the phone is back. */
  sendNow(frame: Frame): void {
    if (this.identified) {
      this.write(frame);
    }
  }

  forgetHeld(): void {
    this.held = [];
  }

  /** Cuts the connection as a lost network does. */
  drop(): void {
    this.socket?.terminate();
  }

  private write(frame: Frame): void {
    const lost = this.interference.link !== 'up' || this.interference.next(frame.id)?.lose === true;
    if (!this.socket) {
      return;
    }
    if (!lost) {
      this.socket.send(writeFrame(frame));
    }
    this.journal.record({
      kind: 'frame',
      direction: 'out',
      name: frame.id,
      device: this.id,
      body: frame.body,
      address: frame.address,
      note: lost ? 'lost on the way' : undefined,
    });
  }
}
