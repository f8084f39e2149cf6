/*
 * Shows the chosen payment methods as buttons that remove them, and opens a popover in which they
 * are ticked on and off. Both ways write to the same model, the list of names shared with the
 * parent, and the buttons are worked out from it, so neither can fall behind the other. The click
 * that opened the popover is kept as long as it is open: it says both that the popover is to be
 * shown and where.
 */
import { Component, computed, inject, model, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonPopover } from '@ionic/angular/ion-popover';
import { TranslatePipe } from '@ngx-translate/core';

import { AppStateService } from '../../app/state/app-state.service';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import type { PaymentMethodName } from '../model/job-history';
import { FilterSelectionPopoverComponent } from './filter-selection-popover.component';
import { paymentMethods } from './payment-methods';

/** Which payment methods the history shows: a tap on one takes it out. */
@Component({
  selector: 'app-payment-filter',
  imports: [FilterSelectionPopoverComponent, IonPopover, SvgIconComponent, TranslatePipe],
  template: `
    <button type="button" class="choose" [class.above]="selected().length > 0" (click)="tap.set($event)">
      {{ 'history.filter.paymentMethod.heading' | translate }}
      <svg-icon name="add" />
    </button>
    <div role="group" [attr.aria-label]="'history.filter.paymentMethod.heading' | translate">
      @for (method of selected(); track method.name) {
        <button
          type="button"
          [attr.aria-label]="'history.filter.remove' | translate: { name: method.text | translate }"
          (click)="clearFilterOption(method.name)"
        >
          <span>
            <svg-icon [name]="method.icon" size="small" />
            {{ method.text | translate }}
            <svg-icon name="close" size="small" />
          </span>
        </button>
      }
    </div>

    <ion-popover
      alignment="end"
      [isOpen]="!!tap() && !isOnJobOffer()"
      [event]="tap()"
      (didDismiss)="tap.set(undefined)"
    >
      <ng-template>
        <app-filter-selection-popover
          [selected]="paymentMethodFilter() ?? []"
          (selectedChange)="paymentMethodFilter.set($event)"
        />
      </ng-template>
    </ion-popover>
  `,
  styles: `
    :host {
      display: grid;
      border-block-end: 1px solid var(--app-line);
      background: var(--app-surface);
      font-size: var(--app-text-s);
    }

    button {
      background: none;
      font: inherit;
    }

    .choose {
      display: flex;
      grid-area: 1 / 1;
      align-items: center;
      justify-content: space-between;
      min-height: var(--app-touch);
      padding: var(--app-space-3) var(--app-space-4);
      color: var(--app-muted);
    }

    .choose:active {
      background: var(--app-sunken);
    }

    /* The list opens from what was tapped: that is to be the button. */
    .choose > svg-icon {
      color: var(--ion-color-primary);
      pointer-events: none;
    }

    .above {
      padding-block-end: var(--app-touch);
    }

    /* Lies on the button, which takes the taps beside the methods. */
    div {
      display: flex;
      grid-area: 1 / 1;
      align-self: end;
      overflow-x: auto;
      margin-inline: var(--app-space-4);
      pointer-events: none;
      scrollbar-width: none;
    }

    div > button {
      flex: none;
      min-width: var(--app-touch);
      min-height: var(--app-touch);
      padding-inline: 2px;
      pointer-events: auto;
    }

    div span {
      display: flex;
      gap: var(--app-space-1);
      align-items: center;
      padding: var(--app-space-1) var(--app-space-2);
      border-radius: var(--app-radius-l);
      background: var(--app-sunken);
      color: var(--app-text);
      font-weight: 600;
    }
  `,
})
export class PaymentFilterComponent {
  /** Without a filter the history shows all. */
  readonly paymentMethodFilter = model<readonly PaymentMethodName[]>();

  /**
   * Goes through all methods and keeps those in the filter, which turns names into records with
   * icon and text. The order is that of paymentMethods: with the second and then the first of them
   * in the filter, the first still comes first. Without a filter nothing matches, so the list is
   * empty and no buttons are shown.
   */
  protected readonly selected = computed(() =>
    paymentMethods.filter(({ name }) => this.paymentMethodFilter()?.includes(name)),
  );
  /** Where the choice opens, while it is open. */
  protected readonly tap = signal<MouseEvent | undefined>(undefined);
  /**
   * While a job is on offer the popover is held shut. Closing it this way also reports a
   * dismissal, which clears the tap, so it does not open again by itself once the offer is gone.
   * Until the state has given its first value this is undefined, which counts as no offer.
   */
  protected readonly isOnJobOffer = toSignal(inject(AppStateService).isOnJobOffer);

  /**
   * Makes a new array instead of changing the old one, since a signal tells of a change only when
   * it gets another value. A filter that is undefined stays so. Taking out the last method leaves
   * an empty list, which is not the same as no filter: the history service sends 0 for it instead
   * of leaving the filter out.
   */
  protected clearFilterOption(name: PaymentMethodName): void {
    this.paymentMethodFilter.update((filter) => filter?.filter((other) => other !== name));
  }
}
