/*
 * Maps each id of the action button to its work, most of which other services do; signing on and
 * off are handled here because they ask, warn and recover. Signing on checks the position, sets
 * the driver's status, sends the request and then tells a failure, which may lead to another
 * attempt. The pending attempt is kept in a field, so that there is one at a time. Signing off
 * asks first and then either logs out or only ends the shift, depending on the lockdown details.
 */
import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';

import { AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { AlertText, AlertTexts } from '../../app/alerts/alert-texts.service';
import { ErrorAlertController } from '../../app/alerts/error-alert.controller';
import { AppRoute } from '../../app/routing/app-route';
import { AppStateService } from '../../app/state/app-state.service';
import { DeviceStoreService } from '../../app/state/device-store.service';
import { hasNoAnswer } from '../../backoffice/errors';
import { BreakModalController } from '../../breaks/break-modal.controller';
import { BreakService } from '../../breaks/break.service';
import { ShortBreakService } from '../../breaks/short-break.service';
import { FlagDownService } from '../../jobs/flag-down.service';
import { LocationProvider } from '../../location/location-provider';
import { LoggingService } from '../../logging/logging.service';
import { LoginService } from '../../login/login.service';
import { GoingHomeService } from '../../signon/going-home.service';
import { HomeTimeModalController } from '../../signon/home-time-modal.controller';
import { SignOnHandler } from '../../signon/sign-on-handler';
import { SinBinService } from '../../sinbin/sin-bin.service';
import { SosService } from '../../sos/sos.service';
import { firstValue } from '../../ui/streams';
import { ActionButtonId } from './action-button-id';

/** How long the phone may take to say whether it makes up its position, in milliseconds. */
const mockCheckTimeout = 1000;

/** Does what the driver has tapped on the home page. */
@Injectable({ providedIn: 'root' })
export class ActionButtonService {
  private readonly logger = inject(LoggingService).getLogger('ActionButtonService');
  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly signOnHandler = inject(SignOnHandler);
  private readonly loginService = inject(LoginService);
  private readonly location = inject(LocationProvider);
  private readonly sinBin = inject(SinBinService);
  private readonly breaks = inject(BreakService);
  private readonly shortBreaks = inject(ShortBreakService);
  private readonly breakModal = inject(BreakModalController);
  private readonly flagDown = inject(FlagDownService);
  private readonly goingHome = inject(GoingHomeService);
  private readonly homeTimeModal = inject(HomeTimeModalController);
  private readonly navigation = inject(NavController);
  private readonly sos = inject(SosService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly texts = inject(AlertTexts);
  private readonly errors = inject(ErrorAlertController);

  /**
   * The Record type demands an entry for every id, so a new one without an action does not
   * compile. The arrow functions put off the work, and the reading of any setting, until the tap.
   */
  private readonly actions: Readonly<Record<ActionButtonId, () => unknown>> = {
    // A second tap during an attempt gets the same promise and starts nothing. Clearing the field
    // in finally, after success or failure, lets the next tap begin afresh.
    [ActionButtonId.SIGN_ON]: () =>
      (this.signingOn ??= this.signOn().finally(() => (this.signingOn = undefined))),
    [ActionButtonId.SIGN_OFF]: () => this.signOff(),
    [ActionButtonId.BREAK]: () =>
      this.shortBreaks.isShortBreakEnabled ? this.breakModal.present() : this.breaks.takeRegularBreak(),
    [ActionButtonId.BOOK_ON]: () => this.breaks.returnFromBreak(),
    [ActionButtonId.FLAG_DOWN]: () => this.flagDown.sendFlagDown(),
    [ActionButtonId.HOME_TIME]: () => this.homeTimeModal.present(),
    [ActionButtonId.CLEAR_HOME_TIME]: () => this.goingHome.clearGoingHomeTime(),
    [ActionButtonId.BOOK_RETURN]: () => this.navigation.navigateForward(AppRoute.HomeBookReturn),
    [ActionButtonId.SOS]: () => this.sos.onSosButtonTapped(),
    // The same call as for SOS; in this feature the two differ only in icon and label, which
    // stackButtons picks.
    [ActionButtonId.REQUEST_TO_TALK]: () => this.sos.onSosButtonTapped(),
  };
  private signingOn?: Promise<void>;

  async run(id: ActionButtonId): Promise<void> {
    // Awaiting works for promises and plain values alike, so an action may return either.
    await this.actions[id]();
  }

  private async signOn(): Promise<void> {
    // Comes before the status is touched, so a refused attempt leaves it as it was.
    if (await this.isPositionMadeUp()) {
      const text = this.texts.plain('error.mockGPSSignOnError') + this.texts.plain('error.mockGPSSuffix');
      await this.alerts.show({ header: 'error.websocket.signOnWarning', message: { text } });
      return;
    }
    // stackButtons reads this flag to choose between a break and the return from one. For a driver
    // in the sin bin it is set to false, so the menu offers the return, not a break, once the sin
    // bin is over and nothing else has changed the flag.
    this.appState.setDriverStatus({ wantsBookingOn: !this.sinBin.getCurrUserInSinBin() });
    try {
      const { message } = await firstValue(this.signOnHandler.signOn(null));
      // A successful sign-on can still carry a message; it is shown as a warning, and the sign-on
      // stands.
      if (message) {
        await this.alerts.show({ header: 'error.websocket.signOnWarning', message: { text: message } });
      }
    } catch (error) {
      // Whoever has logged out meanwhile knows.
      if (this.appState.isLoggedOn.value) {
        await this.tellFailure(error);
      }
    }
  }

  private async tellFailure(error: unknown): Promise<void> {
    const header = 'error.websocket.signOnFailed';
    const message: AlertText = error instanceof Error ? { text: error.message } : 'error.generic';
    // Only an Error whose cause passes hasNoAnswer brings the offer to retry. Everything else,
    // including a thrown value that is not an Error, gets a plain alert.
    if (!(error instanceof Error && hasNoAnswer(error.cause))) {
      await this.alerts.show({ header, message });
    } else if (await this.alerts.confirm({ header, message, yes: 'common.retry' })) {
      // Calls signOn directly and not through run: signingOn still holds the outer attempt, which
      // is waiting for this one, so run would hand back that same promise and the two would wait
      // for each other for ever. The position is checked again on the way.
      await this.signOn();
    }
  }

  /**
   * The phone is asked only if the session enables the check; without a session the answer is
   * false at once, and no loading indicator appears.
   */
  private async isPositionMadeUp(): Promise<boolean> {
    return (
      !!this.appState.session.value?.mockGpsSignOffEnabled &&
      (await this.alerts.whileLoading(undefined, () => this.location.isMockGPSEnabled(mockCheckTimeout)))
    );
  }

  private async signOff(): Promise<void> {
    const isSure = await this.alerts.confirm({
      header: 'signOff.confirmation.header',
      message: 'signOff.confirmation.message',
    });
    if (!isSure) {
      return;
    }
    this.logger.info('signOff', 'signing off');
    // With a fleet in the lockdown details the whole login ends, and the sign-off below is
    // skipped.
    if (this.deviceStore.lockdownDetails.value?.fleetID) {
      // The next driver of a shared phone starts at the login.
      await this.loginService.logout(true);
      return;
    }
    try {
      await this.signOnHandler.signOff();
    } catch (error) {
      // The error stops here: it is logged, the driver sees a toast, and run still resolves.
      this.logger.warn('signOff', 'the server was not told', error);
      await this.errors.showToast();
    }
  }
}
