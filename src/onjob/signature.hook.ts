import { inject, Injectable } from '@angular/core';

import { jobPage } from '../app/routing/app-route';
import { JobProgression } from '../jobs/model/job-record';
import { isNobodyThere } from '../paxregister/model/stop-groups';
import { SignatureService } from '../payment/signature.service';
import { needsSignatureAtStop } from './model/payment-rules';
import type { HookOutcome, ProgressionHook, ProgressionStep } from './progression-hook';

/** Has the customer sign before the driver leaves a stop. What is signed for at the end belongs to the payment. */
@Injectable({ providedIn: 'root' })
export class SignatureHook implements ProgressionHook {
  private readonly signatures = inject(SignatureService);

  async pass({ job, state }: ProgressionStep): Promise<HookOutcome> {
    if (state !== JobProgression.POB || !needsSignatureAtStop(job) || isNobodyThere(job)) {
      return {};
    }
    return (await this.signatures.navigateToSignature(jobPage(job), job)) ?? 'stay';
  }
}
