import { Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';

import { AppStateService } from '../app/state/app-state.service';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { PluralPipe } from '../ui/plural.pipe';
import { BreakService } from './break.service';
import { ShortBreakService } from './short-break.service';

enum BreakType {
  SHORT = 'short',
  REGULAR = 'regular',
}

/** Asks whether the break is a short one, which keeps the place on the queue, or a regular one. */
@Component({
  selector: 'app-break-modal',
  imports: [ButtonFooterComponent, IonButton, PluralPipe, TranslatePipe],
  templateUrl: './break-modal.component.html',
  styleUrls: ['../ui/long-sheet.css', './break-modal.component.css'],
})
export class BreakModalComponent {
  private readonly breaks = inject(BreakService);
  private readonly shortBreaks = inject(ShortBreakService);
  private readonly dialog = inject(IonModalToken);
  private readonly queue = toSignal(inject(AppStateService).currentQueue);

  protected readonly BreakType = BreakType;
  protected readonly selectedBreakType = signal(BreakType.REGULAR);
  protected readonly minutes = this.shortBreaks.shortBreakDuration;
  protected readonly isBookedOn = computed(() => !!this.queue());
  protected readonly canTakeShortBreak = computed(
    () => this.isBookedOn() && this.shortBreaks.canTakeShortBreak,
  );
  protected readonly nextBreak = dayjs(this.shortBreaks.nextShortBreak).format('HH:mm');
  /** The driver may lose the place on the queue while this is open. */
  protected readonly canConfirm = computed(
    () => this.selectedBreakType() === BreakType.REGULAR || this.canTakeShortBreak(),
  );

  protected onConfirm(): void {
    if (this.selectedBreakType() === BreakType.SHORT) {
      this.shortBreaks.startShortBreak();
    } else {
      this.breaks.takeRegularBreak();
    }
    this.close();
  }

  protected close(): void {
    void this.dialog.dismiss();
  }
}
