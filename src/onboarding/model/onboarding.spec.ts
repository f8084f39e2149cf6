import { documentSlots } from './document-slots';
import { dayOf, momentOf } from './onboarding-date';
import type { OnboardingDocument } from './onboarding-document';
import type { OnboardingDriver } from './onboarding-driver';
import { OnboardingProgress, onboardingTasks, OnboardingTaskStatus } from './onboarding-task';

const { INCOMPLETE, INPROGRESS, COMPLETED } = OnboardingTaskStatus;
const all = { dob: true, fullName: true, mugshot: true, homeAddress: true };
const driver = (
  tasks: object,
  documentOwnerVehiclesEx: OnboardingDriver['documentOwnerVehiclesEx'] = [],
): OnboardingDriver => ({ driverId: 1, onboarding: { tasks }, documentOwnerVehiclesEx });
const vehicle = (tasks?: object) => ({ VehicleId: 1, ...(tasks && { onboarding: { tasks } }) });

describe('the progress of a new driver', () => {
  it.each([
    [{ ...all, email: null }, INPROGRESS],
    [all, COMPLETED],
    [{}, COMPLETED],
    [{ dob: false, email: null }, INCOMPLETE],
  ])('with the personal details %o is %i', (tasks, status) =>
    expect(new OnboardingProgress(driver(tasks)).personalDetails).toBe(status),
  );

  it.each([
    [[], INCOMPLETE],
    [[vehicle()], COMPLETED],
    [[vehicle({ make: true, model: false })], INPROGRESS],
    [[vehicle({}), vehicle({ make: true, model: true, colour: true })], COMPLETED],
  ])('with the vehicles %j is %i', (vehicles, status) =>
    expect(new OnboardingProgress(driver({}, vehicles)).vehicleDetails).toBe(status),
  );

  it('puts what is begun first and what is done last, and tells what is missing', () => {
    const tasks = onboardingTasks(
      driver({ ...all, driverDocs: false }, [vehicle({ make: true, model: false })]),
    );
    expect(tasks.map(({ id, missing }) => [id, ...missing])).toEqual([
      ['1', 'signup.onboarding.items.model'],
      ['3', 'signup.onboarding.items.driverDocs'],
      ['0'],
    ]);
  });
});

it('puts each document into one slot, those of the fleet’s own kinds by their names', () => {
  const template = (type: string, name: string, docMandatory = true) => ({ type, name, docMandatory });
  const document = (documentID: number, type: string, name: string) =>
    ({ documentID, type, name }) as OnboardingDocument;
  const slots = documentSlots(
    [
      template('DOC_DRIVER_BADGE_NO', 'Badge'),
      template('DOC_DRIVER_BADGE_NO', 'Second badge'),
      template('DOC_DRIVER', 'Medical'),
      template('DOC_DRIVER', 'Test'),
      template('DOC_DRIVER_NI_NO', 'Insurance number', false),
    ],
    {
      currentDocs: [document(1, 'DOC_DRIVER_BADGE_NO', 'Old'), document(2, 'DOC_DRIVER', 'Test')],
      approvalDocs: [document(3, 'DOC_DRIVER_BADGE_NO', 'New')],
    },
  );
  expect(slots.map((slot) => slot.document?.documentID)).toEqual([3, 1, undefined, 2]);
});

it('keeps the day of a document that is replaced, in any zone', () => {
  const expiry = momentOf('2027-03-31', '', '23:59:59.999') as Date;
  expect(dayOf(expiry.toISOString())).toBe('2027-03-31');
  expect(dayOf('2027-03-31T23:59:00+11:00')).toBe('2027-03-31');
  expect([dayOf(undefined), dayOf('soon')]).toEqual(['', '']);
});
