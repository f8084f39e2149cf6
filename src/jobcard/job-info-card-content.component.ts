/*
 * Keeps the full card of a job and decides which view it shows. `contentState` is the one switch
 * between the summary and what takes its place; it is changed through `show`, which also tells the
 * parent by `contentDidChange`. What the card displays is computed from the job, the fleet's
 * configuration and the driver's status. The driver's wishes go the other way, to services, and
 * come back as signals. An effect watches for a new job and opens the stop editor when a
 * destination is missing.
 */
import { Component, computed, effect, inject, input, output, signal, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { AppStateService } from '../app/state/app-state.service';
import type { ActiveJob } from '../jobs/model/active-job';
import { JobDisplayHelpers } from '../jobs/model/job-display-helpers';
import { JobProgression, PaymentMethod } from '../jobs/model/job-record';
import { ReportProblemButtonComponent } from '../jobrequests/report-problem-button.component';
import { WaitAndReturnService } from '../jobrequests/wait-and-return.service';
import { FollowOnWishService } from '../jobs/follow-on-wish.service';
import { getPaxRegStopGroups } from '../paxregister/model/stop-groups';
import { PaxRegisterService } from '../paxregister/pax-register.service';
import { EditStopsComponent } from '../stopeditor/edit-stops.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { DriverNotesDetailsComponent } from './driver-notes-details.component';
import { JobInfoCardDockedComponent } from './job-info-card-docked.component';
import { JobInfoCardComponent } from './job-info-card.component';
import { notesText } from './model/driver-notes';
import { JobInfoCardContentState } from './model/job-info-card-content-state';
import {
  currentPassenger,
  hasVoucher,
  shouldPromptForDestinationFromUpdate,
  shouldShowDestination,
} from './model/job-options';
import { PhoneNumberComponent } from './phone-number.component';
import { RouteDetailsComponent } from './route-details.component';

/** All that the driver can know of the job, and do about it. What matters now stands on top. */
@Component({
  selector: 'app-job-info-card-content',
  imports: [
    DriverNotesDetailsComponent,
    EditStopsComponent,
    IonToggle,
    JobInfoCardDockedComponent,
    PhoneNumberComponent,
    ReportProblemButtonComponent,
    RouteDetailsComponent,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './job-info-card-content.component.html',
  styleUrl: './job-info-card-content.component.css',
})
export class JobInfoCardContentComponent extends JobInfoCardComponent {
  readonly isNearLocation = input(false);
  readonly contentDidChange = output<JobInfoCardContentState>();
  readonly bookReturnButton = output();

  private readonly appState = inject(AppStateService);
  private readonly followOn = inject(FollowOnWishService);
  private readonly waitAndReturn = inject(WaitAndReturnService);
  private readonly register = inject(PaxRegisterService);
  private readonly driverStatus = toSignal(this.appState.driverStatus, { requireSync: true });

  protected readonly STATE = JobInfoCardContentState;
  protected readonly contentState = signal(JobInfoCardContentState.DEFAULT);

  /**
   * No configuration, or one that does not mention it, counts as true; a value that is set is
   * passed on as it is.
   */
  protected readonly shouldShowDestination = computed(() =>
    shouldShowDestination(this.job(), this.driverConfig()?.shouldShowDestBeforePOB ?? true),
  );

  /**
   * A name or a number is enough for a row, a rating alone is not. A number that the fleet hides
   * counts as missing, so without a name there is then no passenger at all.
   */
  protected readonly passenger = computed(() => {
    const { name, telephoneNumber, rating } = currentPassenger(this.job()) ?? {};
    const phone = this.config()?.showPassengerTel ? telephoneNumber : undefined;
    return name || phone
      ? { name, phone, rating: this.driverConfig()?.showCustomerStars ? rating : undefined }
      : undefined;
  });

  protected readonly payment = computed(() => {
    const job = this.job();
    const label = JobDisplayHelpers.paymentMethodLabel(job);
    return (
      label && {
        label,
        icon: JobDisplayHelpers.paymentMethodIcon(job) ?? '',
        hasVoucher: !!this.config()?.showVoucherCharges && hasVoucher(job),
      }
    );
  });

  protected readonly account = computed(() => {
    const { paymentMethod, accountDetails } = this.job();
    const config = this.driverConfig();
    const isOnAccount = paymentMethod === PaymentMethod.ACCOUNT;
    const rows = [
      {
        label: 'jobNavigation.accountDetails.number',
        value: config?.showAccountNumberForJob && accountDetails?.accountNumber,
      },
      {
        label: 'jobNavigation.accountDetails.name',
        value: config?.showAccountNameForJob && accountDetails?.name,
      },
      {
        label: 'jobNavigation.accountDetails.user',
        value: config?.showAccountUserForJob && accountDetails?.accountUser,
      },
    ];
    // A row stays only for a job on account, with its setting on and a value that is not blank.
    // With number and user allowed, `A204` as the number and a blank user, one row is left.
    return rows.filter(({ value }) => isOnAccount && value && value.trim());
  });

  protected readonly notes = computed(() => notesText(this.job(), this.driverConfig()));

  protected readonly shouldShowWaitAndReturnBtn = computed(
    // The fleet's settings decide, too.
    () => !!this.driverConfig() && this.waitAndReturn.canConvert(this.job()),
  );
  protected readonly shouldShowPaxReg = computed(
    () => getPaxRegStopGroups(this.job(), false, true).length > 0,
  );
  protected readonly showFOJ = computed(() => {
    const config = this.config();
    // With `followOnJobIsDefault` alone the toggle stays, as a break can still be chosen instead;
    // it goes when breaks are disabled too.
    return (
      !!config &&
      !config.isFollowOnJobDisabled &&
      !(config.followOnJobIsDefault && config.isRequestBreakDisabled)
    );
  });
  /**
   * Compared with false, so that the toggle also stays away while there is no configuration.
   */
  protected readonly showRequestBreak = computed(() => this.config()?.isRequestBreakDisabled === false);
  protected readonly wantsFollowOnJob = toSignal(this.followOn.wantsFollowOnJob, { requireSync: true });
  protected readonly requestBreak = computed(() => this.driverStatus().wantsBreak);

  protected readonly shouldShowBookReturnButton = computed(() => !!this.driverConfig()?.showBookReturn);

  /** The driver has to say where to, as nobody else has. */
  protected readonly editStopsForceSelDest = signal(false);
  /**
   * Not a signal, as the effect both reads and writes it and must not set itself off again.
   */
  private lastJob?: ActiveJob;

  constructor() {
    super();
    effect(() => {
      const job = this.job();
      // On the first run `lastJob` is still undefined. It has to be read before the next line
      // replaces it, or the job would be compared with itself.
      const isDestinationMissing = shouldPromptForDestinationFromUpdate(this.lastJob, job);
      this.lastJob = job;
      if (isDestinationMissing) {
        // Keeps signals that are read on the way through `editStops` from becoming dependencies of
        // this effect.
        untracked(() => this.editStops(true));
      }
    });
  }

  /** Back to the summary. */
  onBackButton(): void {
    this.show(JobInfoCardContentState.DEFAULT);
  }

  protected editStops(isForced = false): void {
    // Set at every call, so that one without an argument clears the force of an earlier one.
    this.editStopsForceSelDest.set(isForced);
    this.show(JobInfoCardContentState.EDIT);
  }

  protected show(state: JobInfoCardContentState): void {
    // Setting the state that is already there leaves the signal quiet, but the parent is told all
    // the same.
    this.contentState.set(state);
    this.contentDidChange.emit(state);
  }

  protected showPaxRegister(): void {
    void this.register.handlePaxRegister(JobProgression.OFFER);
  }

  protected onWaitAndReturnBtn(): void {
    void this.waitAndReturn.sendConversion(this.job());
  }

  /** The next job or a break: the driver can have only one of them. */
  protected onFollowOnJobChange(wants: boolean): void {
    // The break is withdrawn whichever way this toggle goes: with `wants` false the driver ends up
    // with neither.
    this.followOn.setWantsFollowOnJob(wants);
    this.appState.setDriverStatus({ wantsBreak: false, notifyOnChange: true });
  }

  /**
   * True leaves the break alone, false leaves neither wish; the follow-on job is given up in both
   * cases.
   */
  protected onRequestBreakChange(wants: boolean): void {
    // In one go, or the server would hear of it twice.
    this.appState.setDriverStatus({ wantsBreak: wants, isFollowOnJobRequired: false, notifyOnChange: true });
    this.followOn.setWantsFollowOnJob(false);
  }
}
