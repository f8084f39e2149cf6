import { Injectable } from '@angular/core';
import { Observable } from 'rxjs';

import { ErrorHandling } from './error-handling';
import { createClient, HttpApiService } from './http-api.service';

export enum ChatVerb {
  RETRIEVE = 'driverRetrieve',
  CHECK = 'driverCheck',
  SEND = 'driverSend',
  RESPOND = 'driverRespond',
}

export enum ChatResult {
  SUCCESS = 0,
  INVALID_VERB = 1,
  DATABASE_CONN = 2,
  BAD_REQUEST = 3,
}

@Injectable({ providedIn: 'root' })
export class ChatErrorHandling extends ErrorHandling {
  protected readonly prefix = 'error.chat.';
  protected readonly codes = ChatResult;
}

/** The chat mail between the driver and the fleet's control centre. */
@Injectable({
  providedIn: 'root',
  useFactory: () => createClient(ChatService, 'chat', ChatErrorHandling),
})
export class ChatService extends HttpApiService {
  /** What is polled has an address of its own beside the service's. */
  post<Reply>(verb: ChatVerb, body: object): Observable<Reply> {
    const isPolled = verb === ChatVerb.CHECK || verb === ChatVerb.RETRIEVE;
    const overrideUrl = isPolled
      ? this.options.apiUrl.replace('/chatmail?', '/chatmailpoll?') + verb
      : undefined;
    return this.sendPostRequest(verb, body, { overrideUrl });
  }
}
