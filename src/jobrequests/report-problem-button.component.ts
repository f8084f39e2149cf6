import { Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import type { ActiveJob } from '../jobs/model/active-job';
import { ReportProblemController } from './report-problem.controller';
import { ReportProblemService } from './report-problem.service';

/** The way to the control centre when something is wrong with the job. */
@Component({
  selector: 'app-report-problem',
  imports: [IonButton, IonSpinner, TranslatePipe],
  template: `<ion-button color="danger" fill="clear" [disabled]="isUnderWay()" (click)="onReportProblem()">
    {{
      (job().isCourier ? 'jobNavigation.reportProblem_courier' : 'jobNavigation.reportProblem') | translate
    }}
    @if (isUnderWay()) {
      <ion-spinner slot="end" name="dots" />
    }
  </ion-button>`,
  styles: `
    :host {
      display: flex;
      justify-content: flex-end;
    }

    ion-button {
      --padding-start: 0;
      --padding-end: 0;
      /* Round corners would cut into the letters at the edge. */
      --border-radius: 0;
      margin: 0;
      font-size: min(var(--app-text-s), 5.5vw);
      text-align: end;
    }

    ion-button.button-disabled::part(native) {
      background: transparent;
    }

    ion-spinner {
      margin-inline-start: var(--app-space-2);
    }
  `,
})
export class ReportProblemButtonComponent {
  readonly job = input.required<ActiveJob>();

  private readonly controller = inject(ReportProblemController);
  /** Chosen again meanwhile, a problem would be reported twice. */
  protected readonly isUnderWay = inject(ReportProblemService).isUnderWay;

  protected onReportProblem(): void {
    void this.controller.present(this.job());
  }
}
