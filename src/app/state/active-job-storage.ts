import { inject, Injectable } from '@angular/core';

import { ActiveJob } from '../../jobs/model/active-job';
import { JobProgression, JobRecord } from '../../jobs/model/job-record';
import { LoggingService } from '../../logging/logging.service';
import { KeyValueStorage } from '../../platform/key-value-storage';
import { SecureStorage } from '../../platform/secure-storage';
import { cardsOf, JobCards, withCards, withoutCardNumbers } from './job-cards';
import { JobSignatures, signaturesOf, withSignatures } from './job-signatures';

const JOB = 'ACTIVE_JOB';
const CARDS = 'ACTIVE_JOB_CARDS';
const SIGNATURES = 'ACTIVE_JOB_SIGNATURES';
/** Whoever reads the job relies on these: one in another form would keep the driver from logging in. */
const lists = ['driverNotes', 'attributes'] as const satisfies (keyof JobRecord)[];
const recordLists = [
  'stops',
  'movements',
  'charges',
  'passengers',
  'fmTariffs',
] as const satisfies (keyof JobRecord)[];

/**
 * Keeps the active job on the phone. The numbers of its cards lie apart from it, where secrets are kept, and so do its
 * signatures: the job is written every second, they hardly ever change.
 */
@Injectable({ providedIn: 'root' })
export class ActiveJobStorage {
  private readonly logger = inject(LoggingService).getLogger('ActiveJobStorage');
  private readonly storage = inject(KeyValueStorage);
  private readonly secureStorage = inject(SecureStorage);
  /** As last written. */
  private writtenCards: string | null = null;
  private writtenSignatures: string | null = null;

  /** The job as last written, or null when there is none or it can't be rebuilt. */
  async read(): Promise<ActiveJob | null> {
    const stored = (await this.storage.get(JOB)) as JobRecord | null;
    try {
      const damaged = stored && damagedField(stored);
      if (damaged) {
        throw new TypeError(damaged);
      }
      return stored && ActiveJob.init(await this.restoreSignatures(await this.restoreCards(stored)));
    } catch (error) {
      this.logger.error('read', 'The stored job is damaged and counts as none', error);
      return null;
    }
  }

  async write(job: ActiveJob | null): Promise<void> {
    const record = job && job.serialize();
    const cards = record && cardsOf(record);
    const signatures = record && signaturesOf(record);
    const plain = cards ? withoutCardNumbers(record) : record;
    const writes = [this.storage.set(JOB, plain && signatures ? withSignatures(plain, {}) : plain)];
    const signaturesText = signatures && JSON.stringify(signatures);
    if (!job || signaturesText !== this.writtenSignatures) {
      this.writtenSignatures = signaturesText;
      writes.push(this.storage.set(SIGNATURES, signatures));
    }
    const cardsText = cards && JSON.stringify(cards);
    if (!job || cardsText !== this.writtenCards) {
      this.writtenCards = cardsText;
      writes.push(this.secureStorage.set(CARDS, cardsText));
    }
    await Promise.all(writes);
  }

  private async restoreSignatures(job: JobRecord): Promise<JobRecord> {
    try {
      const signatures = (await this.storage.get(SIGNATURES)) as JobSignatures | null;
      this.writtenSignatures = signatures && JSON.stringify(signatures);
      return signatures ? withSignatures(job, signatures) : job;
    } catch (error) {
      this.logger.error('restoreSignatures', 'The job goes on without its signatures', error);
      return job;
    }
  }

  private async restoreCards(job: JobRecord): Promise<JobRecord> {
    try {
      this.writtenCards = await this.secureStorage.get(CARDS);
      const cards = this.writtenCards && (JSON.parse(this.writtenCards) as JobCards);
      return cards && cards.id === job.id ? withCards(job, cards) : job;
    } catch (error) {
      // By its name only: what can't be parsed stands in the message.
      const reason = error instanceof Error ? error.name : error;
      this.logger.error('restoreCards', 'The job goes on without the numbers of its cards', reason);
      return job;
    }
  }
}

function damagedField(job: JobRecord): keyof JobRecord | undefined {
  const isStep = job.jobProgression == null || job.jobProgression in JobProgression;
  // On a shared job, a journey may have no charges yet.
  const isRecord = (item: unknown, list: string) =>
    typeof item === 'object' && (item !== null || (list === 'charges' && !!job.isSharedJob));
  return (
    lists.find((list) => job[list] && !Array.isArray(job[list])) ??
    recordLists.find((list) => {
      const items: unknown = job[list];
      return items && !(Array.isArray(items) && items.every((item) => isRecord(item, list)));
    }) ??
    (isStep ? undefined : 'jobProgression')
  );
}
