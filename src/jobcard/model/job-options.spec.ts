import { ActiveJob, JobProgression, JobRecord, JobStop, StopOrder } from '../../jobs/model/active-job';
import { shouldPromptForDestinationFromUpdate } from './job-options';

const { ARRIVED, POB } = JobProgression;

describe('the question where to', () => {
  const jobAt = (jobProgression: JobProgression, record: JobRecord = {}, place: Partial<JobStop> = {}) =>
    ActiveJob.init({
      id: 7,
      jobProgression,
      currentDestinationIndex: 1,
      stops: [
        { order: StopOrder.PICKUP, movementOrdinal: 0 },
        { order: StopOrder.DROPOFF, movementOrdinal: 0, ...place },
      ],
      ...record,
    });
  const known = { latitude: 52, longitude: -1, postcode: 'AB1 1AA' };

  it.each<[string, ActiveJob | undefined, ActiveJob, boolean]>([
    ['when the passenger gets on board', jobAt(ARRIVED), jobAt(POB), true],
    ['when the app begins with the passenger on board', undefined, jobAt(POB), true],
    ['when a street hire gets its number', jobAt(POB, { id: undefined }), jobAt(POB), true],
    ['but not before', undefined, jobAt(POB, { id: undefined }), false],
    ['only once', jobAt(POB), jobAt(POB), false],
    ['not of a shared job', jobAt(ARRIVED), jobAt(POB, { isSharedJob: true }), false],
    ['not when it is known', jobAt(ARRIVED), jobAt(POB, {}, known), false],
    [
      'also when only its place on the map is known',
      jobAt(ARRIVED),
      jobAt(POB, {}, { ...known, postcode: '' }),
      true,
    ],
    ['not when it is a queue', jobAt(ARRIVED), jobAt(POB, {}, { queue: { id: 3 } }), false],
  ])('comes up %s', (_, last, next, isAsked) => {
    expect(shouldPromptForDestinationFromUpdate(last, next)).toBe(isAsked);
  });
});
