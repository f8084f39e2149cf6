import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';
import { timer } from 'rxjs';

import { ErrorAlertController, ErrorCode } from '../app/alerts/error-alert.controller';
import { FormFrameComponent } from '../app/forms/form-frame.component';
import { InterruptibleFormPageBase } from '../app/forms/interruptible-form-page.base';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { isOwn } from '../app/state/per-driver-and-fleet';
import { FormFieldComponent } from '../ui/form-field.component';
import { BookReturnMessageService } from './book-return-message.service';

/** Where the way back begins. */
export enum BookReturnType {
  FROM_HERE,
  CURR_JOB,
  PREV_JOB,
}

export enum DayType {
  TODAY,
  TOMORROW,
}

const minute = 60_000;

/** The driver books the way back for a passenger. */
@Component({
  selector: 'app-book-return',
  imports: [FormFieldComponent, FormFrameComponent, ReactiveFormsModule, TranslatePipe],
  templateUrl: './book-return.page.html',
  styleUrls: ['../app/forms/form-page.css', '../ui/choices.css', './book-return.page.css'],
})
export class BookReturnPage extends InterruptibleFormPageBase {
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly appState = inject(AppStateService);
  private readonly messages = inject(BookReturnMessageService);
  private readonly errors = inject(ErrorAlertController);

  private readonly activeJob = toSignal(this.deviceStore.activeJob, { requireSync: true });
  private readonly storedPreviousJob = toSignal(this.deviceStore.previousJob, { requireSync: true });
  /** On a shared phone it may be another driver's, whose passengers are nobody else's business. */
  private readonly prevJob = computed(() => {
    const job = this.storedPreviousJob();
    return job && isOwn(job, this.appState.driverAndFleet) && (job.id ?? 0) > 0 ? job : null;
  });

  protected readonly BookReturnType = BookReturnType;
  protected readonly DayType = DayType;
  protected readonly homeRoute = AppRoute.Home;

  protected readonly sources = computed(() => [
    { type: BookReturnType.FROM_HERE, label: 'bookReturn.fromHere' },
    ...(this.activeJob() ? [{ type: BookReturnType.CURR_JOB, label: 'bookReturn.currentJob' }] : []),
    ...(this.prevJob() ? [{ type: BookReturnType.PREV_JOB, label: 'bookReturn.previousJob' }] : []),
  ]);
  protected readonly days = [
    { type: DayType.TODAY, label: 'bookReturn.today' },
    { type: DayType.TOMORROW, label: 'bookReturn.tomorrow' },
  ];

  protected readonly selectedBRType = signal<BookReturnType | undefined>(undefined);
  /** Each by its midnight: what the driver has chosen as tomorrow is today once that has come. */
  private readonly today = signal(startOf(DayType.TODAY));
  private readonly date = signal(this.today());
  /** None when the chosen day is over. */
  protected readonly selectedDay = computed(() => {
    const days = this.date() - this.today();
    return days === 0 ? DayType.TODAY : days > 0 ? DayType.TOMORROW : undefined;
  });
  protected readonly showsLocationHint = computed(() => {
    const type = this.selectedBRType();
    return (
      type === BookReturnType.FROM_HERE ||
      (type === BookReturnType.PREV_JOB && !!this.prevJob()?.asDirectedPricedAtPD)
    );
  });
  private jobId?: number;

  override readonly form = new FormGroup({
    /** A point in time, of which only the time of day counts. */
    pickupTime: new FormControl('', {
      nonNullable: true,
      validators: [Validators.required, () => (this.isTimeAhead() ? null : { isPast: true })],
    }),
    passengerName: new FormControl('', { nonNullable: true, validators: [Validators.required] }),
    locationHint: new FormControl('', { nonNullable: true, validators: [Validators.maxLength(15)] }),
  });

  constructor() {
    super();
    void this.onSelectBRType(this.activeJob() ? BookReturnType.CURR_JOB : BookReturnType.FROM_HERE);
    // A time that has passed becomes invalid by itself.
    timer(minute - (Date.now() % minute), minute)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.today.set(startOf(DayType.TODAY));
        this.form.controls.pickupTime.updateValueAndValidity();
      });
  }

  protected async onSelectBRType(type: BookReturnType): Promise<void> {
    const job = this.activeJob();
    if (type === BookReturnType.CURR_JOB && job?.hasAsDirectedDropoff()) {
      await this.alerts.show({ message: 'bookReturn.asDirectedWaitUntilClear', closesOnJobOffer: true });
      return;
    }
    const related = type === BookReturnType.PREV_JOB ? this.prevJob() : job;
    this.selectedBRType.set(type);
    this.jobId = type === BookReturnType.FROM_HERE ? undefined : related?.id;
    const { passengerName, locationHint } = this.form.controls;
    passengerName.setValue(related?.passengers?.[0]?.name ?? '');
    if (this.showsLocationHint()) {
      locationHint.addValidators(Validators.required);
    } else {
      locationHint.removeValidators(Validators.required);
      locationHint.setValue('');
    }
    locationHint.updateValueAndValidity();
  }

  protected onSelectDay(day: DayType): void {
    this.date.set(startOf(day));
    this.form.controls.pickupTime.updateValueAndValidity();
  }

  protected onSubmit(): Promise<void> {
    return this.onConfirm(() => this.send(), {
      onError: () => this.errors.showToast(ErrorCode.LIST_JOBS),
    });
  }

  private async send(): Promise<void> {
    const { passengerName, locationHint } = this.form.getRawValue();
    await this.messages.sendBookReturnMsg({
      pickupTime: this.pickupTime(),
      passengerName,
      relatedJobNo: this.jobId,
      locationHint,
    });
    // The driver may be on the next job by now.
    if (this.isShown) {
      await this.navigation.pop();
    }
  }

  /** Invalid until a time is picked. */
  private pickupTime(): Date {
    const time = new Date(this.form.controls.pickupTime.value);
    return new Date(new Date(this.date()).setHours(time.getHours(), time.getMinutes()));
  }

  private isTimeAhead(): boolean {
    // The form checks its fields while it is being made.
    return !(this.form as FormGroup | undefined) || this.pickupTime().getTime() > Date.now() - minute;
  }
}

/** In epoch milliseconds. */
function startOf(day: DayType): number {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + day).getTime();
}
