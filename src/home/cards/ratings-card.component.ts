/*
 * Draws the rating it is handed and fetches nothing itself. With `hasRatings` the number gets two
 * decimals, so 4.5 reads 4.50; without it, a fixed text takes the place of the number.
 */
import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../../ui/svg-icon.component';
import type { RatingCard } from './info-card';

/** What the passengers think of the driver. */
@Component({
  selector: 'app-ratings-card',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    <div class="facts">
      @if (card().hasRatings) {
        <p>
          <strong class="figure">{{ card().rating.toFixed(2) }} <svg-icon name="star-filled" /></strong>
          <span>{{ ('home.cards.ratings.left.std' | translate)[0] }}</span>
        </p>
        <p>{{ 'home.cards.ratings.right.std' | translate }}</p>
      } @else {
        <p>
          <svg-icon name="star" size="large" />
          <strong>{{ 'home.cards.ratings.left.none' | translate }}</strong>
        </p>
        <p>{{ 'home.cards.ratings.right.none' | translate }}</p>
      }
    </div>
  `,
  styleUrl: './card.css',
})
export class RatingsCardComponent {
  /**
   * The template reads this at once, and a required input without a value throws, so the parent
   * has to bind it.
   */
  readonly card = input.required<RatingCard>();
}
