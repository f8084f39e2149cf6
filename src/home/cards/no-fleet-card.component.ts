import { Component } from '@angular/core';

/** A driver without a fleet has nothing to count yet. */
@Component({
  selector: 'app-no-fleet-card',
  template: `<img src="assets/search_illustration.svg" alt="" />`,
  styleUrl: './card.css',
  styles: `
    img {
      height: 100%;
      margin: auto;
    }
  `,
})
export class NoFleetCardComponent {}
