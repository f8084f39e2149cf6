import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, combineLatest, filter, switchMap } from 'rxjs';

import type { AlertText } from '../app/alerts/alert-texts.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { AppStateService } from '../app/state/app-state.service';
import { LoggingService } from '../logging/logging.service';
import { AppInfo } from '../platform/app-info';
import { LocationDiagnostics } from '../platform/location-diagnostics';
import { Platform } from '../platform/platform';
import { AlarmMessageService } from '../signon/alarm-message.service';
import { ObservableValue } from '../ui/streams';
import { LocationDisclosureService } from './location-disclosure.service';

/** What support and the control centre read. From Android 12 on, the way to the right setting is longer. */
const problems = {
  permission: {
    log: 'locationPermissions.invalidSettingLogMsg',
    alarm: 'locationPermissions.invalidSettingAlert',
  },
  permissionFrom12: {
    log: 'locationPermissions.api31PlusInvalidSettingLogMsg',
    alarm: 'locationPermissions.api31PlusInvalidSettingAlert',
  },
  accuracy: {
    log: 'locationPermissions.invalidSettingLocAccuracyLogMsg',
    alarm: 'locationPermissions.invalidSettingLocAccuracyAlert',
  },
};

/** What the driver lets the app know of the position. */
interface LocationAccess {
  /** By the phone's own name. */
  readonly state: string;
  readonly isGranted: boolean;
  readonly isAccurate: boolean;
}

/** The work needs the position at all times, and exactly: watches whether the driver lets the app know it. */
@Injectable({ providedIn: 'root' })
export class LocationPermissionService {
  private readonly logger = inject(LoggingService).getLogger('LocationPermissionService');
  private readonly appState = inject(AppStateService);
  private readonly appBackground = inject(AppBackgroundCoreService);
  private readonly platform = inject(Platform);
  private readonly diagnostics = inject(LocationDiagnostics);
  private readonly appInfo = inject(AppInfo);
  private readonly disclosure = inject(LocationDisclosureService);
  private readonly alarm = inject(AlarmMessageService);
  private readonly translate = inject(TranslateService);

  private readonly isPermissionValid = new BehaviorSubject(true);
  private readonly isAccuracyValid = new BehaviorSubject(true);

  /** Both as they were when the driver last logged in or came back to the app. */
  readonly hasValidLocationPermission: ObservableValue<boolean> = this.isPermissionValid;
  readonly hasValidLocationAccuracy: ObservableValue<boolean> = this.isAccuracyValid;

  onReady(): void {
    if (!this.platform.isDevice) {
      return;
    }
    if (this.platform.isAndroid) {
      void this.disclosure.guideDriver();
    }
    const { isLoggedOn, isSignedOn } = this.appState;
    const isOnScreen = this.appBackground.inBackground.pipe(filter((inBackground) => inBackground !== true));
    combineLatest([isLoggedOn.pipe(filter(Boolean)), isOnScreen])
      .pipe(switchMap(() => this.readAccess()))
      .subscribe((access) => this.show(access));
    isSignedOn
      .pipe(
        filter(Boolean),
        switchMap(() => this.readAccess()),
      )
      .subscribe((access) => void this.reportToControl(access));
  }

  setHasValidLocationPermission(isValid: boolean): void {
    this.isPermissionValid.next(isValid);
  }

  setHasValidLocationAccuracy(isValid: boolean): void {
    this.isAccuracyValid.next(isValid);
  }

  /** Tells the driver how to let the app know the position at all times. */
  getInvalidLocPermErrDesc(): AlertText {
    const grantedState = this.nameOf(this.diagnostics.grantedState);
    return { key: 'locationPermissions.backgroundGpsDisclosure', params: { grantedState } };
  }

  /** Tells the driver how to let the app know the position exactly. */
  getInvalidApi31PlusLocPermErrDesc(): AlertText {
    return 'locationPermissions.api31PlusBackgroundGpsDisclosure';
  }

  private async readAccess(): Promise<LocationAccess> {
    const state = await this.diagnostics.permissionState();
    return {
      state,
      isGranted: state === this.diagnostics.grantedState,
      isAccurate: await this.diagnostics.isAccuracyFull(),
    };
  }

  private show({ isGranted, isAccurate }: LocationAccess): void {
    this.isPermissionValid.next(isGranted);
    this.isAccuracyValid.next(isAccurate);
    if (this.platform.isAndroid && isGranted && isAccurate) {
      this.disclosure.finish();
    }
  }

  private async reportToControl({ state, isGranted, isAccurate }: LocationAccess): Promise<void> {
    if (isGranted && isAccurate) {
      return;
    }
    const canChooseAccuracy = (await this.appInfo.systemVersion()) >= 12;
    const permission = canChooseAccuracy ? problems.permissionFrom12 : problems.permission;
    const problem = isGranted ? problems.accuracy : permission;
    const states = {
      grantedState: this.nameOf(this.diagnostics.grantedState),
      currentState: this.nameOf(state),
    };
    this.logger.info('reportToControl', this.translate.instant(problem.log, states));
    await this.alarm.send(this.translate.instant(problem.alarm, states) as string);
  }

  /** What the driver finds a state called in the phone's settings. */
  private nameOf(state: string): string {
    const phone = this.platform.isIos ? 'ios' : 'android';
    const key = `locationPermissions.states.${phone}.${state}`;
    return this.translate.instant(key) as string;
  }
}
