import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  OnInit,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { from } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { JobProgression, JobStop, PaxRegDetails } from '../jobs/model/job-record';
import { StopAddressPipe } from '../jobs/stop-address.pipe';
import { ButtonFooterComponent } from '../ui/button-footer.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { beginChanges, carryToDropoffs, decide, undoChanges } from './model/register-entries';
import { isDecided, PaxRegStopGroup, StopGroupState } from './model/stop-groups';

type Tab = 'pickups' | 'dropoffs';

const { PAST, ACTIVE, FUTURE } = StopGroupState;
const states = {
  [PAST]: 'paxRegister.pastStop',
  [ACTIVE]: 'paxRegister.currentStop',
  [FUTURE]: 'paxRegister.notArrivedYet',
};

/** The list in which the driver ticks off who is there, address by address. */
@Component({
  selector: 'app-pax-register-modal',
  imports: [
    ButtonFooterComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    StopAddressPipe,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './pax-register-modal.component.html',
  styleUrl: './pax-register-modal.component.css',
})
export class PaxRegisterModalComponent implements OnInit {
  readonly paxRegStopGroups = input.required<readonly PaxRegStopGroup[]>();
  /** Where the job goes from here, which the driver reads on the button. */
  readonly nextJobState = input.required<JobProgression>();
  /** It opens again, with changes that were neither confirmed nor taken back. */
  readonly isDataDirty = input(false);
  /** Opens on the stop ahead. */
  readonly focusOnFutureStop = input(false);
  /** Those that the fleet offers. */
  readonly absenceReasons = input<readonly string[]>([]);

  private readonly alerts = inject(AlertPresenterService);
  private readonly dialog = inject(IonModalToken);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  private readonly injector = inject(Injector);
  private readonly notPresent = inject(TranslateService).instant('paxRegister.reasons.notPresent') as string;
  /** Whatever it asks ends with it: after a change of the job, another register opens with the passengers as they are then. */
  private readonly closed = from(this.dialog.onWillDismiss());

  protected readonly viewingGroupIndex = signal(0);
  protected readonly selectedTab = signal<Tab>('pickups');
  /** The passenger who has yet to be decided about. */
  private readonly missing = signal<PaxRegDetails | undefined>(undefined);
  /** The passengers are the job's own records, and change in place. */
  private readonly changes = signal(0);

  protected readonly group = computed(() => this.paxRegStopGroups()[this.viewingGroupIndex()]);
  protected readonly isFuture = computed(() => this.group().state === FUTURE);
  protected readonly currentState = ACTIVE;
  protected readonly state = computed(() => states[this.group().state]);
  protected readonly tabs = computed(() => {
    const { pickupGroup, dropoffGroup } = this.group();
    return [
      { value: 'pickups' as const, label: 'paxRegister.pickingUp', stops: pickupGroup },
      { value: 'dropoffs' as const, label: 'paxRegister.droppingOff', stops: dropoffGroup },
    ]
      .filter(({ stops }) => stops.length > 0)
      .map((tab) => ({ ...tab, progress: { progress: this.progressOf(tab.stops) } }));
  });
  protected readonly presentLabel = computed(() =>
    this.selectedTab() === 'pickups' ? 'paxRegister.present' : 'paxRegister.departed',
  );
  protected readonly rows = computed(() => {
    this.changes();
    return detailsOf(this.tabs().find(({ value }) => value === this.selectedTab())?.stops ?? []).map(
      (details) => ({
        details,
        name: details.name,
        isPresent: details.isPresent,
        reason: details.absenceReason,
        isMissing: details === this.missing(),
      }),
    );
  });
  protected readonly okText = computed(() => {
    switch (this.nextJobState()) {
      case JobProgression.POB:
        return 'paxRegister.nextStop';
      case JobProgression.PAY:
        return 'jobNavigation.endJob';
      default:
        return 'common.ok';
    }
  });

  /** Up to here the driver has been, and everybody is to be decided about. */
  private readonly lastGroupIndex = computed(() =>
    this.paxRegStopGroups().findLastIndex(({ state }) => state !== FUTURE),
  );

  ngOnInit(): void {
    beginChanges(this.paxRegStopGroups(), this.isDataDirty());
    this.showFirst();
  }

  protected showFirst(): void {
    const ahead = this.focusOnFutureStop()
      ? this.paxRegStopGroups().findIndex(({ state }) => state === FUTURE)
      : -1;
    this.show(Math.max(0, ahead, this.lastGroupIndex()));
  }

  protected show(groupIndex: number, tab?: Tab): void {
    this.viewingGroupIndex.set(groupIndex);
    this.selectedTab.set(tab ?? this.tabs()[0].value);
    this.giveReasons();
  }

  protected selectTab(tab: unknown): void {
    this.selectedTab.set(tab as Tab);
    this.giveReasons();
  }

  /** A second tap on the same choice takes it back. */
  protected choose(details: PaxRegDetails, isPresent: boolean): void {
    if (this.isFuture()) {
      void this.alerts.show({
        header: 'paxRegister.notArrivedYet',
        message: 'paxRegister.errorNotYetArrived',
        until: this.closed,
      });
      return;
    }
    if (details.isPresent === isPresent) {
      decide(details);
    } else {
      decide(details, isPresent, isPresent ? undefined : (this.absenceReasons().at(0) ?? this.notPresent));
    }
    if (this.missing() === details) {
      this.missing.set(undefined);
    }
    this.redraw();
  }

  protected async chooseReason(details: PaxRegDetails): Promise<void> {
    const offered = [...this.absenceReasons(), this.notPresent];
    const own = details.absenceReason ?? '';
    // The one that came with the job need not be among the fleet's.
    const isOffered = offered.some((reason) => reason.toLowerCase() === own.toLowerCase());
    const reason = await this.alerts.choose({
      header: 'paxRegister.reason',
      choices: [...offered, ...(isOffered ? [] : [own])].map((text) => ({ text: { text }, value: text })),
      until: this.closed,
    });
    if (reason !== undefined) {
      decide(details, false, reason);
      this.redraw();
    }
  }

  protected confirm(): void {
    if (this.lastGroupIndex() < 0) {
      this.cancel();
      return;
    }
    for (let index = this.lastGroupIndex(); index >= 0; index--) {
      const { pickupGroup, dropoffGroup } = this.paxRegStopGroups()[index];
      const isMissing = (details: PaxRegDetails) => !isDecided(details);
      const pickup = detailsOf(pickupGroup).find(isMissing);
      const missing = pickup ?? detailsOf(dropoffGroup).find(isMissing);
      if (missing) {
        this.show(index, pickup ? 'pickups' : 'dropoffs');
        this.showMissing(missing);
        return;
      }
    }
    carryToDropoffs(this.paxRegStopGroups());
    void this.dialog.dismiss(undefined, 'confirm');
  }

  protected cancel(): void {
    undoChanges(this.paxRegStopGroups());
    void this.dialog.dismiss(undefined, 'cancel');
  }

  private showMissing(details: PaxRegDetails): void {
    this.missing.set(details);
    // Brings the row into view, and a screen reader to it.
    afterNextRender(() => this.element.nativeElement.querySelector<HTMLElement>('.missing button')?.focus(), {
      injector: this.injector,
    });
  }

  /** Who came absent from the server without a reason gets one as the driver sees it. */
  private giveReasons(): void {
    for (const { details } of this.isFuture() ? [] : this.rows()) {
      if (details.isPresent === false && !details.absenceReason) {
        decide(details, false, this.notPresent, !!details.isDriversWord);
      }
    }
    this.redraw();
  }

  private progressOf(stops: readonly JobStop[]): string {
    this.changes();
    const passengers = detailsOf(stops);
    return `${passengers.filter(isDecided).length}/${passengers.length}`;
  }

  private redraw(): void {
    this.changes.update((count) => count + 1);
  }
}

function detailsOf(stops: readonly JobStop[]): PaxRegDetails[] {
  return stops.flatMap(({ paxRegDetails }) => paxRegDetails ?? []);
}
