import type { Observable } from 'rxjs';

import type { Session } from '../app/state/session';
import type { OnboardingDriver } from './model/onboarding-driver';

/** Gives the driver's record at the fleet's administration, and keeps what it says in the app state. */
export abstract class OnboardingDriverSource {
  abstract getDriver(session: Session): Observable<OnboardingDriver>;
}
