/*
 * Shows and stores how the drawer at the foot of the job's page starts: open or closed, and locked
 * in place or not. Both values are read from the device preferences through one signal, and the
 * setters write to the same store and keep no copy here. A change therefore reaches the page again
 * when the store emits it.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { TrayPictureComponent } from './tray-picture.component';

/** How the tray at the foot of the job's page starts. */
@Component({
  selector: 'app-default-on-job-layout',
  imports: [
    CommonHeaderComponent,
    ConstrainWidthDirective,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonToggle,
    TranslatePipe,
    TrayPictureComponent,
  ],
  templateUrl: './default-on-job-layout.page.html',
  styleUrl: './default-on-job-layout.page.css',
})
export class DefaultOnJobLayoutPage {
  private readonly deviceStore = inject(DeviceStoreService);
  /**
   * Undefined until the store emits, and null while no preferences are stored. The computed values
   * below compare with false for that reason: undefined !== false gives true, so a missing value
   * reads as on, where a plain truth test would read it as off.
   */
  private readonly preferences = toSignal(this.deviceStore.devicePreferences);

  protected readonly settings = AppRoute.Settings;
  /** Both are on until the driver has turned them off. */
  protected readonly shouldStartBottomDrawerOpen = computed(
    () => this.preferences()?.shouldStartBottomDrawerOpen !== false,
  );
  protected readonly lockBottomDrawerInPlace = computed(
    () => this.preferences()?.lockBottomDrawerInPlace !== false,
  );

  /**
   * One entry for each way to start; isOpen is a boolean like shouldStartBottomDrawerOpen, so the
   * two can be compared directly.
   */
  protected readonly layouts = [
    { isOpen: true, caption: 'settings.defaultOnJobLayout.open' },
    { isOpen: false, caption: 'settings.defaultOnJobLayout.closed' },
  ];

  protected setShouldStartBottomDrawerOpen(shouldStartBottomDrawerOpen: boolean): void {
    this.deviceStore.setDevicePreferences({ shouldStartBottomDrawerOpen });
  }

  protected setlockBottomDrawerInPlace(lockBottomDrawerInPlace: boolean): void {
    this.deviceStore.setDevicePreferences({ lockBottomDrawerInPlace });
  }
}
