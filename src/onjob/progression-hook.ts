import { inject, InjectionToken } from '@angular/core';

import type { ActiveJob } from '../jobs/model/active-job';
import type { JobProgression, JobStop } from '../jobs/model/job-record';
import { ParcelCountHook } from './parcel-count.hook';
import { RegisterHook } from './register.hook';
import { RepriceHook } from './reprice.hook';
import { SignatureHook } from './signature.hook';
import { TicketHook } from './ticket.hook';

/**
 * Who takes a step: the driver by a tap; the phone's position, when the driver drives off with the passenger; the
 * in-car meter box, which takes the job to the payment; or the register, to leave out a stop where nobody comes.
 */
export type StepOrigin = 'driver' | 'position' | 'meter-box' | 'absence';

/** What a step has gathered on the way to the next state of the job. */
export interface StepDetails {
  /** Where the step leads: ARRIVED, POB or PAY. */
  readonly state: JobProgression;
  readonly signData?: string;
  /** Of who signed. */
  readonly name?: string;
  /** After an arrival, the register is taken at once: the next step follows by itself. */
  readonly isRegisterNext?: boolean;
}

export interface ProgressionStep extends StepDetails {
  readonly origin: StepOrigin;
  /** As it is now. Pass it on to the store. */
  readonly job: ActiveJob;
}

/** The job stays where it is, or the step goes on with what the hook adds to it. */
export type HookOutcome =
  | 'stay'
  | (Partial<StepDetails> & {
      /** What was found out about the current stop, which keeps it even if a later hook ends the step. */
      readonly stop?: Partial<JobStop>;
    });

/** Something that may have to be done, or asked, before the job moves on. */
export interface ProgressionHook {
  /**
   * Answers `{}` where there is nothing to do. It must always settle, also when the driver leaves a page that it has
   * opened: no other step begins before. If the job is moved on meanwhile, the step ends, whatever the answer.
   */
  pass(step: ProgressionStep): HookOutcome | Promise<HookOutcome>;
}

/** In the order in which a step passes them. */
export const PROGRESSION_HOOKS = new InjectionToken<readonly ProgressionHook[]>('ProgressionHooks', {
  providedIn: 'root',
  factory: () => [
    inject(ParcelCountHook),
    inject(RegisterHook),
    inject(TicketHook),
    inject(SignatureHook),
    inject(RepriceHook),
  ],
});
