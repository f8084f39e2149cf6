import { Component, computed, inject, input, linkedSignal, WritableSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';

import { StopOrder } from '../jobs/model/job-record';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import type { ParcelCounts } from './model/parcel-counts';

interface Row {
  readonly label: string;
  readonly count: WritableSignal<number>;
  readonly min: number;
  readonly max: number;
}

/** Counts the parcels that come on board at a stop, and those that leave. */
@Component({
  selector: 'app-pax-count-modal',
  imports: [ButtonFooterComponent, IonButton, SvgIconComponent, TranslatePipe],
  template: `
    @for (row of rows(); track row.label) {
      <div class="row" role="group" [attr.aria-label]="row.label | translate">
        <h2>{{ row.label | translate }}</h2>
        <ion-button
          color="secondary"
          [attr.aria-label]="'paxCount.less' | translate"
          [disabled]="row.count() <= row.min"
          (click)="row.count.set(row.count() - 1)"
          ><svg-icon slot="icon-only" name="remove"
        /></ion-button>
        <output aria-live="polite">{{ row.count() }}</output>
        <ion-button
          color="secondary"
          [attr.aria-label]="'paxCount.more' | translate"
          [disabled]="row.count() >= row.max"
          (click)="row.count.set(row.count() + 1)"
          ><svg-icon slot="icon-only" name="add"
        /></ion-button>
      </div>
    }
    <button-footer>
      <ion-button expand="block" size="large" (click)="confirm()">{{ 'common.ok' | translate }}</ion-button>
      <ion-button expand="block" color="secondary" (click)="dialog.dismiss()">{{
        'common.cancel' | translate
      }}</ion-button>
    </button-footer>
  `,
  styleUrl: '../ui/sheet.css',
  styles: `
    .row {
      display: grid;
      grid-template-columns: 1fr auto 1fr;
      gap: var(--app-space-2) var(--app-space-4);
      align-items: center;
      justify-items: center;
      margin: 0 var(--app-space-4) var(--app-space-3);
    }

    h2 {
      grid-column: 1 / -1;
      margin: 0;
    }

    .row > ion-button {
      width: 100%;
      min-height: var(--app-action);
      margin: 0;
    }

    output {
      min-width: 2ch;
      font-size: var(--app-text-xxl);
      font-variant-numeric: tabular-nums;
      font-weight: 700;
    }
  `,
})
export class PaxCountModalComponent {
  readonly stopOrder = input.required<StopOrder>();
  /** The parcels on board. */
  readonly occupancy = input.required<number>();
  readonly countIn = input(0);
  readonly countOut = input(0);

  protected readonly dialog = inject(IonModalToken);

  private readonly quantityIn = linkedSignal(this.countIn);
  private readonly quantityOut = linkedSignal(this.countOut);

  protected readonly rows = computed(() => {
    const rows: Row[] = [];
    if (this.stopOrder() !== StopOrder.DROPOFF) {
      const min = this.stopOrder() === StopOrder.VIA ? 0 : 1;
      rows.push({ label: 'paxCount.titleIn', count: this.quantityIn, min, max: Infinity });
    }
    if (this.stopOrder() !== StopOrder.PICKUP) {
      rows.push({ label: 'paxCount.titleOut', count: this.quantityOut, min: 0, max: this.occupancy() });
    }
    return rows;
  });

  protected confirm(): void {
    const counts: ParcelCounts = { countIn: this.quantityIn(), countOut: this.quantityOut() };
    void this.dialog.dismiss(counts, 'confirm');
  }
}
