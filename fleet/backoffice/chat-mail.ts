import { Refusal } from '../refusal.ts';
import { asNumber, asText, type Fields } from '../values.ts';
import type { World } from '../world.ts';
import type { ChatMessage } from './chat-room.ts';
import { codeAlone, type Service } from './service.ts';

const common = {
  unknownVerb: new Refusal(1),
  badRequest: new Refusal(3),
  noSession: new Refusal(3),
  results: codeAlone,
};

/** The address that is asked again and again for new messages. */
export function chatPolling(world: World): Service {
  return {
    ...common,
    verbs: {
      driverCheck: ({ body }, { driver }) => {
        const last = asNumber(body['lastChatID']) ?? 0;
        const newer = world.chat.of(driver.driverUserID).filter((message) => message.chatID > last);
        const unread = newer.findIndex((message) => !message.read);
        return {
          // The phone takes so many of the newest for unread: nothing between them may be missing, nor anything older come.
          count: unread < 0 ? 0 : newer.length - unread,
          hasReadMessages: newer.some((message) => message.read),
        };
      },
      driverRetrieve: ({ body }, { driver }) => {
        const last = asNumber(body['lastChatID']);
        const forward = body['searchForward'] !== false;
        const messages = world.chat
          .of(driver.driverUserID)
          .filter(({ chatID }) => last === undefined || (forward ? chatID > last : chatID < last))
          .slice(-(asNumber(body['count']) ?? 50))
          .reverse();
        // As they were before the phone had them.
        const chat = messages.map((message) => ({ ...message }));
        messages.forEach((message) => (message.read = true));
        return { chat };
      },
    },
  };
}

/** The address that takes what the driver writes. */
export function chatMail(world: World): Service {
  return {
    ...common,
    verbs: {
      driverSend: ({ body }, { driver }) => {
        const text = asText(body['text']).trim();
        if (text === '') {
          throw common.badRequest;
        }
        return asFields(world.chat.fromDriver(driver.driverUserID, text));
      },
      driverRespond: ({ body }, { driver }) =>
        asFields(world.chat.respond(driver.driverUserID, body['chatID'], body['option'])),
    },
  };
}

const asFields = (message: ChatMessage): Fields => ({ ...message });
