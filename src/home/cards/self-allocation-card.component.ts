/*
 * Shows how many jobs are free to claim, with a button that opens their page. The number comes
 * from the parent with `card`; nothing is loaded here.
 */
import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { AppRoute } from '../../app/routing/app-route';
import { PluralPipe } from '../../ui/plural.pipe';
import type { SelfAllocationCard } from './info-card';

/** Leads to the jobs that can be claimed. */
@Component({
  selector: 'app-self-allocation-card',
  imports: [IonButton, PluralPipe, TranslatePipe],
  template: `
    <div class="facts">
      <strong class="figure">{{
        'home.cards.selfAllocation.left' | plural: count | translate: { count }
      }}</strong>
      <p>{{ 'home.cards.selfAllocation.right' | translate }}</p>
    </div>
    <ion-button expand="block" color="secondary" (click)="viewJobs()">{{
      'home.cards.selfAllocation.button' | translate
    }}</ion-button>
  `,
  styleUrl: './card.css',
})
export class SelfAllocationCardComponent {
  private readonly navigation = inject(NavController);

  readonly card = input.required<SelfAllocationCard>();

  /**
   * The template needs the number twice: to choose the plural form of the text's key, and under
   * the name `count` as the parameter of the translation.
   */
  protected get count(): number {
    return this.card().availableJobsCount;
  }

  protected viewJobs(): void {
    // The page becomes the root of the navigation stack, so going back does not return here.
    void this.navigation.navigateRoot(AppRoute.SelfAllocation);
  }
}
