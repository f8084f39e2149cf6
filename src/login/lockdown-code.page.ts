import { Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Observable, tap } from 'rxjs';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { FormPageBase } from '../app/forms/form-page-base';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import type { LockdownDetails } from '../app/state/stored-records';
import { DriverManagementService, DriverManagementVerb } from '../backoffice/driver-management.service';
import { mapHandledError } from '../backoffice/map-handled-error';
import { FormFieldComponent } from '../ui/form-field.component';

/** Locks a phone that stays in its vehicle to that vehicle and its fleet, until the app is installed again. */
@Component({
  selector: 'app-lockdown-code',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  templateUrl: './lockdown-code.page.html',
  styleUrls: ['../app/forms/form-page.css', '../ui/hint.css'],
})
export class LockdownCodePage extends FormPageBase {
  override readonly form = new FormGroup({
    lockdownCode: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, Validators.pattern(/^[A-Za-z0-9]{12}$/)],
    }),
  });

  private readonly driverManagement = inject(DriverManagementService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly navigation = inject(NavController);

  protected readonly loginRoute = AppRoute.Login;

  onConfirmTapped(): Promise<void> {
    return this.onConfirm(() => this.lockDown().pipe(mapHandledError()), {
      loadingMsg: 'lockdown.sendingCodeLoader',
      onSuccess: () => void this.navigation.navigateBack(AppRoute.Login),
    });
  }

  private lockDown(): Observable<unknown> {
    const lockDownCode = this.form.getRawValue().lockdownCode.toUpperCase();
    return this.driverManagement.post<LockdownDetails>(DriverManagementVerb.LOCKDOWN, { lockDownCode }).pipe(
      tap(({ fleetID, fleetName, vehicleID }) => {
        this.deviceStore.setLockdownDetails({ fleetID, fleetName, vehicleID });
        // The next driver of a shared phone must not find a password.
        this.deviceStore.setStoredPassword(null);
        this.deviceStore.setRememberUserPassword(false);
      }),
    );
  }
}
