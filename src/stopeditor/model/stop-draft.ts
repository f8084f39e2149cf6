import type { ActiveJob } from '../../jobs/model/active-job';
import { JobProgression, JobStop, StopOrder } from '../../jobs/model/job-record';

/** One row of the stop editor. */
export interface EditStopItem {
  /** None for a via that was added and has no place yet. */
  readonly stop?: JobStop;
  /** Its place among all stops of the job. */
  readonly targetIndex: number;
  /** The driver has not passed it yet. */
  readonly isEditable: boolean;
  readonly isChanged: boolean;
  /** What was typed and led to no choice. */
  readonly query: string;
}

/** The stops of a job as the driver is changing them. */
export interface StopDraft {
  readonly vias: readonly EditStopItem[];
  readonly destination: EditStopItem;
  /** How many vias the job had. */
  readonly viaCount: number;
}

/** What can be changed of a job: all after the pickup; of a shared job, the journey that the driver is on. */
export function draftOf(job: ActiveJob): StopDraft | undefined {
  const firstEditable = job.currentDestinationIndex + (job.jobProgression === JobProgression.ARRIVED ? 1 : 0);
  const rows = (job.stops ?? []).flatMap((stop, targetIndex): EditStopItem[] =>
    stop.order === StopOrder.PICKUP || (job.isSharedJob && stop.movementOrdinal !== job.movementOrdinal)
      ? []
      : [{ stop, targetIndex, isEditable: targetIndex >= firstEditable, isChanged: false, query: '' }],
  );
  const destination = rows.pop();
  return destination && { vias: rows, destination, viaCount: rows.length };
}

export function isValid({ stop, query }: EditStopItem): boolean {
  return !!stop && !query;
}

export function hasViasChanged({ vias, viaCount }: StopDraft): boolean {
  return vias.length !== viaCount || vias.some(({ isChanged }) => isChanged);
}

export function hasChanges(draft: StopDraft): boolean {
  return hasViasChanged(draft) || draft.destination.isChanged;
}

/** A new via is the last one before the destination. */
export function withNewVia({ vias, destination, viaCount }: StopDraft): StopDraft {
  const { targetIndex } = destination;
  const via = { targetIndex, isEditable: true, isChanged: false, query: '' };
  return { vias: [...vias, via], destination: { ...destination, targetIndex: targetIndex + 1 }, viaCount };
}

export function withoutVia({ vias, destination, viaCount }: StopDraft, removed: number): StopDraft {
  const moveUp = (row: EditStopItem) =>
    row.targetIndex > removed ? { ...row, targetIndex: row.targetIndex - 1 } : row;
  const kept = vias.filter(({ targetIndex }) => targetIndex !== removed);
  return { vias: kept.map(moveUp), destination: moveUp(destination), viaCount };
}

/** Changes the row at a place. */
export function withRow(draft: StopDraft, index: number, changes: Partial<EditStopItem>): StopDraft {
  const change = (row: EditStopItem) => (row.targetIndex === index ? { ...row, ...changes } : row);
  return { ...draft, vias: draft.vias.map(change), destination: change(draft.destination) };
}

/** All stops of a job that nobody else has a say in: the pickup as it was, then what the driver made of the rest. */
export function stopsOf(job: ActiveJob, { vias, destination }: StopDraft): JobStop[] {
  const head = job.stops?.filter(({ order }) => order === StopOrder.PICKUP) ?? [];
  return [...head, ...[...vias, destination].flatMap(({ stop }) => stop ?? [])];
}
