import type { JobRecord, StopReport } from '../../jobs/model/job-record';

type BoardingReport = Extract<StopReport, { kind: 'on-board' }>;

/** The signatures that have not left the phone, by the step that each was given for. */
export type JobSignatures = Readonly<Record<string, string | undefined>>;

/** Null when the job has none. */
export function signaturesOf({ stops = [] }: JobRecord): JobSignatures | null {
  const signed = stops
    .flatMap(({ unsent = [] }) => unsent)
    .filter(isBoarding)
    .filter(({ signData }) => signData);
  return signed.length > 0
    ? Object.fromEntries(signed.map((report) => [stepOf(report), report.signData]))
    : null;
}

/** The same job with these signatures in place of its own. */
export function withSignatures(job: JobRecord, signatures: JobSignatures): JobRecord {
  const signed = (report: StopReport) =>
    isBoarding(report) ? { ...report, signData: signatures[stepOf(report)] } : report;
  return {
    ...job,
    stops: job.stops?.map((stop) => (stop.unsent ? { ...stop, unsent: stop.unsent.map(signed) } : stop)),
  };
}

function isBoarding(report: StopReport): report is BoardingReport {
  return report.kind === 'on-board';
}

function stepOf({ progress: { id, movementJobId, progress } }: BoardingReport): string {
  return [id, movementJobId, progress].join('/');
}
