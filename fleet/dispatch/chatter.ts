/*
 * Plays the control centre's side of the chat. Each tick first answers drivers whose latest
 * message has waited long enough, then gives each shift that has been quiet for the pause the next
 * line of its own talk. Both paths measure elapsed time against the clock, so the tick rate
 * affects just the delay's precision.
 */
import { ChatKind } from '../backoffice/chat-room.ts';
import type { World } from '../world.ts';
import type { Shift } from './shifts.ts';

const answerAfterSeconds = 4;
/** Between what the control centre says to a driver without being asked. */
const pauseSeconds = 240;

const answers = ['Thanks, noted.', 'Ok, we are looking into it.', 'All right. Drive safely!'];

/** In turn: a question, or a broadcast to everybody. */
const ownTalk: readonly { readonly text: string; readonly options?: readonly string[] }[] = [
  { text: 'Can you stay an hour longer today?', options: ['Yes', 'No', 'Call me'] },
  { text: 'There are road works around the station.' },
  { text: 'Have you got a child seat on board?', options: ['Yes', 'No'] },
  { text: 'The hospital queue is short of cars.' },
];

/** The people at the control centre: they answer what drivers write, and now and then have something to say. */
export class Chatter {
  private readonly world: World;
  /**
   * Keyed weakly by shift, so an ended one can be collected; a new shift counts from its own
   * start.
   */
  private readonly lastTalk = new WeakMap<Shift, number>();
  /**
   * Shared by all shifts: two that are due in the same tick get successive lines.
   */
  private turn = 0;

  constructor(world: World) {
    this.world = world;
  }

  /** Called several times a second. */
  tick(): void {
    if (!this.world.switches.talk) {
      return;
    }
    for (const driverUserID of this.world.chat.drivers) {
      this.answer(driverUserID);
    }
    for (const shift of this.world.shifts.all) {
      this.talkTo(shift);
    }
  }

  /**
   * Looks at the last message alone, so several in a row get one answer. The chat ID picks the
   * text: 7 % 3 gives the second.
   */
  private answer(driverUserID: number): void {
    const last = this.world.chat.of(driverUserID).at(-1);
    if (last?.type === ChatKind.fromDriver && isOver(answerAfterSeconds, Date.parse(last.time))) {
      this.write(driverUserID, answers[last.chatID % answers.length] ?? 'Ok.');
    }
  }

  private talkTo(shift: Shift): void {
    const since = this.lastTalk.get(shift) ?? shift.since;
    if (!isOver(pauseSeconds, since)) {
      return;
    }
    // Noted before speaking, or the next tick would talk again.
    this.lastTalk.set(shift, Date.now());
    const talk = ownTalk[this.turn++ % ownTalk.length];
    if (talk?.options) {
      this.write(shift.driver.driverUserID, talk.text, talk.options);
    } else if (talk) {
      shift.device.send(this.world.chat.broadcast(talk.text));
    }
  }

  /**
   * Stores the message first, then tells the phone with an empty `NCM`; a driver without a shift
   * gets no frame.
   */
  private write(driverUserID: number, text: string, options?: readonly string[]): void {
    this.world.chat.fromOffice(driverUserID, text, options);
    this.world.shifts.all
      .find(({ driver }) => driver.driverUserID === driverUserID)
      ?.device.send({ id: 'NCM', body: {} });
  }
}

function isOver(seconds: number, since: number): boolean {
  return Date.now() - since >= seconds * 1000;
}
