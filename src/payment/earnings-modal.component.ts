import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TranslatePipe } from '@ngx-translate/core';

import { formatCurrency } from '../jobs/model/money';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { FontSizeDirective } from '../ui/font-size.directive';

/** What a job has brought the driver. */
@Component({
  selector: 'app-earnings-modal',
  imports: [ButtonFooterComponent, FontSizeDirective, IonButton, TranslatePipe],
  template: `
    <h2>{{ 'jobPayment.earningsTotal' | translate }}</h2>
    <p maxFontSize="50px">{{ earnings() }}</p>
    <button-footer>
      <ion-button expand="block" size="large" (click)="onDismiss()">{{ 'common.ok' | translate }}</ion-button>
    </button-footer>
  `,
  styleUrl: '../ui/sheet.css',
  styles: `
    h2,
    p {
      margin: 0 var(--app-space-4);
    }

    p {
      font-size: var(--app-text-figure);
      font-variant-numeric: tabular-nums;
      font-weight: 700;
      line-height: 1.3;
    }
  `,
})
export class EarningsModalComponent {
  readonly amount = input.required<number>();
  /** A code such as "GBP". */
  readonly currency = input.required<string>();

  private readonly dialog = inject(IonModalToken);

  protected readonly earnings = computed(() => formatCurrency(this.amount(), this.currency()));

  protected onDismiss(): void {
    void this.dialog.dismiss();
  }
}
