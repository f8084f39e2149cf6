import { defer, of, throwError } from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../driver-portal.service';

/** A driver portal that polls as the real one does, answers from `replies`, and fails where there is none. */
export class FakeDriverPortal {
  readonly replies: Partial<Record<string, object>> = {};
  readonly requests: { readonly verb: DriverPortalVerb; readonly body: object }[] = [];
  readonly post = DriverPortalService.prototype.post;

  /** The bodies of the requests with this verb, so far. */
  sent(verb: DriverPortalVerb): object[] {
    return this.requests.filter((request) => request.verb === verb).map(({ body }) => body);
  }

  protected sendPostRequest(verb: DriverPortalVerb, body: object) {
    return defer(() => {
      this.requests.push({ verb, body });
      const reply = this.replies[verb];
      return reply ? of(reply) : throwError(() => new Error('No answer'));
    });
  }
}
