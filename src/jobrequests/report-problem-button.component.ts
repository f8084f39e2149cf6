import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import type { ActiveJob } from '../jobs/model/active-job';
import { ReportProblemController } from './report-problem.controller';

/** The way to the control centre when something is wrong with the job. */
@Component({
  selector: 'app-report-problem',
  imports: [IonButton, TranslatePipe],
  template: `<ion-button color="danger" fill="clear" (click)="onReportProblem()">{{
    (job().isCourier ? 'jobNavigation.reportProblem_courier' : 'jobNavigation.reportProblem') | translate
  }}</ion-button>`,
  styles: `
    :host {
      display: flex;
      justify-content: flex-end;
    }

    ion-button {
      --padding-end: 0;
      /* Round corners would cut into the letters at the edge. */
      --border-radius: 0;
      margin: 0;
      font-size: var(--app-text-s);
      text-align: end;
    }
  `,
})
export class ReportProblemButtonComponent {
  readonly job = input.required<ActiveJob>();

  private readonly controller = inject(ReportProblemController);

  protected onReportProblem(): void {
    void this.controller.present(this.job());
  }
}
