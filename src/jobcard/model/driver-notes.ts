import type { DriverConfig } from '../../dispatch/model/driver-config';
import type { ActiveJob } from '../../jobs/model/active-job';

/** What the driver's notes begin with: the note for the current stop, or the key of a text that says what else there is. */
export function notesText(
  job: ActiveJob,
  config: DriverConfig | null,
): { readonly note?: string; readonly key?: string } | undefined {
  const note = job.currentDriverNotes;
  if (note) {
    return { note };
  }
  if (!config?.showAttribChargesWithNotes) {
    return undefined;
  }
  const hasCharges = job.isChargesAvailable(config.jobConfig);
  if (job.isAttributesAvailable) {
    return {
      key: hasCharges
        ? 'jobNavigation.driverNotes.chargesAndAttributes'
        : 'jobNavigation.driverNotes.attributesOnly',
    };
  }
  return hasCharges ? { key: 'jobNavigation.driverNotes.chargesOnly' } : undefined;
}
