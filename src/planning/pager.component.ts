import { Component, computed, model, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

/** So many links to pages at most. */
const linkCount = 5;

/** The way through a list of several pages, counted from 1. */
@Component({
  selector: 'app-pager',
  imports: [IonButton, TranslatePipe],
  template: `
    <ion-button fill="clear" [disabled]="page() === 1" (click)="page.set(page() - 1)">{{
      'pagination.previous' | translate
    }}</ion-button>
    @for (link of links(); track link) {
      <button
        type="button"
        [class.current]="link === page()"
        [attr.aria-current]="link === page() ? 'page' : null"
        (click)="page.set(link)"
      >
        {{ link }}
      </button>
    }
    <ion-button fill="clear" [disabled]="page() === pageCount()" (click)="page.set(page() + 1)">{{
      'pagination.next' | translate
    }}</ion-button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      padding: var(--app-space-3);
    }

    ion-button {
      min-height: var(--app-touch);
      margin: 0;
    }

    ion-button.button-disabled::part(native) {
      background: none;
    }

    button {
      min-width: 40px;
      height: var(--app-touch);
      border-radius: var(--app-radius-s);
      background: none;
      color: var(--app-text);
      font: inherit;
    }

    .current {
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
      font-weight: 700;
    }
  `,
})
export class PagerComponent {
  readonly page = model.required<number>();
  readonly pageCount = input.required<number>();

  protected readonly links = computed(() => {
    const first = Math.max(1, Math.min(this.page() - 2, this.pageCount() - linkCount + 1));
    return Array.from({ length: Math.min(linkCount, this.pageCount()) }, (_, index) => first + index);
  });
}
