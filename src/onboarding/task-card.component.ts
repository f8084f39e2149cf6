import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';

import { OnboardingTask, OnboardingTaskStatus } from './model/onboarding-task';

const statusTexts: Partial<Record<OnboardingTaskStatus, string>> = {
  [OnboardingTaskStatus.INCOMPLETE]: 'signup.onboarding.status.incomplete',
  [OnboardingTaskStatus.INPROGRESS]: 'signup.onboarding.status.inProgress',
  [OnboardingTaskStatus.COMPLETED]: 'signup.onboarding.status.completed',
};

/** One onboarding task. The page puts it into a button. */
@Component({
  selector: 'tolvex-task-card',
  imports: [TranslatePipe],
  template: `
    <span class="picture">
      <img alt="" [src]="'assets/onboarding-tasks/' + task().id + '.png'" />
      <span class="badge" [class]="look()">{{ getStatusText() | translate }}</span>
    </span>
    <span class="title">{{ task().title | translate }}</span>
    <span class="muted">{{ task().desc | translate }}</span>
    @if (missing()) {
      <span>{{ 'signup.onboarding.stillNeeded' | translate: { items: missing() } }}</span>
    }
    <span class="muted">{{ 'signup.onboarding.duration' | translate: { duration: task().duration } }}</span>
    @if (look() !== 'done') {
      <span class="start">{{ 'signup.onboarding.startTask' | translate }}</span>
    }
  `,
  styleUrl: './task-card.component.css',
  host: { '[class.completed]': 'look() === "done"' },
})
export class TaskCardComponent {
  readonly task = input.required<OnboardingTask>();

  private readonly translate = inject(TranslateService);

  protected readonly look = computed(
    () => (['open', 'begun', 'done'] as const)[this.task().status] ?? 'open',
  );
  protected readonly missing = computed(() =>
    this.task()
      .missing.map((key) => this.translate.instant(key) as string)
      .join(', '),
  );

  protected getStatusText(): string {
    return statusTexts[this.task().status] ?? 'signup.onboarding.status.unknown';
  }
}
