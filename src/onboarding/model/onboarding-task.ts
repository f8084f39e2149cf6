import type { OnboardingDriver } from './onboarding-driver';
import type { OnboardingVehicle } from './onboarding-vehicle';

export enum OnboardingTaskStatus {
  INCOMPLETE = 0,
  INPROGRESS = 1,
  COMPLETED = 2,
}

/** One thing that a new driver has to do before the fleet takes them on. */
export interface OnboardingTask {
  /** Names its page and its picture. */
  readonly id: string;
  /** The keys of its texts. */
  readonly title: string;
  readonly desc: string;
  /** In minutes. */
  readonly duration: number;
  readonly status: OnboardingTaskStatus;
  /** The keys of what the fleet still waits for. */
  readonly missing: readonly string[];
}

type Flags = Readonly<Partial<Record<string, boolean | null>>>;

const { INCOMPLETE, INPROGRESS, COMPLETED } = OnboardingTaskStatus;
const personalItems = ['dob', 'fullName', 'email', 'mugshot', 'homeAddress'];
const documentItems = ['vehicleDocs', 'licenceAuthority', 'driverDocs'];
const vehicleItems = ['make', 'model', 'colour'];

/** How far a driver has come with each task. */
export class OnboardingProgress {
  readonly personalDetails: OnboardingTaskStatus;
  readonly vehicleDetails: OnboardingTaskStatus;
  readonly billingInformation = INCOMPLETE;
  readonly documents: OnboardingTaskStatus;

  constructor({ onboarding, documentOwnerVehiclesEx }: OnboardingDriver) {
    if (!onboarding?.tasks) {
      throw new Error('The driver has no onboarding tasks');
    }
    this.personalDetails = statusOf(onboarding.tasks, personalItems);
    this.vehicleDetails = vehicleStatus(documentOwnerVehiclesEx ?? []);
    this.documents = statusOf(onboarding.tasks, documentItems);
  }
}

/** The one that is begun comes first, what is done comes last. */
export function onboardingTasks(driver: OnboardingDriver): OnboardingTask[] {
  const rank = { [INPROGRESS]: 0, [INCOMPLETE]: 1, [COMPLETED]: 2 };
  return tasksInOrder(driver).sort((one, other) => rank[one.status] - rank[other.status]);
}

/** In their own order; without a driver none is begun. */
export function tasksInOrder(driver: OnboardingDriver | null): OnboardingTask[] {
  const progress = driver && new OnboardingProgress(driver);
  const flags: Flags = driver?.onboarding?.tasks ?? {};
  const vehicle = driver?.documentOwnerVehiclesEx?.[0];
  return [
    task('0', 'personalDetails', progress?.personalDetails, missingOf(flags, personalItems)),
    task(
      '1',
      'vehicleDetails',
      progress?.vehicleDetails,
      missingOf(vehicle?.onboarding?.tasks ?? {}, vehicleItems),
    ),
    task('3', 'documents', progress?.documents, missingOf(flags, documentItems)),
  ];
}

function task(
  id: string,
  name: string,
  status: OnboardingTaskStatus = INCOMPLETE,
  missing: readonly string[] = [],
): OnboardingTask {
  return {
    id,
    title: `signup.onboarding.tasks.${name}`,
    desc: `signup.onboarding.tasks.descriptions.${name}`,
    duration: 2,
    status,
    missing: status === COMPLETED ? [] : missing,
  };
}

/** An item that the record leaves out does not count. */
function statusOf(flags: Flags, items: readonly string[]): OnboardingTaskStatus {
  const asked = items.map((item) => flags[item]).filter((flag) => flag !== undefined);
  return asked.every(Boolean) ? COMPLETED : asked.some(Boolean) ? INPROGRESS : INCOMPLETE;
}

function vehicleStatus(vehicles: readonly OnboardingVehicle[]): OnboardingTaskStatus {
  if (vehicles.length === 0) {
    return INCOMPLETE;
  }
  if (vehicles.every(({ onboarding }) => onboarding === undefined)) {
    return COMPLETED;
  }
  const given = vehicles.map(({ onboarding }) => {
    const flags: Flags = onboarding?.tasks ?? {};
    return vehicleItems.filter((item) => flags[item]).length;
  });
  return given.includes(vehicleItems.length) ? COMPLETED : given.some(Boolean) ? INPROGRESS : INCOMPLETE;
}

function missingOf(flags: Flags, items: readonly string[]): string[] {
  return items.filter((item) => flags[item] === false).map((item) => `signup.onboarding.items.${item}`);
}
