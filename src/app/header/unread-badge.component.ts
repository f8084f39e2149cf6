/*
 * Shows the count from UnreadMessages in a badge: the visible label is capped, while the
 * aria-label gets the full number.
 */
import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonBadge } from '@ionic/angular/ion-badge';
import { TranslatePipe } from '@ngx-translate/core';

import { UnreadMessages } from './unread-messages';

/** How many messages wait to be read; nothing when there are none. */
@Component({
  selector: 'app-unread-badge',
  imports: [IonBadge, TranslatePipe],
  template: `
    @if (count() > 0) {
      <ion-badge color="danger" [attr.aria-label]="'header.unread' | translate: { count: count() }">{{
        label()
      }}</ion-badge>
    }
  `,
})
export class UnreadBadgeComponent {
  protected readonly count = toSignal(inject(UnreadMessages).count, { initialValue: 0 });
  /**
   * 9 stays "9" and 10 becomes "9+", so the label never exceeds two characters.
   */
  protected readonly label = computed(() => (this.count() > 9 ? '9+' : String(this.count())));
}
