/*
 * Picks the component for a card by the card's type and passes the card on where that component
 * needs its data. A type without a case of its own falls through to the skeleton.
 */
import { Component, input } from '@angular/core';

import { EarningsCardComponent } from './earnings-card.component';
import { InfoCard, InfoCardType } from './info-card';
import { NoFleetCardComponent } from './no-fleet-card.component';
import { RatingsCardComponent } from './ratings-card.component';
import { SelfAllocationCardComponent } from './self-allocation-card.component';
import { SkeletonCardComponent } from './skeleton-card.component';

/** Shows any card by its type. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'info-card',
  imports: [
    EarningsCardComponent,
    NoFleetCardComponent,
    RatingsCardComponent,
    SelfAllocationCardComponent,
    SkeletonCardComponent,
  ],
  template: `
    @let shown = card();
    @switch (shown.type) {
      @case (types.EARNINGS_CARD) {
        <app-earnings-card [card]="shown" />
      }
      @case (types.RATING_CARD) {
        <app-ratings-card [card]="shown" />
      }
      @case (types.SELF_ALLOCATION) {
        <app-self-allocation-card [card]="shown" />
      }
      @case (types.NO_FLEET) {
        <app-no-fleet-card />
      }
      @default {
        <app-skeleton-card />
      }
    }
  `,
})
export class InfoCardComponent {
  /**
   * A union told apart by its type field, so within each case the template compiler knows the
   * exact card and checks the input of the child.
   */
  readonly card = input.required<InfoCard>();
  /**
   * Templates reach only members of the class, so the enum has to be one for the cases to name its
   * values.
   */
  protected readonly types = InfoCardType;
}
