import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';

import { AppStateService } from '../app/state/app-state.service';
import { SosService } from '../sos/sos.service';

/** Calls for help or, in a fleet that has no emergency button, asks the control centre to call. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'sos-button',
  imports: [TranslatePipe],
  template: `
    <button type="button" data-call-for-help [class.sos]="!isRequestToTalk()" (click)="onSOSBtn()">
      {{ isRequestToTalk() ? ('sosBtn.rttLabel' | translate) : 'SOS' }}
    </button>
  `,
  styleUrl: './job-button.css',
  styles: `
    /* Above the open list of messages, wherever the fare and the bands move it. */
    :host {
      position: relative;
      z-index: 21;
    }

    .sos {
      background: var(--ion-color-danger);
      color: var(--ion-color-danger-contrast);
    }
  `,
})
export class SosButtonComponent {
  private readonly sos = inject(SosService);
  private readonly config = toSignal(inject(AppStateService).driverConfig);
  protected readonly isRequestToTalk = computed(() => !this.config()?.sosButtonConfig.showEmergencyButton);

  protected onSOSBtn(): void {
    void this.sos.onSosButtonTapped();
  }
}
