/*
 * Puts a sticky bar on screen while the break clock runs and the driver stands in no queue. The
 * minutes come from the break clock and the planned length from the short break timer; computed
 * signals join the two, so the template needs no subscriptions of its own. A tap only asks for the
 * return, and the bar goes when those states change.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { AppStateService } from '../app/state/app-state.service';
import { FontSizeDirective } from '../ui/font-size.directive';
import { PluralPipe } from '../ui/plural.pipe';
import { BreakService } from './break.service';
import { OnBreakTimeService } from './on-break-time.service';
import { ShortBreakTimerService } from './short-break-timer.service';

/** Tells a driver on a break how long it has lasted, or how long a short one still lasts, and ends it. */
@Component({
  selector: 'app-on-break-reminder',
  imports: [FontSizeDirective, IonButton, PluralPipe, TranslatePipe],
  template: `
    @if (isShown()) {
      <aside maxFontSize="20px">
        @let duration = minutes();
        @if (shortBreak()) {
          <strong>{{
            'home.onBreakReminder.shortBreak.label' | plural: duration | translate: { duration }
          }}</strong>
        } @else {
          <strong>{{ 'home.onBreakReminder.label' | translate: { duration } }}</strong>
        }
        <ion-button expand="block" maxFontSize="20px" (click)="returnFromBreakTapped()">{{
          'home.onBreakReminder.action' | translate
        }}</ion-button>
      </aside>
    }
  `,
  styles: `
    /* So that the bar stays in view for as long as whatever list it stands in. */
    :host {
      display: contents;
    }

    aside {
      position: sticky;
      z-index: 2;
      top: 0;
      padding: var(--app-space-3) var(--app-space-4);
      background: var(--app-warning-band);
      color: var(--app-text);
      text-align: center;
    }

    ion-button {
      min-height: 56px;
    }
  `,
})
export class OnBreakReminderComponent {
  private readonly breaks = inject(BreakService);
  private readonly queue = toSignal(inject(AppStateService).currentQueue);
  private readonly minutesOnBreak = toSignal(inject(OnBreakTimeService).onBreakMinutes);

  protected readonly shortBreak = toSignal(inject(ShortBreakTimerService).shortBreak);
  /**
   * Zero minutes is a valid reading in the first minute, hence the test against null, which also
   * covers undefined before the first value.
   */
  protected readonly isShown = computed(() => this.minutesOnBreak() != null && !this.queue());
  protected readonly minutes = computed(() => {
    const onBreak = this.minutesOnBreak() ?? 0;
    const shortBreak = this.shortBreak();
    // After 3 whole minutes, a short break of 10 shows 7 left and a regular one shows 3. A short
    // break stays set past its time while booking on keeps failing, so at 12 minutes the floor
    // gives 0, not -2.
    return shortBreak ? Math.max(shortBreak.minutes - onBreak, 0) : onBreak;
  });

  protected returnFromBreakTapped(): void {
    void this.breaks.returnFromBreak();
  }
}
