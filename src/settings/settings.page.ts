/*
 * Shows the driver's settings and writes changes back to where they are kept. The fleet's part is
 * read as a whole on entering and held in the properties signal; the phone's part comes from the
 * device store as signals, and its handlers write to that store. Automatic acceptance is the one
 * fleet setting changed right here: it is shown at once, sent, and taken back if refused. Handlers
 * that can end with another value than the driver chose also set the switch itself.
 */
import { Component, computed, ErrorHandler, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { forkJoin, Subscription } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceDetailsService } from '../app/device/device-details.service';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { Environment } from '../app/state/environment';
import type { HandledError } from '../backoffice/errors';
import { NavigationApp } from '../jobcard/model/navigation-app';
import { JobProgression } from '../jobs/model/job-record';
import { LoggingService } from '../logging/logging.service';
import { OpenMapService } from '../navigation/open-map.service';
import { SpeechInput } from '../platform/speech-input';
import { DriverPropertiesService } from '../signon/driver-properties.service';
import type { DriverProperties } from '../signon/model/driver-properties';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { firstValue } from '../ui/streams';
import { nightModeTexts } from './night-mode-texts';
import { NightModeService } from './night-mode.service';
import { listLines, PlatformDirective } from './platform.directive';

/** What the driver can set: at the fleet, and on this phone. */
@Component({
  selector: 'app-settings',
  imports: [
    CommonHeaderComponent,
    ConstrainWidthDirective,
    IonButton,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    IonToggle,
    PlatformDirective,
    TranslatePipe,
  ],
  templateUrl: './settings.page.html',
  styleUrl: './settings.page.css',
})
export class SettingsPage implements ViewWillEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('SettingsPage');
  private readonly errors = inject(ErrorHandler);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly driverProperties = inject(DriverPropertiesService);
  private readonly nightMode = inject(NightModeService);
  private readonly maps = inject(OpenMapService);
  private readonly speechInput = inject(SpeechInput);
  private readonly deviceDetails = inject(DeviceDetailsService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly navigation = inject(NavController);
  private readonly translate = inject(TranslateService);
  private readonly driverConfig = toSignal(inject(AppStateService).driverConfig);
  private readonly storedPassword = toSignal(this.deviceStore.storedPassword);
  private reading?: Subscription;
  /**
   * Set while the way back to the job is under way, so that a second tap does not navigate twice.
   */
  private isMidNav = false;

  protected readonly AppRoute = AppRoute;
  protected readonly lines = listLines;
  /**
   * Decides only about the entry on this page. The route has a guard of its own, since it can be
   * reached by its address too.
   */
  protected readonly isDeveloperOptionsAvailable = !Environment.production;

  protected readonly activeJob = toSignal(this.deviceStore.activeJob);
  protected readonly preferences = toSignal(this.deviceStore.devicePreferences);
  /** What the fleet keeps. A part that is missing is not offered to this driver. */
  protected readonly properties = signal<DriverProperties>({});
  private readonly isSettingAutoAccept = signal(false);
  /**
   * Closed to the driver while a change is on its way. A second one started meanwhile would take
   * the unconfirmed value as the one to go back to.
   */
  protected readonly canSetAutoAcceptMode = computed(
    () => !!this.properties().autoAccept && !this.isSettingAutoAccept(),
  );

  /** The fleet may leave it to the driver. What is on, the driver can always turn off. */
  protected readonly canSetSpeakSettings = computed(() => !!this.driverConfig()?.canSetSpeechSettings);
  protected readonly speakTextEnabled = computed(() => !!this.preferences()?.textToSpeechEnabled);
  protected readonly speakNotesEnabled = computed(() => !!this.preferences()?.notesToSpeechEnabled);
  /**
   * Dictated replies count only while texts are spoken, whatever is stored for them.
   */
  protected readonly autoDictationReply = computed(
    () => this.speakTextEnabled() && !!this.preferences()?.autoDictationReply,
  );
  /**
   * Stays false until the phone has answered, and also when asking fails.
   */
  protected readonly isSpeechRecognitionAvailable = signal(false);

  protected readonly hasAStoredPwd = computed(() => !!this.storedPassword());
  protected readonly navigationApp = signal('');
  protected readonly appVersion = signal('');

  protected get nightModeTranslatableValue(): string {
    return nightModeTexts[this.nightMode.currentStyle];
  }

  /**
   * Ionic keeps a page alive underneath the one opened from it, so this runs again on coming back
   * and picks up what was changed there. Reading in the constructor would happen just once.
   */
  ionViewWillEnter(): void {
    const { goingHome, autoBid, autoAccept } = this.driverProperties;
    this.reading?.unsubscribe();
    // Sets the properties once, when all three streams have completed. If one fails, none of the
    // new values is taken and those already shown stay.
    this.reading = forkJoin({ goingHome, autoBid, autoAccept }).subscribe({
      next: (properties) => this.properties.set(properties),
      error: (error: unknown) => this.errors.handleError(error),
    });
    // Three readings that wait neither for each other nor for the fleet, so a failure in one
    // leaves the others to be shown.
    this.show(this.navigationApp, this.readNavigationApp());
    this.show(this.isSpeechRecognitionAvailable, this.speechInput.isAvailable());
    this.show(this.appVersion, this.deviceDetails.appVersionNumber);
  }

  ionViewWillLeave(): void {
    // A late answer would otherwise still change the page, or report an error, after the driver
    // has left it. The readings begun through show() are promises and run on.
    this.reading?.unsubscribe();
  }

  protected open(page: AppRoute): void {
    void this.navigation.navigateForward(page);
  }

  protected onPlayAlertOnCurrentQueueChangeEnabled(isOn: boolean): void {
    this.deviceStore.setDevicePreferences({ playAlertOnCurrentQueueChangeEnabled: isOn });
  }

  protected onPlayAlertOnNewBiddableJobAvailablityEnabled(isOn: boolean): void {
    this.deviceStore.setDevicePreferences({ playAlertOnNewBiddableJobAvailablityEnabled: isOn });
  }

  protected onSpeakTextChanged(isOn: boolean): void {
    // Turning speech off turns dictated replies off in the same write. Turning it on does not
    // bring them back: the signal is read before the write, when speech is still off, and so gives
    // false.
    const autoDictationReply = isOn && this.autoDictationReply();
    this.deviceStore.setDevicePreferences({ textToSpeechEnabled: isOn, autoDictationReply });
  }

  protected onSpeakNotesChanged(isOn: boolean): void {
    this.deviceStore.setDevicePreferences({ notesToSpeechEnabled: isOn });
  }

  /** Needs the microphone, which the driver may refuse: then the switch goes back by itself. */
  protected async onAutoDictationReplyChange(isOn: boolean, toggle: { checked: boolean }): Promise<void> {
    // Turning off asks the phone nothing, and an error while asking counts as a refusal.
    const isAllowed = isOn && (await this.speechInput.isAllowed().catch(() => false));
    // What is spoken may have been turned off while the phone asked.
    const autoDictationReply = isAllowed && this.speakTextEnabled();
    this.deviceStore.setDevicePreferences({ autoDictationReply });
    // After a refusal the stored value is false as before, so the view has no change to draw and
    // would leave the switch on.
    toggle.checked = autoDictationReply;
  }

  protected async onAutoAcceptChanged(isOn: boolean, toggle: { checked: boolean }): Promise<void> {
    // Handles a refusal itself. When it returns, properties holds the new value or the one from
    // before, and the switch takes whichever it is.
    await this.setAutoAccept(isOn);
    // The view has not seen a change that failed at once.
    toggle.checked = !!this.properties().autoAccept?.isActive;
  }

  protected async onClearStoredPwd(): Promise<void> {
    const isSure = await this.alerts.confirm({
      message: 'settings.settingPreferences.clearStoredPwd.confirm',
      no: 'common.no',
      yes: 'common.yes',
      mustAnswer: true,
    });
    if (isSure) {
      this.deviceStore.setStoredPassword(null);
      // Or the next one that is changed or typed would be kept again.
      this.deviceStore.setRememberUserPassword(false);
    }
  }

  protected async onReturnToJob(): Promise<void> {
    if (this.isMidNav) {
      return;
    }
    // Read at the moment of the tap. Without a job, or with one that is done, there is nothing to
    // go back to, so it is logged and the page stays.
    const job = this.deviceStore.activeJob.value;
    if (!job || job.jobProgression === JobProgression.DONE) {
      this.logger.error('onReturnToJob', 'activeJob is EMPTY or in DONE state', job);
      return;
    }
    // The app leads back into a job by itself. Who needs this button has met a fault.
    this.logger.error('onReturnToJob', '"return to job" button clicked');
    this.isMidNav = true;
    await this.navigation
      .navigateForward(AppRoute.LoadingHold, { animated: false })
      .finally(() => (this.isMidNav = false));
  }

  private async setAutoAccept(isActive: boolean): Promise<void> {
    // Taken before the new value is shown, as this is what a refusal goes back to.
    const before = this.properties();
    this.isSettingAutoAccept.set(true);
    this.properties.set({ ...before, autoAccept: { isActive } });
    try {
      await firstValue(this.driverProperties.setAutoAccept(isActive));
    } catch (error) {
      // Puts back this one part only. The driver may have left and come back during the request,
      // and the other settings read since then must not be overwritten with those in before.
      this.properties.update((properties) => ({ ...properties, autoAccept: before.autoAccept }));
      const { translatableMessage } = error as Partial<HandledError>;
      // An error without a message of its own gets the general text. The alert is not awaited, so
      // the switch is free again without waiting for the driver to close it.
      void this.alerts.show({
        message: translatableMessage ? { text: await firstValue(translatableMessage) } : 'error.generic',
        closesOnJobOffer: true,
      });
    } finally {
      this.isSettingAutoAccept.set(false);
    }
  }

  private async readNavigationApp(): Promise<string> {
    const choice = await this.maps.getMapChoice();
    // Three cases: nothing chosen yet, to be asked each time, or an app that is shown by its name.
    // The first two are translated at this moment, and again when the page is next entered.
    return !choice
      ? (this.translate.instant('openMap.choiceExtras.none') as string)
      : choice === NavigationApp.ALWAYS_ASK
        ? (this.translate.instant('openMap.choiceExtras.alwaysAsk') as string)
        : this.maps.getNavigationAppName(choice);
  }

  /**
   * Puts the result of a reading into a signal when it comes. On an error the signal keeps its
   * earlier value and the error handler is told.
   */
  private show<T>(place: { set(value: T): void }, reading: Promise<T>): void {
    reading.then(
      (value) => place.set(value),
      (error: unknown) => this.errors.handleError(error),
    );
  }
}
