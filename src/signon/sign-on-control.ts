import type { Observable } from 'rxjs';

/**
 * Signs the driver on and off. The login asks for no more than this, because the sign-on itself needs the login: a
 * shared phone logs out when it signs off.
 */
export abstract class SignOnControl {
  /** Ends when the server has answered; fails with a `SignOnFailed`, whose message is for the driver. */
  abstract signOn(): Observable<unknown>;
  abstract signOff(): Promise<void>;
}
