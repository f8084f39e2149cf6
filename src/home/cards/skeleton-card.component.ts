import { Component } from '@angular/core';

/** Stands where a card will. */
@Component({
  selector: 'app-skeleton-card',
  template: `<i></i><i></i><i></i>`,
  styleUrl: './card.css',
  styles: `
    i {
      width: 55%;
      height: 20px;
      border-radius: var(--app-radius-s);
      background: var(--app-sunken);
      animation: breathe 1.6s ease-in-out infinite alternate;
    }

    i:nth-child(2) {
      width: 80%;
    }

    i:last-child {
      width: 100%;
      height: var(--app-touch);
      margin-block-start: auto;
      border-radius: var(--app-radius-button);
    }

    @keyframes breathe {
      to {
        opacity: 0.5;
      }
    }

    @media (prefers-reduced-motion: reduce) {
      i {
        animation: none;
      }
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class SkeletonCardComponent {}
