import { computed, Directive, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import type { Observable } from 'rxjs';

import type { DriverPortalPeriod } from '../../backoffice/model/driver-portal';
import { WidgetState } from './widget-overlay.component';

/** Figures of one week: loaded anew with each change of the week, whatever was on its way until then. */
@Directive()
export abstract class PeriodWidgetBase<Figures> {
  readonly period = input.required<DriverPortalPeriod>();

  private readonly resource = rxResource({
    params: () => this.period(),
    stream: ({ params }) => this.load(params),
  });

  protected readonly figures = computed(() =>
    this.resource.hasValue() ? (this.resource.value() as Figures) : undefined,
  );
  protected readonly state = computed(() => {
    const status = this.resource.status();
    return status === 'error'
      ? WidgetState.ERROR
      : status === 'resolved'
        ? WidgetState.READY
        : WidgetState.LOADING;
  });

  protected reload(): void {
    this.resource.reload();
  }

  protected abstract load(period: DriverPortalPeriod): Observable<Figures>;
}
