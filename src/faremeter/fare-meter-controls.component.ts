import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { FareMeterService } from './fare-meter.service';
import { FareMeterRunState } from './model/fare-meter-reading';

/** How long a tap can be the second one of a double tap, which would undo the first, in milliseconds. */
const doubleTap = 500;

/** What the driver can do with the meter on the way: have it charge for waiting, and stop it for a while. */
@Component({
  selector: 'app-fare-meter-controls',
  imports: [SvgIconComponent, TranslatePipe],
  templateUrl: './fare-meter-controls.component.html',
  styleUrl: './fare-meter-controls.component.css',
})
export class FareMeterControlsComponent {
  private readonly meter = inject(FareMeterService);
  private readonly reading = toSignal(this.meter.reading, { requireSync: true });

  private readonly isMetered = computed(() => this.reading().runState !== FareMeterRunState.IDLE);
  protected readonly canWait = computed(() => this.isMetered() && this.reading().canUseWaitingMode);
  protected readonly canFreeze = computed(() => this.isMetered() && this.reading().willFreeze);
  protected readonly isWaiting = computed(() => this.reading().isInWaitingMode);
  protected readonly isFrozen = computed(() => this.reading().isFrozen);
  private readonly lastTaps = { wait: -Infinity, freeze: -Infinity };

  protected onFMWaitBtn(): void {
    if (this.isSecondTap('wait')) {
      return;
    }
    if (this.isWaiting()) {
      this.meter.leaveWaitingMode();
    } else {
      this.meter.enterIntoWaitingMode();
    }
  }

  protected onFMFreezeBtn(): void {
    if (this.isSecondTap('freeze')) {
      return;
    }
    if (this.isFrozen()) {
      this.meter.onUnFreeze();
    } else {
      this.meter.onFreeze();
    }
  }

  private isSecondTap(button: 'wait' | 'freeze'): boolean {
    const now = performance.now();
    const isSecond = now - this.lastTaps[button] < doubleTap;
    this.lastTaps[button] = now;
    return isSecond;
  }
}
