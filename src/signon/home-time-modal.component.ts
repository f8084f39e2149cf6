/*
 * Shows a time picker filled with a suggestion, and sends the time that the driver confirms. The
 * suggestion and the picker write to the same signal, which holds a local date and time as text.
 * While that text is empty, the picker is hidden and the button disabled, so nothing can be
 * confirmed before the suggestion is there.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { catchError, map, of, timeout } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { firstValue } from '../ui/streams';
import { DriverPropertiesService } from './driver-properties.service';
import { GoingHomeService } from './going-home.service';
import { timeToday } from './model/home-time';

/** How long the dialog waits for the driver's usual time, in milliseconds. */
const patience = 1000;

/** Asks by when the driver wants to be home from this shift. */
@Component({
  selector: 'app-home-time-modal',
  imports: [ButtonFooterComponent, IonButton, IonDatetime, TranslatePipe],
  template: `
    <h2>{{ 'components.actionButton.homeTime.header' | translate }}</h2>
    <p>{{ 'components.actionButton.homeTime.message' | translate }}</p>
    <div class="picker">
      @if (time(); as time) {
        <ion-datetime
          presentation="time"
          [preferWheel]="true"
          [locale]="language"
          [value]="time"
          (ionChange)="choose($event.detail.value)"
        />
      }
    </div>
    <button-footer>
      <ion-button expand="block" size="large" [disabled]="!time()" (click)="confirm()">{{
        'common.ok' | translate
      }}</ion-button>
    </button-footer>
  `,
  styleUrl: '../ui/sheet.css',
  styles: `
    h2,
    p {
      margin: 0 var(--app-space-4) var(--app-space-2);
    }

    p {
      color: var(--app-muted);
    }

    .picker {
      min-height: 200px;
    }

    ion-datetime {
      margin: auto;
    }

    ion-datetime::part(wheel-item) {
      font-size: min(var(--app-text-xl), 30px);
    }
  `,
})
export class HomeTimeModalComponent {
  private readonly goingHome = inject(GoingHomeService);
  private readonly usual = inject(DriverPropertiesService).goingHome;
  private readonly errors = inject(ErrorAlertController);
  private readonly dialog = inject(IonModalToken);
  protected readonly language = inject(TranslateService).getCurrentLang() ?? 'en';

  /** As the picker writes it: by the clock on the wall. */
  protected readonly time = signal('');

  constructor() {
    void this.suggest();
  }

  protected choose(time: string | string[] | null | undefined): void {
    this.time.set(String(time));
  }

  protected async confirm(): Promise<void> {
    // Closes before sending, so the driver doesn't wait for the outcome; a failure can then only
    // show as a toast.
    void this.dialog.dismiss();
    // Late at night the picker begins with tomorrow, and stays there when the driver turns it back.
    const time = new Date(this.time());
    try {
      // Drops the date and keeps the time of day: 18:45 gives 18 * 60 + 45 = 1125, which becomes
      // 18:45 today.
      await this.goingHome.sendGoingHomeTime(timeToday(time.getHours() * 60 + time.getMinutes()));
    } catch {
      await this.errors.showToast();
    }
  }

  /** The time of most days, or an hour from now. */
  private async suggest(): Promise<void> {
    // A late answer, an error and a property without a time all end as -1. The timeout stands
    // before `catchError`, which turns its error into -1 too.
    const usual = await firstValue(
      this.usual.pipe(
        timeout(patience),
        map((property) => property?.defaultTime ?? -1),
        catchError(() => of(-1)),
      ),
    );
    // Compares with 0 because 0 itself is a valid time, midnight; 1050 gives 17:30 today.
    const time = usual < 0 ? dayjs().add(1, 'hour') : dayjs(timeToday(usual));
    // Written without a zone, so that `confirm` reads it back as local time.
    this.time.set(time.format('YYYY-MM-DDTHH:mm'));
  }
}
