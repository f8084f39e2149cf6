import type { JobMovement } from './job-record';

/**
 * What tells a job from others: its own number and those of its journeys or, for a street hire that the server has not
 * numbered yet, its start.
 */
export interface JobIdentity {
  readonly id?: number;
  readonly movements?: readonly Pick<JobMovement, 'movementJobId'>[];
  readonly time?: Date;
}

/** A job that joins others, or parts from them, gets another number of its own. The journeys keep theirs. */
export function hasSameJourney(a: JobIdentity, b: JobIdentity): boolean {
  const numbers = numbersOf(a);
  return numbersOf(b).some((number) => numbers.includes(number));
}

function numbersOf({ id, movements = [] }: JobIdentity): number[] {
  return [id, ...movements.map(({ movementJobId }) => movementJobId)].filter((number) => number != null);
}
