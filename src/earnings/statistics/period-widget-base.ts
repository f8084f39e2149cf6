/*
 * Loads figures whenever the period changes or a retry is asked for, and offers them to subclasses
 * as two signals, figures and state. A new request drops the one before it.
 */
import { computed, Directive, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, catchError, combineLatest, map, Observable, of, startWith, switchMap } from 'rxjs';

import type { DriverPortalPeriod } from '../../backoffice/model/driver-portal';
import { WidgetState } from './widget-overlay.component';

interface Shown<Figures> {
  readonly state: WidgetState;
  readonly figures?: Figures;
}

/** Figures of one week: loaded anew with each change of the week, whatever was on its way until then. */
@Directive()
export abstract class PeriodWidgetBase<Figures> {
  readonly period = input.required<DriverPortalPeriod>();

  /**
   * Holds a first value, as combineLatest waits for both sources.
   */
  private readonly attempts = new BehaviorSubject<void>(undefined);
  /**
   * The error is caught inside switchMap, so a failed request ends alone and later periods still
   * load. LOADING and ERROR carry no figures, which clears the old ones.
   */
  private readonly shown = toSignal<Shown<Figures>, Shown<Figures>>(
    combineLatest([toObservable(this.period), this.attempts]).pipe(
      switchMap(([period]) =>
        this.load(period).pipe(
          map((figures) => ({ state: WidgetState.READY, figures })),
          startWith({ state: WidgetState.LOADING }),
          catchError(() => of({ state: WidgetState.ERROR })),
        ),
      ),
    ),
    { initialValue: { state: WidgetState.LOADING } },
  );

  protected readonly figures = computed(() => this.shown().figures);
  protected readonly state = computed(() => this.shown().state);

  protected reload(): void {
    this.attempts.next();
  }

  protected abstract load(period: DriverPortalPeriod): Observable<Figures>;
}
