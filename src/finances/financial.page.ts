/*
 * Shows the driver's balance and ledger and leads to the payment page. Each entry of the view asks
 * for the account anew and each leave cancels the request, so a page kept in Ionic's stack is up
 * to date again after a payment. `financial` holds the last record while `state` follows the
 * latest request; being separate, they let the balance and the button stay when a reload is under
 * way or has failed.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { Subscription } from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import type { FinancialLedgerEntry, FinancialRecord } from '../backoffice/model/driver-portal';
import { LoggingService } from '../logging/logging.service';
import { ConstrainWidthDirective } from '../ui/constrain-width.directive';
import { FontSizeDirective } from '../ui/font-size.directive';
import { LoadStateComponent } from '../ui/load-state.component';
import { BalanceComponent } from './balance.component';
import { FinancialLedgerItemComponent, FinancialLedgerRow } from './financial-ledger-item.component';
import { FinancialService } from './financial.service';
import { accountSymbol } from './model/account-symbol';

/** The driver's account with the fleet: the balance, the way to pay it, and how it came about. */
@Component({
  selector: 'app-financial',
  imports: [
    BalanceComponent,
    CommonHeaderComponent,
    ConstrainWidthDirective,
    FinancialLedgerItemComponent,
    FontSizeDirective,
    IonButton,
    IonContent,
    LoadStateComponent,
    TranslatePipe,
  ],
  template: `
    <app-header color="secondary-header" title="payment.header" />
    <ion-content>
      <div constrain-width>
        @if (financial(); as financial) {
          <app-balance [financial]="financial" />
          <ion-button expand="block" size="large" (click)="makePayment()">
            {{ 'payment.makePayment' | translate }}
          </ion-button>
        }
        @if (state() !== 'ready') {
          <app-load-state [hasFailed]="state() === 'error'" (retry)="load()" />
        } @else if (ledgers().length > 0) {
          <ul maxFontSize="20px">
            @for (ledger of ledgers(); track $index) {
              <li><app-financial-ledger-item [ledger]="ledger" [currSym]="currencySymbol()" /></li>
            }
          </ul>
        } @else {
          <p class="empty">{{ 'payment.noTransactions' | translate }}</p>
        }
      </div>
    </ion-content>
  `,
  styles: `
    ion-button {
      margin: 0 var(--app-space-4) var(--app-space-5);
    }

    ul {
      margin: 0;
      padding: var(--app-space-1) var(--app-space-4);
      background: var(--app-surface);
      list-style: none;
    }

    .empty {
      color: var(--app-muted);
      text-align: center;
    }
  `,
})
export class FinancialPage implements ViewWillEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('FinancialPage');
  private readonly service = inject(FinancialService);
  private readonly navigation = inject(NavController);

  protected readonly financial = signal<FinancialRecord | null>(null);
  /**
   * The ledger shows only when this is 'ready', so a failed reload hides the list but not the
   * balance.
   */
  protected readonly state = signal<'loading' | 'ready' | 'error'>('loading');
  /**
   * Empty before the first record and for a record without ledgers; the template tells these apart
   * by `state`.
   */
  protected readonly ledgers = computed(() => (this.financial()?.ledgers ?? []).map(toRow));
  protected readonly currencySymbol = computed(() => {
    const financial = this.financial();
    return financial ? accountSymbol(financial) : '';
  });
  /**
   * Kept so that leaving or retrying can cancel it.
   */
  private request?: Subscription;

  /**
   * Loads here and not in a constructor, because Ionic can show the same instance again without
   * creating it anew.
   */
  ionViewWillEnter(): void {
    this.load();
  }

  ionViewWillLeave(): void {
    // A request cancelled here leaves `state` at 'loading', which suits the next entry, as that
    // loads again.
    this.request?.unsubscribe();
  }

  /** The last balance stays in view meanwhile. */
  protected load(): void {
    // Without this, a slow older answer could overwrite a newer one after a retry.
    this.request?.unsubscribe();
    this.state.set('loading');
    this.request = this.service.getFinancial().subscribe({
      next: (financial) => {
        this.financial.set(financial);
        this.state.set('ready');
      },
      error: (error: unknown) => {
        this.logger.warn('load', error);
        this.state.set('error');
      },
    });
  }

  protected makePayment(): void {
    void this.navigation.navigateForward(AppRoute.FinancialPayment);
  }
}

/**
 * Splits by sign, with the same meaning as in the balance: above 0 the driver owes. So 5 becomes
 * debit 5 and credit 0, and -5 becomes credit 5 and debit 0. An amount of 0 gives 0 twice, since
 * `Math.max(0, -0)` is 0.
 */
function toRow({ dateStr, desc, amount }: FinancialLedgerEntry): FinancialLedgerRow {
  return { date: dateStr, description: desc, credit: Math.max(0, -amount), debit: Math.max(0, amount) };
}
