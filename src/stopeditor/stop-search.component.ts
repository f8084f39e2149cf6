import { Component, computed, DestroyRef, inject, input, output, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { catchError, combineLatest, debounce, EMPTY, finalize, map, of, switchMap, timer } from 'rxjs';

import {
  AddressSearchService,
  StopSearchAddress,
  StopSearchResults,
} from '../addresses/address-search.service';
import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { AppStateService } from '../app/state/app-state.service';
import type { JobStop } from '../jobs/model/job-record';
import { SetDestinationFlags, SetDestinationMode } from '../jobs/model/set-destination';
import { StopAddressPipe } from '../jobs/stop-address.pipe';
import { LoggingService } from '../logging/logging.service';
import { BingMapsService } from '../maps/bing/bing-maps.service';
import { QueueBase } from '../queues/model/queue-base';
import { firstValue } from '../ui/streams';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { EditStopItem } from './model/stop-draft';

/** What a search finds of a stop. */
export type FoundPlace = Pick<JobStop, 'address' | 'postcode' | 'latitude' | 'longitude' | 'queue'>;

/** The driver has stopped typing, in milliseconds. */
const pause = 500;

/** Finds another place for one stop: one of the fleet's queues or, where the fleet allows it, any address. */
@Component({
  selector: 'app-stop-search',
  imports: [
    IonLabel,
    IonSearchbar,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
    StopAddressPipe,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './stop-search.component.html',
  styleUrl: './stop-search.component.css',
})
export class StopSearchComponent {
  readonly row = input.required<EditStopItem>();
  /** What the stop is on the way. */
  readonly label = input.required<string>();
  readonly canRemove = input(false);
  readonly chosen = output<FoundPlace>();
  readonly removed = output();
  /** The driver goes back without a choice, with this still in the search. */
  readonly left = output<string>();

  private readonly logger = inject(LoggingService).getLogger('StopSearchComponent');
  private readonly search = inject(AddressSearchService);
  private readonly mapSession = inject(BingMapsService).bingSessionKey;
  private readonly alerts = inject(AlertPresenterService);
  private readonly errors = inject(ErrorAlertController);
  private readonly destroyRef = inject(DestroyRef);
  private readonly config = toSignal(inject(AppStateService).driverConfig, { requireSync: true });
  private readonly mode = computed(
    () => this.config()?.jobConfig.setDestinationMode ?? SetDestinationMode.QUEUES_ONLY,
  );

  protected readonly query = signal('');
  /** What the results are for. */
  private readonly searched = signal<string | undefined>(undefined);
  protected readonly isSearching = computed(() => this.searched() !== this.query());
  protected readonly results = signal<StopSearchResults | undefined>(undefined);
  protected readonly selection = signal<'queue' | 'address'>('queue');
  protected readonly canSearchAddress = computed(() => this.mode() > SetDestinationFlags.queues);
  protected readonly isEmpty = computed(
    () => !(this.selection() === 'queue' ? this.results()?.queues : this.results()?.addresses)?.length,
  );

  constructor() {
    // After a restart the queues come only with the settings.
    combineLatest([toObservable(this.query), toObservable(this.config)])
      .pipe(
        map(([text]) => text),
        debounce((text) => (text ? timer(pause) : of(0))),
        switchMap((text) =>
          this.search.search(text, this.mode(), this.mapSession.value).pipe(
            catchError((error: unknown) => {
              this.logger.warn('search', error);
              return EMPTY;
            }),
            finalize(() => this.searched.set(text)),
          ),
        ),
        takeUntilDestroyed(),
      )
      .subscribe((results) => this.show(results));
  }

  protected selectQueue(queue: QueueBase): void {
    this.chosen.emit({ address: queue.name, ...position(queue.center), queue });
  }

  protected async selectAddress(found: StopSearchAddress): Promise<void> {
    const { address, postcode, ...place } = (await this.locate(found)) ?? {};
    // The job may have changed meanwhile, and with it the stop.
    if (address !== undefined && !this.destroyRef.destroyed) {
      this.chosen.emit({ address, postcode, ...position(place) });
    }
  }

  private show(results: StopSearchResults): void {
    this.results.set(results);
    if (results.queues.length === 0 && this.canSearchAddress()) {
      this.selection.set('address');
    }
  }

  /** Gives undefined when nobody knows where the address is; the driver can choose another one then. */
  private async locate(found: StopSearchAddress): Promise<StopSearchAddress | undefined> {
    if (!SetDestinationFlags.includes('addressWSSearch', this.mode()) || !this.search.mustBeLocated(found)) {
      return found;
    }
    try {
      return await this.alerts.whileLoading(undefined, () =>
        firstValue(this.search.retrieveCoords(found, this.mapSession.value)),
      );
    } catch (error) {
      this.logger.error('locate', error);
      void this.errors.showAlert(ErrorCode.EDIT_STOPS_FIND_COORDS);
      return undefined;
    }
  }
}

/** Degrees of 0 and 0, like those that are no number, mean that the place is not known. */
function position({ latitude, longitude }: Partial<QueueBase['center']>): Partial<QueueBase['center']> {
  return latitude || longitude ? { latitude, longitude } : {};
}
