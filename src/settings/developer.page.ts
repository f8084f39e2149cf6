/*
 * Shows the rows of developerOptionRows with their current values and stores a change as soon as
 * it is made. No value is copied here: valueOf and canSet read the preferences signal and so
 * follow what the store emits. A second path clears stored data: presentClearOptions opens a
 * sheet, waits for the chosen options and has fulfilClearSelections run the matching entry of
 * selectionMap for each.
 */
import { Component, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { SheetPresenterService } from '../app/alerts/sheet-presenter.service';
import { DeviceDetailsService } from '../app/device/device-details.service';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { NpsSurveyService } from '../app/survey/nps-survey.service';
import { Platform } from '../platform/platform';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { CacheOptionsComponent } from './cache-options.component';
import { FontSizeService } from './font-size.service';
import { CacheOption } from './model/cache-option';
import { acceptedNumber, DeveloperOption, developerOptionRows, shownValue } from './developer-option-rows';
import { NightModeService } from './night-mode.service';

/** For who tests the app: what differs from a driver's day, and forgetting what the phone keeps. */
@Component({
  selector: 'app-developer',
  imports: [
    CommonHeaderComponent,
    ConstrainWidthDirective,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    IonToggle,
    TranslatePipe,
  ],
  templateUrl: './developer.page.html',
  styleUrl: './developer.page.css',
})
export class DeveloperPage {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly surveys = inject(NpsSurveyService);
  private readonly sheets = inject(SheetPresenterService);
  private readonly nightMode = inject(NightModeService);
  private readonly fontSizes = inject(FontSizeService);

  protected readonly settings = AppRoute.Settings;
  protected readonly rows = developerOptionRows;
  protected readonly deviceId = toSignal(this.deviceStore.deviceId);
  protected readonly appVersion = signal('');
  /**
   * With requireSync, toSignal throws if the store does not emit on subscription. In return the
   * signal is never undefined, and null is left to mean that nothing is stored.
   */
  private readonly devicePreferences = toSignal(this.deviceStore.devicePreferences, { requireSync: true });
  private readonly canSetMaps = inject(Platform).isDevice;

  /**
   * The Record type demands an action for every CacheOption, so a new option without one does not
   * compile.
   */
  private readonly selectionMap: Readonly<Record<CacheOption, () => void>> = {
    [CacheOption.USER]: () => this.deviceStore.clearUser(),
    [CacheOption.ACTIVE_JOB]: () => {
      this.deviceStore.clearActiveJob();
      this.deviceStore.clearPreviousJob();
    },
    // The store has to be emptied first. FontSizeService.onReady reads it again, and with the old
    // preferences still there it would apply the old size and store it anew. With null it takes
    // the size off the root element and goes back to NORMAL.
    [CacheOption.DEVICE_PREFERENCES]: () => {
      this.deviceStore.setDevicePreferences(null);
      void this.nightMode.onReady();
      void this.fontSizes.onReady();
    },
    [CacheOption.CHAT_MESSAGES]: () => this.deviceStore.clearChatMessages(),
    [CacheOption.REGISTER_STAGE]: () => this.deviceStore.clearRegisterStage(),
    [CacheOption.SIN_BIN_USERS]: () => {
      this.deviceStore.setSinBinUsers(null);
      this.deviceStore.setRejectCountUsers(null);
    },
    [CacheOption.VEHICLE_USERS]: () => this.deviceStore.setVehicleUsers(null),
    [CacheOption.LOCKDOWN_DETAILS]: () => this.deviceStore.setLockdownDetails(null),
  };

  constructor() {
    // The version comes as a promise; until it resolves, appVersion is the empty string it began
    // with.
    void inject(DeviceDetailsService).appVersionNumber.then((version) => this.appVersion.set(version));
  }

  protected valueOf(option: DeveloperOption): boolean | number {
    return shownValue(option, this.devicePreferences(), this.canSetMaps);
  }

  /**
   * Rows that are not for maps can always be set. Map rows need a device, and isMapRoutingEnabled
   * also needs maps to be on. The isMapsEnabled row is exempt from that last rule, or maps could
   * not be switched on again once they were off. Without stored preferences maps count as on,
   * which on a device agrees with shownValue.
   */
  protected canSet({ field, isForMaps }: DeveloperOption): boolean {
    const areMapsOn = this.devicePreferences()?.isMapsEnabled ?? true;
    return !isForMaps || (this.canSetMaps && (field === 'isMapsEnabled' || areMapsOn));
  }

  protected onSwitched({ field }: DeveloperOption, isOn: boolean): void {
    this.deviceStore.setDevicePreferences({ [field]: isOn });
    // A survey time set while pacing was on would otherwise stay in the store after pacing is
    // switched off.
    if (field === 'enableNpsSurveyFormPacing' && !isOn) {
      // Without pacing, that is now.
      this.deviceStore.setNextNpsSurveyTime(this.surveys.genNextDisplaySurveyTime());
    }
  }

  /**
   * The text goes through acceptedNumber before it is stored. For foregroundGpsFreq with the range
   * [1, 60], "90" becomes 60, and an emptied field becomes 1, because Number('') is 0 and is
   * raised to the least.
   */
  protected onTyped({ field, range }: DeveloperOption, { target }: Event): void {
    this.deviceStore.setDevicePreferences({
      [field]: acceptedNumber((target as HTMLInputElement).value, range),
    });
  }

  protected async presentClearOptions(): Promise<void> {
    const sheet = await this.sheets.present(CacheOptionsComponent);
    const { data } = await sheet.onWillDismiss<CacheOption[]>();
    this.fulfilClearSelections(data);
  }

  /**
   * A sheet that closes without data gives undefined, which falls back to the empty list, so
   * nothing is cleared. Otherwise the actions run in the order of the list.
   */
  protected fulfilClearSelections(options: readonly CacheOption[] = []): void {
    for (const option of options) {
      this.selectionMap[option]();
    }
  }
}
