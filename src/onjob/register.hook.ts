import { inject, Injectable } from '@angular/core';

import { JobProgression, StopOrder } from '../jobs/model/job-record';
import { activeGroup, isDecided, lastStopServed, passengersOf } from '../paxregister/model/stop-groups';
import { PaxRegReportService } from '../paxregister/pax-reg-report.service';
import { PaxRegisterService } from '../paxregister/pax-register.service';
import type { HookOutcome, ProgressionHook, ProgressionStep } from './progression-hook';

const { ARRIVED, POB, PAY } = JobProgression;

/** Has the driver tick off who is there. The passengers at one address are served by one arrival and one departure. */
@Injectable({ providedIn: 'root' })
export class RegisterHook implements ProgressionHook {
  private readonly register = inject(PaxRegisterService);
  private readonly reports = inject(PaxRegReportService);

  async pass({ job, state, origin }: ProgressionStep): Promise<HookOutcome> {
    const group = activeGroup(job);
    if (!group) {
      return {};
    }
    const lastStopIndex = lastStopServed(job);
    const isSkipped = origin === 'absence';
    // Once for each stop: what follows the arrival at a pickup belongs to it.
    if (isSkipped && state !== POB) {
      await this.reports.sendPaxRegMsg(lastStopIndex);
    }
    if (state === ARRIVED && job.stops?.[lastStopIndex].order !== StopOrder.DROPOFF) {
      return { isRegisterNext: true };
    }
    // Where everybody gets out, the arrival is the end of the journey.
    const next = state === ARRIVED ? PAY : state;
    if (!isSkipped || !passengersOf(group).every(isDecided)) {
      const { role } = await this.register.handlePaxRegister(next);
      if (role !== 'confirm') {
        return 'stay';
      }
    }
    return { state: next };
  }
}
