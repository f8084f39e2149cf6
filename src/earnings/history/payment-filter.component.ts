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
    <span [class.above]="selected().length > 0">{{
      'history.filter.paymentMethod.heading' | translate
    }}</span>
    <div>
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
      <button type="button" [attr.aria-label]="'history.filter.add' | translate" (click)="tap.set($event)">
        <svg-icon name="add" />
      </button>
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
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      padding-inline-start: var(--app-space-4);
      border-block-end: 1px solid var(--app-line);
      background: var(--app-surface);
      color: var(--app-muted);
      font-size: var(--app-text-s);
    }

    /* All methods find room beside each other. */
    .above {
      width: 100%;
      padding-block-start: var(--app-space-2);
    }

    div {
      display: flex;
      flex: 1 1 auto;
      min-width: 0;
    }

    [role='group'] {
      overflow-x: auto;
      scrollbar-width: none;
    }

    button {
      display: grid;
      flex: none;
      place-items: center;
      min-width: var(--app-touch);
      min-height: var(--app-touch);
      padding-inline: 2px;
      background: none;
      color: var(--ion-color-primary);
      font: inherit;
    }

    button > span {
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

  protected readonly selected = computed(() =>
    paymentMethods.filter(({ name }) => this.paymentMethodFilter()?.includes(name)),
  );
  /** Where the choice opens, while it is open. */
  protected readonly tap = signal<MouseEvent | undefined>(undefined);
  protected readonly isOnJobOffer = toSignal(inject(AppStateService).isOnJobOffer);

  protected clearFilterOption(name: PaymentMethodName): void {
    this.paymentMethodFilter.update((filter) => filter?.filter((other) => other !== name));
  }
}
