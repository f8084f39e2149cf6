import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  computed,
  DestroyRef,
  inject,
  input,
  linkedSignal,
  OnInit,
  output,
  signal,
  untracked,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { filter } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AlertText } from '../app/alerts/alert-texts.service';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { MessageNotSent } from '../dispatch/socket/websocket.service';
import { SetViaError } from '../jobs/job-requests.base';
import { ActiveJob } from '../jobs/model/active-job';
import { StopOrder } from '../jobs/model/job-record';
import { StopAddressPipe } from '../jobs/stop-address.pipe';
import { LoggingService } from '../logging/logging.service';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { TolvexButtonComponent } from '../ui/tolvex-button.component';
import { draftOf, hasChanges, isValid, StopDraft, withNewVia, withoutVia, withRow } from './model/stop-draft';
import { StopChangesService } from './stop-changes.service';
import { FoundPlace, StopSearchComponent } from './stop-search.component';

/** The way after the pickup, for the driver to change. Nothing changes outside before the driver is done. */
@Component({
  selector: 'app-edit-stops',
  imports: [
    NgTemplateOutlet,
    StopAddressPipe,
    StopSearchComponent,
    SvgIconComponent,
    TolvexButtonComponent,
    TranslatePipe,
  ],
  templateUrl: './edit-stops.component.html',
  styleUrl: './edit-stops.component.css',
})
export class EditStopsComponent implements OnInit {
  /** The driver is asked for the destination, and for that alone. */
  readonly forceSelDest = input(false);
  readonly backButtonPressed = output();

  private readonly logger = inject(LoggingService).getLogger('EditStopsComponent');
  private readonly alerts = inject(AlertPresenterService);
  private readonly changes = inject(StopChangesService);
  private readonly destroyRef = inject(DestroyRef);
  /** Straight from the store: what follows an update at once must already see it. */
  private readonly job = toSignal(inject(DeviceStoreService).activeJob.pipe(filter((job) => job !== null)), {
    // It may end as the driver taps "Edit".
    initialValue: ActiveJob.init({}),
  });

  protected readonly isEditingViasEnabled =
    inject(AppStateService).driverConfig.value?.jobConfig.editDriverAppViasEnable ?? false;

  /** What makes another way of the job; the rest of it changes every second. */
  private readonly way = computed(
    () => {
      const { stops, currentDestinationIndex, jobProgression, generationId } = this.job();
      return [stops, currentDestinationIndex, jobProgression, generationId];
    },
    { equal: (a, b) => a.every((part, index) => part === b[index]) },
  );
  /** Begins anew when somebody else has changed the way. */
  protected readonly draft = linkedSignal({
    source: this.way,
    computation: () => untracked(() => draftOf(this.job())),
  });
  /** Place of the row whose search is open. */
  private readonly currentFocus = linkedSignal<unknown, number | undefined>({
    source: this.way,
    computation: () => undefined,
  });
  protected readonly currentFocusItem = computed(() => {
    const { vias = [], destination } = this.draft() ?? {};
    return [...vias, destination].find((row) => row?.targetIndex === this.currentFocus());
  });
  protected readonly isVia = computed(() => this.currentFocusItem() !== this.draft()?.destination);
  protected readonly canFinish = computed(() => {
    const draft = this.draft();
    return !!draft && hasChanges(draft) && [...draft.vias, draft.destination].every(isValid);
  });
  protected readonly highlightInvalid = signal(false);
  protected readonly isValid = isValid;
  private isSending = false;

  ngOnInit(): void {
    const { vias = [], destination } = this.draft() ?? {};
    const isOnlyDestination =
      !this.isEditingViasEnabled || (this.forceSelDest() && !vias.some((via) => via.isEditable));
    if (destination?.isEditable && isOnlyDestination) {
      this.onSelectStop(destination.targetIndex);
    }
  }

  protected onSelectStop(targetIndex: number): void {
    this.change((draft) => withRow(draft, targetIndex, { query: '' }));
    this.currentFocus.set(targetIndex);
  }

  protected addVia(): void {
    const index = this.draft()?.destination.targetIndex;
    this.change(withNewVia);
    this.currentFocus.set(index);
  }

  protected deleteVia(targetIndex: number): void {
    this.currentFocus.set(undefined);
    this.change((draft) => withoutVia(draft, targetIndex));
  }

  protected onChosen(place: FoundPlace): void {
    const { targetIndex, stop } = this.currentFocusItem() ?? {};
    const destination = this.draft()?.destination.stop;
    if (targetIndex !== undefined && destination) {
      const { order = StopOrder.VIA, movementOrdinal } = stop ?? {
        movementOrdinal: destination.movementOrdinal,
      };
      this.change((draft) =>
        withRow(draft, targetIndex, {
          stop: { ...place, order, movementOrdinal },
          isChanged: true,
          query: '',
        }),
      );
      this.currentFocus.set(undefined);
    }
  }

  /** A via that was added and got no place is none. */
  protected onLeft(query: string): void {
    const row = this.currentFocusItem();
    if (row && !row.stop) {
      this.deleteVia(row.targetIndex);
    } else if (row) {
      this.change((draft) => withRow(draft, row.targetIndex, { query }));
      this.currentFocus.set(undefined);
    }
  }

  protected async onEditingFinished(): Promise<void> {
    const draft = this.draft();
    if (this.isSending || !draft || !hasChanges(draft)) {
      return;
    }
    if (!this.canFinish()) {
      this.highlightInvalid.set(true);
      return;
    }
    this.isSending = true;
    try {
      await this.alerts.whileLoading(undefined, () => this.changes.send(this.job(), draft));
      if (!this.destroyRef.destroyed) {
        this.backButtonPressed.emit();
      }
    } catch (error) {
      this.logger.warn('onEditingFinished', error);
      // With the job over, its stops are nobody's concern any more.
      if (!this.destroyRef.destroyed) {
        this.keepDestination(draft);
        void this.alerts.show({ header: 'error.editVias.title', message: reason(error) });
      }
    } finally {
      this.isSending = false;
    }
  }

  /** The vias may have gone through, and the job has begun a new draft with them. */
  private keepDestination({ destination: { stop, isChanged } }: StopDraft): void {
    if (isChanged) {
      this.change((draft) => withRow(draft, draft.destination.targetIndex, { stop, isChanged }));
    }
  }

  private change(change: (draft: StopDraft) => StopDraft): void {
    this.draft.update((draft) => draft && change(draft));
  }
}

function reason(error: unknown): AlertText {
  if (error instanceof SetViaError) {
    return { text: error.message };
  }
  if (error instanceof MessageNotSent) {
    return 'error.websocket.toast.default';
  }
  return error instanceof Error && error.name === 'TimeoutError'
    ? 'error.editVias.timeoutMessage'
    : 'error.generic';
}
