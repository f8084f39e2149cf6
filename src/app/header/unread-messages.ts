import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

/** How many messages the driver has not read yet. Whoever receives them provides it. */
@Injectable({ providedIn: 'root', useValue: { count: of(0) } })
export abstract class UnreadMessages {
  abstract readonly count: Observable<number>;
}
