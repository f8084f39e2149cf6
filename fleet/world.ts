import { Accounts } from './accounts.ts';
import { ChatRoom } from './backoffice/chat-room.ts';
import { PortalAccounts } from './backoffice/portal-accounts.ts';
import type { Tokens } from './backoffice/tokens.ts';
import type { Interference } from './control/interference.ts';
import type { Journal } from './control/journal.ts';
import { defaultConfig } from './data/config.ts';
import { Device } from './dispatch/device.ts';
import { Diary } from './dispatch/diary.ts';
import { JobBook } from './dispatch/job-book.ts';
import { QueueBoard } from './dispatch/queue-board.ts';
import { Shifts } from './dispatch/shifts.ts';
import type { Fields } from './values.ts';

/** How the fleet behaves; every one can be changed while it runs. */
export interface Switches {
  /** Offer jobs to free drivers without being asked, and planned ones when their time comes. */
  offers: boolean;
  /** How long a driver is free before that happens. */
  offerAfterSeconds: number;
  /** Answer what drivers write, and now and then ask or tell them something. */
  talk: boolean;
  /** How often the queues move up; never when 0. */
  moveUpSeconds: number;
  /** How long a new driver who has handed in everything waits to be taken on. */
  approveAfterSeconds: number;
  /** How long a session token is good for. */
  tokenSeconds: number;
  /** Told at sign-on; above 0 the app waits for an answer to a street hire. */
  acknowledgementLevel: number;
  /** While it is set, drivers are told this time from which they may claim jobs, and no jobs. */
  claimingOpensAt: string;
}

/** Everything that one fleet knows. A reset begins with a new one. */
export class World {
  readonly accounts = new Accounts();
  readonly shifts = new Shifts();
  readonly queues = new QueueBoard();
  readonly jobs = new JobBook();
  readonly diary = new Diary();
  readonly portal = new PortalAccounts();
  readonly chat = new ChatRoom();
  /** The pages of documents, by the last part of their address. */
  readonly files = new Map<string, { readonly type: string; readonly content: Buffer }>();
  /** What sign-on sends, by wire keys. */
  config: Fields = { ...defaultConfig };
  readonly switches: Switches;
  readonly tokens: Tokens;
  private readonly devices = new Map<string, Device>();
  private readonly journal: Journal;
  private readonly interference: Interference;

  constructor(switches: Switches, tokens: Tokens, journal: Journal, interference: Interference) {
    this.switches = { ...switches };
    this.tokens = tokens;
    this.journal = journal;
    this.interference = interference;
  }

  device(id: string): Device {
    const device = this.devices.get(id) ?? new Device(id, this.journal, this.interference);
    this.devices.set(id, device);
    return device;
  }

  get allDevices(): Device[] {
    return [...this.devices.values()];
  }
}
