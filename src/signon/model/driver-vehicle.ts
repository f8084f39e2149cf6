/** A vehicle that the fleet lets the driver drive. */
export interface DriverVehicle {
  readonly vehicleID: number;
  /** As it stands on the plate, with its spaces. */
  readonly registration: string;
  readonly make?: string;
  readonly model?: string;
  readonly despatchGroupID?: number;
}

/** Those whose plate contains what the driver typed; spaces and capitals don't count. */
export function matchingVehicles(
  vehicles: readonly DriverVehicle[],
  search: string,
): readonly DriverVehicle[] {
  const wanted = withoutSpaces(search);
  return vehicles.filter(({ registration }) => withoutSpaces(registration).includes(wanted));
}

function withoutSpaces(text: string): string {
  return text.replace(/\s/g, '').toUpperCase();
}
