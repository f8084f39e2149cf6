/*
 * Edits the time by which the driver wants to be home. The stored property comes in through read
 * and is put into the form by fill; updateGoHomeSettings turns the form back into minutes since
 * midnight, or -1 for off, and saves them. If the driver is signed on, carryOver then brings the
 * time of the current shift in line, asking first where an existing time would be replaced or
 * cleared. Leaving the page waits for that answer, but not for the message to the shift.
 */
import { Component, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { Observable } from 'rxjs';

import { FormFrameComponent } from '../app/forms/form-frame.component';
import { LoggingService } from '../logging/logging.service';
import { DriverPropertiesService } from '../signon/driver-properties.service';
import { GoingHomeService } from '../signon/going-home.service';
import type { GoingHomeProperty } from '../signon/model/driver-properties';
import { nextTime, timeToday } from '../signon/model/home-time';
import { FormFieldComponent } from '../ui/form-field.component';
import { LoadStateComponent } from '../ui/load-state.component';
import { SettingsFormPageBase } from './settings-form-page.base';

/** By when the driver wants to be home each day. A change can also hold for the shift that is on. */
@Component({
  selector: 'app-going-home',
  imports: [
    FormFieldComponent,
    FormFrameComponent,
    IonItem,
    IonList,
    IonToggle,
    LoadStateComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  templateUrl: './going-home.page.html',
  styleUrls: ['../app/forms/form-page.css', './settings-form.css'],
})
export class GoingHomePage extends SettingsFormPageBase<GoingHomeProperty> {
  /**
   * Validators.required rejects null but accepts false, so a switch that is off is a valid answer
   * while one not yet answered is not.
   */
  override readonly form = new FormGroup({
    enableGoHomeMode: new FormControl<boolean | null>(null, Validators.required),
    /** A point in time of today, of which only the time of day counts. */
    arrivingTime: new FormControl<string | null>(null, Validators.required),
  });

  protected override readonly detail = this.form.controls.arrivingTime;
  protected override readonly logger = inject(LoggingService).getLogger('GoingHomePage');
  private readonly driverProperties = inject(DriverPropertiesService);
  private readonly goingHome = inject(GoingHomeService);
  private readonly translate = inject(TranslateService);

  private readonly shiftTime = toSignal(this.goingHome.goingHomeTime, { requireSync: true });
  protected readonly isLoaded = signal(false);

  protected get currentGoingHomeTime(): string | null {
    const time = this.shiftTime();
    return time && this.onTheClock(time);
  }

  async updateGoHomeSettings(): Promise<void> {
    // Nothing has been changed, so there is nothing to save, and the page stays open.
    if (this.form.pristine) {
      return;
    }
    const { enableGoHomeMode, arrivingTime } = this.form.getRawValue();
    // Without a time this is an invalid date and minutes is NaN. With the switch off that number
    // is not used: chosen is null and -1 goes out.
    const time = new Date(arrivingTime ?? '');
    // By the clock on the wall, also on the days on which it is changed.
    const minutes = time.getHours() * 60 + time.getMinutes();
    // A time of 17:30 gives 17 * 60 + 30 = 1050. That number is saved as the daily setting, while
    // chosen is the Date made from it for the current shift.
    const chosen = enableGoHomeMode ? nextTime(timeToday(minutes)) : null;
    await this.onConfirm(() => this.driverProperties.setGoingHome(!!chosen, chosen ? minutes : -1), {
      loadingMsg: 'settings.goHome.loadingMessage',
      onSuccess: async () => {
        // From here the form counts as saved, so another call returns at the check for pristine.
        this.form.markAsPristine();
        if (this.isSignedOn.value) {
          await this.carryOver(chosen);
        }
        await this.goBack(this.settings);
      },
    });
  }

  protected override read(): Observable<GoingHomeProperty | undefined> {
    return this.driverProperties.goingHome;
  }

  /**
   * Called without a property, it leaves the switch unanswered and the time untouched. A
   * defaultTime of -1 means that there is none; 0 is midnight and a real time, hence the test for
   * >= 0.
   */
  protected override fill({ isActive, defaultTime = -1 }: Partial<GoingHomeProperty> = {}): void {
    const { enableGoHomeMode, arrivingTime } = this.form.controls;
    enableGoHomeMode.setValue(isActive ?? null);
    if (defaultTime >= 0) {
      arrivingTime.setValue(timeToday(defaultTime).toISOString());
    }
    this.onChanges(!!isActive);
    this.form.markAsPristine();
    this.isLoaded.set(true);
  }

  /** The shift that is on has a time of its own, which the driver may want to keep. */
  private async carryOver(chosen: Date | null): Promise<void> {
    // A chosen time is sent without a question if the shift has none, even when the page is no
    // longer shown. The other cases need an answer, so they end here once the page is gone. On a
    // shown page, switching off asks whether to clear the shift's time, and a different time asks
    // whether to replace it. Equal times, or none on either side, need nothing.
    const current = this.goingHome.goingHomeTime.value;
    if (chosen && !current) {
      this.send(() => this.goingHome.sendGoingHomeTime(chosen));
    } else if (!this.isShown) {
      return;
    } else if (!chosen && current) {
      if (await this.isWanted('settings.goHome.homeTimeChangeClearTimeMessage')) {
        this.send(() => this.goingHome.clearGoingHomeTime());
      }
    } else if (chosen && chosen.getTime() !== current?.getTime()) {
      // The times were compared by getTime because two Date objects for the same moment are still
      // unequal under !==.
      const homeTime = this.onTheClock(chosen);
      const key = 'settings.goHome.homeTimeChangeCurrTimeMessage';
      if (await this.isWanted({ key, params: { homeTime } })) {
        this.send(() => this.goingHome.sendGoingHomeTime(chosen));
      }
    }
  }

  /**
   * The pattern comes from the translations, so each language can write the time in its own way.
   */
  private onTheClock(time: Date): string {
    return dayjs(time).format(this.translate.instant('settings.goHome.timeFormat') as string);
  }

  private async isWanted(message: string | { key: string; params: object }): Promise<boolean> {
    const isWanted = await this.alerts.confirm({
      header: 'settings.goHome.homeTimeCurrTime',
      message,
      no: 'common.no',
      yes: 'common.yes',
      mustAnswer: true,
    });
    // The driver may have been signed off while the question stood open; a yes then counts as a
    // no.
    return isWanted && this.isSignedOn.value;
  }

  /** Goes out when the link next stands, which nobody has to wait for. */
  private send(step: () => Promise<void>): void {
    // A failure shows a toast and goes no further: the daily setting is already saved and stays
    // so.
    step().catch(() => this.errorAlerts.showToast());
  }
}
