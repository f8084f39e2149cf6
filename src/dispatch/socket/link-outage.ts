import { Injectable } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

import type { LinkProblem } from './connection';

/** Whether the link is down. It stands apart from the socket, which the first screen does not need. */
@Injectable({ providedIn: 'root' })
export class LinkOutage {
  /** Why it is down; null again at every open and with every frame that arrives. */
  readonly problem = new BehaviorSubject<LinkProblem | null>(null);
}
