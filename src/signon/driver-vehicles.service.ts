import { inject, Injectable } from '@angular/core';
import { combineLatest, distinctUntilChanged, map, Observable } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { recordOf, withRecord } from '../app/state/per-driver-and-fleet';
import { LastVehicle } from '../app/state/stored-records';
import { DriverManagementService, DriverManagementVerb } from '../backoffice/driver-management.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import { DriverVehicle } from './model/driver-vehicle';

/** The vehicles that the driver may drive for the fleet, and the one that the driver last drove. */
@Injectable({ providedIn: 'root' })
export class DriverVehiclesService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly driverPortal = inject(DriverPortalService);
  private readonly driverManagement = inject(DriverManagementService);

  /** Null when this phone remembers none for this driver and fleet. */
  readonly lastVehicle: Observable<LastVehicle | null> = combineLatest([
    this.appState.session,
    this.deviceStore.user,
    this.deviceStore.vehicleUsers,
  ]).pipe(
    map(([, , vehicles]) => recordOf(vehicles, this.appState.driverAndFleet)),
    distinctUntilChanged(),
  );

  /** Asks the fleet anew. A phone that is locked to one vehicle offers no other. */
  getDriverVehicles(): Observable<readonly DriverVehicle[]> {
    return this.driverPortal
      .post<{
        availableVehicles?: readonly DriverVehicle[] | null;
      }>(DriverPortalVerb.GET_DRIVER_VEHICLES, { returnActiveTaxis: true })
      .pipe(
        map(({ availableVehicles }) => {
          const lockedTo = this.lockedVehicleId;
          // One without a plate could not be told from the others, nor to the dispatch server.
          const vehicles = (availableVehicles ?? []).filter(({ registration }) => registration);
          return lockedTo ? vehicles.filter(({ vehicleID }) => vehicleID === lockedTo) : vehicles;
        }),
      );
  }

  /** The one vehicle that this phone may sign on with, if it is locked to one. */
  get lockedVehicleId(): number | undefined {
    const lockdown = this.deviceStore.lockdownDetails.value;
    return (lockdown?.fleetID && lockdown.vehicleID) || undefined;
  }

  setLastVehicle({ vehicleID, registration }: LastVehicle): void {
    const owner = this.appState.driverAndFleet;
    if (owner) {
      const all = this.deviceStore.vehicleUsers.value;
      this.deviceStore.setVehicleUsers(withRecord(all, owner, { vehicleID, registration }));
    }
  }

  /** Tells the fleet's back office to whose jobs and messages the driver belongs from now on. */
  setDespatchGroup(despatchGroupID: number | undefined): Observable<unknown> {
    return this.driverManagement.post(DriverManagementVerb.SET_DESPATCH_GROUP, { despatchGroupID });
  }
}
