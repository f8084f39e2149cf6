import { NgComponentOutlet } from '@angular/common';
import { Component, computed, inject, input, Type } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonBackdrop } from '@ionic/angular/ion-backdrop';

import { AppStateService } from '../state/app-state.service';

/**
 * Lies above whatever else lies over the page. Over a job offer it leaves the buttons free and takes no tap beside
 * itself: the driver has seconds to answer that.
 */
@Component({
  selector: 'app-top-dialog',
  imports: [IonBackdrop, NgComponentOutlet],
  template: `
    @if (!isOverOffer()) {
      <ion-backdrop [stopPropagation]="false" (click)="onTapBeside(dialog)" />
    }
    <section #dialog role="alertdialog" [attr.aria-label]="label() || null">
      <ng-container *ngComponentOutlet="component(); inputs: content()" />
    </section>
  `,
  styles: `
    :host {
      position: absolute;
      z-index: var(--app-top-layer);
      inset: 0;
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: flex-end;
      padding: calc(var(--app-touch) + var(--app-space-3) + var(--ion-safe-area-top, 0px)) var(--app-space-3)
        calc(var(--app-space-4) + var(--ion-safe-area-bottom, 0px));
      pointer-events: none;
    }

    /* Under the addresses, and clear of the buttons with the countdown. */
    :host(.over-offer) {
      padding-block-end: calc(192px * var(--app-scale) + var(--ion-safe-area-bottom, 0px));
    }

    ion-backdrop {
      opacity: var(--ion-backdrop-opacity);
      pointer-events: auto;
      animation: appear 0.2s;
    }

    section {
      position: relative;
      z-index: 3;
      display: flex;
      flex-direction: column;
      width: 100%;
      max-width: 400px;
      min-height: 0;
      border-radius: var(--app-radius-l);
      background: var(--app-surface);
      color: var(--app-text);
      box-shadow: 0 8px 40px rgb(0 0 0 / 40%);
      pointer-events: auto;
      animation:
        appear 0.2s,
        settle 0.4s;
    }

    @keyframes appear {
      from {
        opacity: 0;
      }
    }

    /* It may come up under a finger that is about to tap something else. */
    @keyframes settle {
      from,
      to {
        pointer-events: none;
      }
    }

    /* Beside the job, where the buttons of an offer are on a phone that lies on its side. */
    @media (max-height: 480px) and (orientation: landscape) {
      :host(.over-offer) {
        align-items: flex-start;
        padding-inline-end: 42%;
        padding-block-end: var(--app-space-3);
      }
    }
  `,
  host: { '[class.over-offer]': 'isOverOffer()' },
})
export class TopDialogComponent {
  readonly component = input.required<Type<unknown>>();
  /** Those of the component. */
  readonly inputs = input<Record<string, unknown>>({});
  readonly label = input('');
  readonly dismiss = input.required<(data?: unknown, role?: string) => void>();

  protected readonly isOverOffer = toSignal(inject(AppStateService).hasOffer, { requireSync: true });
  protected readonly content = computed(() => ({ ...this.inputs(), dismiss: this.dismiss() }));

  protected onTapBeside(dialog: HTMLElement): void {
    // Else it has come up under the finger.
    if (getComputedStyle(dialog).pointerEvents !== 'none') {
      this.dismiss()(undefined, 'backdrop');
    }
  }
}
