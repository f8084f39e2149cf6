/*
 * Runs the menu of the action button: a single flag holds whether it is open, and its entries are
 * computed from the driver's config and status, the sin bin and the home time. The services'
 * streams are turned into signals, so a change in any of these rebuilds the entries through
 * stackButtons. Choosing an entry closes the menu and hands its id to ActionButtonService, which
 * does the work. New work and the Escape key close the menu too.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { IonBackdrop } from '@ionic/angular/ion-backdrop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';

import { AlertSoundService } from '../../app/device/alert-sound.service';
import { UnreadBadgeComponent } from '../../app/header/unread-badge.component';
import { AppStateService } from '../../app/state/app-state.service';
import { ChatMessagesNotificationComponent } from '../../chat/chat-messages-notification.component';
import { GoingHomeService } from '../../signon/going-home.service';
import { SinBinService } from '../../sinbin/sin-bin.service';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { ActionButtonId } from './action-button-id';
import { ActionButtonService } from './action-button.service';
import { stackButtons } from './stack-buttons';

// The LT format in homeTime comes from this plugin; plain dayjs would not expand it.
dayjs.extend(localizedFormat);

/** Taps that follow each other faster, in milliseconds, are one tap on a bumpy road. */
const slip = 400;

/** The driver's one control for the shift: starts it, and then holds everything else that can be done from home. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'action-button',
  imports: [
    ChatMessagesNotificationComponent,
    IonBackdrop,
    IonButton,
    IonSpinner,
    SvgIconComponent,
    TranslatePipe,
    UnreadBadgeComponent,
  ],
  templateUrl: './action-button.component.html',
  styleUrl: './action-button.component.css',
  host: { '(document:keydown.escape)': 'close()' },
})
export class ActionButtonComponent {
  private readonly appState = inject(AppStateService);
  private readonly actions = inject(ActionButtonService);
  private readonly sounds = inject(AlertSoundService);
  private readonly language = inject(TranslateService);

  /**
   * With requireSync the stream must emit as soon as it is subscribed to, or toSignal throws; in
   * return the signal has no undefined phase.
   */
  private readonly config = toSignal(this.appState.driverConfig, { requireSync: true });
  private readonly status = toSignal(this.appState.driverStatus, { requireSync: true });
  /**
   * Undefined until the first value; buttons reads it with a double negation, so undefined and
   * null both mean that the driver is not in the sin bin.
   */
  private readonly sinBinEntry = toSignal(inject(SinBinService).onSinBinUpdate);
  private readonly goingHomeTime = toSignal(inject(GoingHomeService).goingHomeTime);
  /**
   * Lets the first tap through whatever its time stamp, as the difference is then infinite.
   */
  private lastTap = -Infinity;

  protected readonly ActionButtonId = ActionButtonId;
  protected readonly isSignedOn = toSignal(this.appState.isSignedOn, { requireSync: true });
  /** It may take half a minute where the reception is bad. */
  protected readonly isSigningOn = computed(() => this.status().isSigningOn);
  protected readonly fabActive = signal(false);
  protected readonly buttons = computed(() =>
    stackButtons({
      config: this.config(),
      isInSinBin: !!this.sinBinEntry(),
      wantsBookingOn: this.status().wantsBookingOn,
      hasAHomeTime: !!this.goingHomeTime(),
    }),
  );
  /**
   * Without a time the empty value passes through unformatted. English gives a time such as 3:05
   * PM.
   */
  protected readonly homeTime = computed(() => {
    const time = this.goingHomeTime();
    return (
      time &&
      dayjs(time)
        .locale(this.language.getCurrentLang() ?? 'en')
        .format('LT')
    );
  });

  constructor() {
    // Called without an argument, takeUntilDestroyed needs an injection context, so this has to
    // stay in the constructor.
    this.appState.newWork.pipe(takeUntilDestroyed()).subscribe(() => this.close());
  }

  /**
   * The gap is measured from the last tap that counted, not from the last one dropped. Of taps at
   * 1000, 1300 and 1450 the first toggles, the second is dropped after 300, and the third toggles,
   * 450 after the first.
   */
  protected toggle({ timeStamp }: Event): void {
    if (timeStamp - this.lastTap > slip) {
      this.lastTap = timeStamp;
      this.fabActive.update((isOpen) => !isOpen);
      void this.sounds.stop('chatAlertSound');
    }
  }

  /**
   * Closes first, because the action may wait a long time for a dialog or the server.
   */
  protected onFabTapped(id: ActionButtonId): void {
    this.close();
    void this.actions.run(id);
  }

  protected close(): void {
    this.fabActive.set(false);
  }
}
