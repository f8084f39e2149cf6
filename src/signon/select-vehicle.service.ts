import { inject, Injectable } from '@angular/core';
import { Observable, of, switchMap } from 'rxjs';

import { ModalController } from '../app/alerts/modal-controller';
import { DriverVehiclesService } from './driver-vehicles.service';
import { DriverVehicle } from './model/driver-vehicle';

/** Finds out which vehicle the driver means. */
@Injectable({ providedIn: 'root' })
export class SelectVehicleService {
  private readonly driverVehicles = inject(DriverVehiclesService);
  private readonly modals = inject(ModalController);

  /** The only one there is, or the driver's choice; null when the fleet allows none. */
  select(): Observable<DriverVehicle | null> {
    return this.driverVehicles
      .getDriverVehicles()
      .pipe(switchMap((vehicles) => (vehicles.length > 1 ? this.choose(vehicles) : of(vehicles[0] ?? null))));
  }

  /** Opens the list, and closes it for whoever no longer waits for the choice. */
  private choose(vehicles: readonly DriverVehicle[]): Observable<DriverVehicle> {
    return new Observable((subscriber) => {
      const opened = this.open(vehicles);
      opened
        .then((list) => list.onDidDismiss<DriverVehicle>())
        .then(
          ({ data }) => {
            if (data) {
              subscriber.next(data);
            }
            subscriber.complete();
          },
          (error: unknown) => subscriber.error(error),
        );
      return () => void opened.then((list) => list.dismiss());
    });
  }

  private async open(vehicles: readonly DriverVehicle[]): Promise<HTMLIonModalElement> {
    const { VehiclesControlPageComponent } = await import('./vehicles-control.page');
    const list = await this.modals.create({
      component: VehiclesControlPageComponent,
      componentProps: { vehicles },
      backdropDismiss: false,
    });
    await list.present();
    return list;
  }
}
