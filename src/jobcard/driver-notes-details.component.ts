/*
 * Puts a heading with a way back above the notes of one job. It holds no state: `job` goes down to
 * the content, and the heading's press is emitted again under the same name, so whoever shows
 * these notes has to take them away.
 */
import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { ActiveJob } from '../jobs/model/active-job';
import { CardHeadingComponent } from './card-heading.component';
import { DriverNotesContentComponent } from './driver-notes-content.component';

/** The notes in place of the summary of the job. */
@Component({
  selector: 'app-driver-notes-details',
  imports: [CardHeadingComponent, DriverNotesContentComponent, TranslatePipe],
  template: `
    <app-card-heading (backButtonPressed)="backButtonPressed.emit()">{{
      'jobNavigation.driverNotes.title' | translate
    }}</app-card-heading>
    <app-driver-notes-content [job]="job()" />
  `,
})
export class DriverNotesDetailsComponent {
  readonly job = input.required<ActiveJob>();
  readonly backButtonPressed = output();
}
