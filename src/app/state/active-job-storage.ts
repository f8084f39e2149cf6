import { inject, Injectable } from '@angular/core';

import { ActiveJob } from '../../jobs/model/active-job';
import { JobProgression, JobRecord } from '../../jobs/model/job-record';
import { LoggingService } from '../../logging/logging.service';
import { KeyValueStorage } from '../../platform/key-value-storage';
import { SecureStorage } from '../../platform/secure-storage';
import { cardsOf, JobCards, withCards, withoutCardNumbers } from './job-cards';

const JOB = 'ACTIVE_JOB';
const CARDS = 'ACTIVE_JOB_CARDS';
/** Whoever reads the job relies on these: one in another form would keep the driver from logging in. */
const lists = ['driverNotes', 'attributes'] as const satisfies (keyof JobRecord)[];
const recordLists = [
  'stops',
  'movements',
  'charges',
  'passengers',
  'fmTariffs',
] as const satisfies (keyof JobRecord)[];

/** Keeps the active job on the phone, and the numbers of its cards apart from it, where secrets are kept. */
@Injectable({ providedIn: 'root' })
export class ActiveJobStorage {
  private readonly logger = inject(LoggingService).getLogger('ActiveJobStorage');
  private readonly storage = inject(KeyValueStorage);
  private readonly secureStorage = inject(SecureStorage);
  /** The cards as last written: the job is written every second, they hardly ever change. */
  private writtenCards: string | null = null;

  /** The job as last written, or null when there is none or it can't be rebuilt. */
  async read(): Promise<ActiveJob | null> {
    const stored = (await this.storage.get(JOB)) as JobRecord | null;
    try {
      const damaged = stored && damagedField(stored);
      if (damaged) {
        throw new TypeError(damaged);
      }
      return stored && ActiveJob.init(await this.restoreCards(stored));
    } catch (error) {
      this.logger.error('read', 'The stored job is damaged and counts as none', error);
      return null;
    }
  }

  async write(job: ActiveJob | null): Promise<void> {
    const record = job && job.serialize();
    const cards = record && cardsOf(record);
    const writes = [this.storage.set(JOB, cards ? withoutCardNumbers(record) : record)];
    const cardsText = cards && JSON.stringify(cards);
    if (!job || cardsText !== this.writtenCards) {
      this.writtenCards = cardsText;
      writes.push(this.secureStorage.set(CARDS, cardsText));
    }
    await Promise.all(writes);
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
