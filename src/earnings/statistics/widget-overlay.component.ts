/*
 * Lays a loading or retry panel over projected content. Both share one grid cell, so the content
 * keeps its room, and it is inert until the state is READY.
 */
import { Component, input, output } from '@angular/core';

import { LoadStateComponent } from '../../ui/load-state.component';

/**
 * The numbers start at 0, which makes LOADING falsy: compare with a member, never by truthiness.
 */
export enum WidgetState {
  LOADING,
  READY,
  ERROR,
}

/** Covers figures that are still coming, or did not come: `<app-widget-overlay …>the figures</app-widget-overlay>`. */
@Component({
  selector: 'app-widget-overlay',
  imports: [LoadStateComponent],
  template: `
    <div [inert]="state() !== WidgetState.READY" [class.failed]="state() === WidgetState.ERROR">
      <ng-content />
    </div>
    @if (state() !== WidgetState.READY) {
      <app-load-state
        text="error.statisticsRetry"
        [hasFailed]="state() === WidgetState.ERROR"
        (retry)="reload.emit()"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      margin-block-end: var(--app-space-3);
      background: var(--app-surface);
    }

    div,
    app-load-state {
      grid-area: 1 / 1;
      min-width: 0;
    }

    /* There is something to read over it. */
    .failed {
      opacity: 0.3;
    }

    app-load-state {
      z-index: 1;
      display: grid;
      align-content: center;
      justify-items: center;
      padding-block: var(--app-space-3);
      background: color-mix(in srgb, var(--app-surface) 70%, transparent);
      color: var(--app-text);
      backdrop-filter: blur(3px);
    }
  `,
})
export class WidgetOverlayComponent {
  readonly state = input.required<WidgetState>();
  /**
   * Passes the retry on and changes nothing here; the panel goes when the parent sets state to
   * READY.
   */
  readonly reload = output();
  /**
   * Lets the template compare with the enum's members.
   */
  protected readonly WidgetState = WidgetState;
}
