import { Component, computed, inject, input } from '@angular/core';

import type { ActiveJob } from '../jobs/model/active-job';
import { OpenMapService } from '../navigation/open-map.service';
import { SvgIconComponent } from '../ui/svg-icon.component';

/** Leads the driver to the current stop with the navigation app of their choice. */
@Component({
  selector: 'app-open-map',
  imports: [SvgIconComponent],
  template: `<button type="button" (click)="onNavTapped()"><svg-icon name="navigate" />NAV</button>`,
  styleUrl: './job-button.css',
  styles: `
    :host(.disabled) {
      display: none;
    }
  `,
  host: { '[class.disabled]': 'isDisabled()' },
})
export class OpenMapButtonComponent {
  readonly job = input.required<ActiveJob>();

  private readonly maps = inject(OpenMapService);

  /** Where somebody has said where it is. */
  private readonly destination = computed(() => {
    const { latitude, longitude } = this.job().currentStop ?? {};
    return latitude != null && longitude != null && (latitude || longitude)
      ? { latitude, longitude }
      : undefined;
  });
  protected readonly isDisabled = computed(() => !this.destination());

  protected onNavTapped(): void {
    void this.maps.navigate(this.destination);
  }
}
