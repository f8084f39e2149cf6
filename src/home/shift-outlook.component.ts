/*
 * Shows up to two rows above the queues: the earnings target and the first upcoming job. Both
 * streams pass through `whileDisplayed`, which subscribes to them only while the page says that it
 * is on display, and end in signals that the template reads. A row is missing as long as its
 * signal has no value, or the list of jobs is empty.
 */
import { Component, inject, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { filter, map, NEVER, Observable, switchMap } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { EarningsTargetProgressComponent } from '../earningstarget/earnings-target-progress.component';
import { EarningsTargetService } from '../earningstarget/earnings-target.service';
import { currencySymbol } from '../jobs/model/money';
import { UpcomingJobComponent } from '../planning/upcoming-job.component';
import { UpcomingJobsService } from '../planning/upcoming-jobs.service';

/** What the shift is to bring: the earnings target and the next job of the diary. */
@Component({
  selector: 'app-shift-outlook',
  imports: [EarningsTargetProgressComponent, TranslatePipe, UpcomingJobComponent],
  template: `
    @if (earningsTarget(); as target) {
      <div class="row">
        <app-earnings-target-progress [currencyUnits]="currencyUnits()" [earningsTarget]="target" />
      </div>
    }
    @if (upcoming(); as upcoming) {
      @if (upcoming.jobs[0]; as job) {
        <div class="row">
          <section>
            <h2>{{ 'home.queueList.upcomingJob.title' | translate }}</h2>
            <app-upcoming-job [upcomingJob]="job" [shown]="upcoming.shown" />
          </section>
        </div>
      }
    }
  `,
  styles: `
    /* A row that comes late opens slowly: the driver may be about to tap a queue below it. */
    .row {
      display: grid;
      animation: open 0.4s;
    }

    .row > * {
      min-height: 0;
      overflow: hidden;
    }

    @keyframes open {
      from {
        grid-template-rows: 0fr;
      }

      to {
        grid-template-rows: 1fr;
      }
    }

    h2 {
      margin: 0;
      padding: var(--app-space-3) var(--app-space-4) var(--app-space-1);
      color: var(--app-muted);
      font-size: var(--app-text-s);
      font-weight: 600;
    }
  `,
})
export class ShiftOutlookComponent {
  /**
   * A stream rather than a boolean: it may emit again and again without the input being bound
   * anew.
   */
  readonly isBeingDisplayed = input.required<Observable<boolean>>();

  /**
   * Must stay above the signals below, whose initialisers already read it through
   * `whileDisplayed`. If the parent binds another stream, `switchMap` leaves the old one.
   */
  private readonly displayed = toObservable(this.isBeingDisplayed).pipe(switchMap((displayed) => displayed));
  protected readonly earningsTarget = toSignal(
    this.whileDisplayed(inject(EarningsTargetService).earningsTarget),
  );
  protected readonly upcoming = toSignal(this.whileDisplayed(inject(UpcomingJobsService).upcomingJobs));
  /**
   * Until a configuration arrives, the symbol is the one that `currencySymbol` gives for no
   * country.
   */
  protected readonly currencyUnits = toSignal(
    inject(AppStateService).driverConfig.pipe(
      // Signing off takes the row away; until then it stays as it is.
      filter((config) => config !== null),
      map(({ countryCode }) => currencySymbol(countryCode)),
    ),
    { initialValue: currencySymbol(undefined) },
  );

  /**
   * Hiding the page unsubscribes from `stream`, and showing it subscribes again. NEVER emits
   * nothing in between, so the signal keeps its last value and the row does not vanish.
   */
  private whileDisplayed<T>(stream: Observable<T>): Observable<T> {
    return this.displayed.pipe(switchMap((isDisplayed) => (isDisplayed ? stream : NEVER)));
  }
}
