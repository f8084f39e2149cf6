import { inject, Injectable } from '@angular/core';
import { defer, distinctUntilChanged, EMPTY, filter, map, of, switchMap } from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { BluetoothPermissionService } from '../app/device/bluetooth-permission.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FlagDownService } from '../jobs/flag-down.service';
import { BoxEvent, OndrelBluetoothService } from '../platform/ondrel-bluetooth.service';

/** The only kind of box there is, by the name that it bears on the air. */
const meterType = 'KELVO';
const connectTimeout = 5000;

/** Lets the driver work the meter box in the car in place of the app: it starts a street hire, and ends a ride. */
@Injectable({ providedIn: 'root' })
export class BluetoothMeterService {
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly permissions = inject(BluetoothPermissionService);
  private readonly bluetooth = inject(OndrelBluetoothService);
  private readonly flagDown = inject(FlagDownService);
  private readonly errors = inject(ErrorAlertController);

  onReady(): void {
    // Whether the car has a box is said by the settings of the shift, which come after the sign-on.
    const hasBox = this.appState.driverConfig.pipe(
      map((config) => !!config?.hasSimpleTaximeter),
      distinctUntilChanged(),
    );
    const connection = defer(() => this.permissions.hasRequiredPermissions()).pipe(
      filter(Boolean),
      switchMap(() => this.bluetooth.connect(meterType, connectTimeout)),
    );
    this.appState.isSignedOn
      .pipe(
        switchMap((isSignedOn) => (isSignedOn ? hasBox : of(false))),
        switchMap((isThere) => (isThere ? connection : EMPTY)),
      )
      .subscribe((event) => this.onEvent(event));
  }

  private onEvent({ result }: BoxEvent): void {
    if (result === 'ERROR') {
      void this.errors.showToast(ErrorCode.KELVO_BT_ERROR);
    } else if (result === '0' && !this.deviceStore.activeJob.value) {
      void this.flagDown.sendFlagDown();
    } else if (result === '0' || result === '1') {
      this.appState.setShouldAdvanceJobStateFromKelvoBox(true);
    }
  }
}
