import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import {
  catchError,
  combineLatest,
  debounceTime,
  distinctUntilChanged,
  EMPTY,
  map,
  Observable,
  of,
  repeat,
  startWith,
  Subject,
  switchMap,
  takeWhile,
} from 'rxjs';

import { LoggingService } from '../logging/logging.service';
import { SelfAllocatedJobsResponse, SelfAllocationService } from './self-allocation.service';

/** The driver has typed the postcode when nothing changes it for so long, in milliseconds. */
const typingPause = 1000;
/** After this, a list that could not be had is asked for again. */
const retryPause = 5000;

export type ClaimableJobsState = 'disabled' | 'no-vehicle' | 'loading' | 'failed' | 'loaded';

interface Question {
  readonly vehicleID: number;
  readonly postcode: string;
}

interface Outcome extends Question {
  readonly response?: SelfAllocatedJobsResponse;
}

/** The jobs that can be claimed for one vehicle and from one postcode, or from everywhere. */
@Injectable()
export class ClaimableJobs {
  private readonly logger = inject(LoggingService).getLogger('SelfAllocationPage');
  private readonly service = inject(SelfAllocationService);
  private readonly refreshes = new Subject<void>();

  readonly vehicleID = signal<number | undefined>(undefined);
  readonly postcode = signal('');

  /** Follows each attempt, however it ended. */
  readonly attemptEnded = new Subject<void>();

  private readonly canView = toSignal(
    this.service.canViewSelfAllocatedJobs.pipe(
      catchError((error: unknown) => {
        this.logger.warn('selfAllocatedJobs', error);
        // Each fetch asks again, and tells of the failure.
        return of(true);
      }),
    ),
  );
  private readonly shown = signal<Outcome | undefined>(undefined);

  /** The last answer stays until the next one is there. */
  readonly response = computed(() => this.shown()?.response);
  readonly state = computed((): ClaimableJobsState => {
    if (this.canView() === false) {
      return 'disabled';
    }
    if (this.vehicleID() === undefined) {
      return 'no-vehicle';
    }
    const outcome = this.shown();
    return outcome ? (outcome.response ? 'loaded' : 'failed') : 'loading';
  });

  constructor() {
    const typed = toObservable(this.postcode).pipe(
      debounceTime(typingPause),
      startWith(''),
      distinctUntilChanged(),
    );
    combineLatest([toObservable(this.canView), toObservable(this.vehicleID), typed])
      .pipe(
        switchMap(([canView, vehicleID, postcode]) =>
          canView && vehicleID !== undefined
            ? this.refreshes.pipe(
                startWith(undefined),
                switchMap(() => this.fetch({ vehicleID, postcode })),
              )
            : EMPTY,
        ),
        takeUntilDestroyed(),
      )
      .subscribe((outcome) => {
        if (outcome.response || !this.isShownFor(outcome)) {
          this.shown.set(outcome);
        }
        this.attemptEnded.next();
      });
  }

  refresh(): void {
    this.refreshes.next();
  }

  /** Until it is there: the last list may still offer a job that the driver has claimed since. */
  private fetch(question: Question): Observable<Outcome> {
    return this.service.getSelfAllocatedJobs(question.vehicleID, question.postcode).pipe(
      map((response) => ({ ...question, response })),
      catchError((error: unknown) => {
        this.logger.warn('selfAllocatedJobs', error);
        return of<Outcome>(question);
      }),
      repeat({ delay: retryPause }),
      takeWhile(({ response }) => !response, true),
    );
  }

  /** A list of another vehicle or place would pass for the one that the driver asked for. */
  private isShownFor({ vehicleID, postcode }: Question): boolean {
    const shown = this.shown();
    return !!shown?.response && shown.vehicleID === vehicleID && shown.postcode === postcode;
  }
}
