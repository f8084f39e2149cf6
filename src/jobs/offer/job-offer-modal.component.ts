import {
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  Signal,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import {
  concat,
  ignoreElements,
  interval,
  map,
  Observable,
  ReplaySubject,
  takeWhile,
  tap,
  timer,
} from 'rxjs';

import { AlertAnswer, AlertOptions, AlertPresenterService } from '../../app/alerts/alert-presenter.service';
import { SteadyClock } from '../../app/device/steady-clock';
import { DurationPipe } from '../../ui/duration.pipe';
import type { ActiveJob } from '../model/active-job';
import type { JobConfig } from '../model/job-config';
import { OfferType } from '../model/job-record';
import { JobOfferDetailComponent } from './job-offer-detail.component';
import type { OfferModalActions } from './offer-modal-actions';
import { offerTexts } from './offer-texts';
import type { RejectConsequence } from './reject-limit.service';

/** From the end of the countdown to that of the offer, in milliseconds. */
const grace = 2000;

/** One offer, with the time that is left to answer it. The service that opened it closes it after the answer. */
@Component({
  selector: 'app-job-offer-modal',
  imports: [DurationPipe, IonSpinner, JobOfferDetailComponent, TranslatePipe],
  templateUrl: './job-offer-modal.component.html',
  styleUrl: './job-offer-modal.component.css',
  host: { '[class]': 'offerClass()' },
})
export class JobOfferModalComponent {
  /** As the server describes it by now. */
  readonly jobOffer = input.required<Signal<ActiveJob>>();
  readonly configuration = input.required<JobConfig>();
  readonly offerType = input.required<OfferType>();
  readonly handler = input.required<OfferModalActions>();
  /** By the steady clock. */
  readonly jobOfferExpiryTimestamp = input.required<number>();
  readonly rejectConsequence = input<RejectConsequence>('none');

  private readonly alerts = inject(AlertPresenterService);
  private readonly steadyClock = inject(SteadyClock);
  private readonly slideBox = viewChild.required<ElementRef<HTMLElement>>('slideBox');
  private readonly closed = new ReplaySubject<void>(1);

  protected readonly job = computed(() => this.jobOffer()());
  private readonly isJobOffer = computed(() => this.offerType() === OfferType.JOB_OFFER);
  protected readonly offerClass = computed(() => (this.isJobOffer() ? 'is-job-offer' : 'is-foj-offer'));
  protected readonly texts = computed(() => offerTexts[this.offerType()]);
  protected readonly acceptText = computed(() =>
    this.isJobOffer() && this.job().isCourier ? 'components.jobOffer.start_courier' : this.texts().start,
  );
  protected readonly canReject = computed(() => !this.isJobOffer() || this.configuration().allowReject);

  /** A shared job as a whole, and then each of its movements. */
  protected readonly slides = computed(() => {
    const job = this.job();
    return job.isSharedJob ? [job, ...job.splitSharedJob()] : [job];
  });
  protected readonly activeSlideIndex = signal(0);

  /** Seconds, from when the dialog opens. */
  protected readonly timeGiven = computed(() =>
    Math.max(1, Math.ceil((this.jobOfferExpiryTimestamp() - this.steadyClock.now()) / 1000)),
  );
  protected readonly timeLeft = linkedSignal(this.timeGiven);
  protected readonly isClearing = signal<'accept' | 'reject' | 'timeout' | false>(false);
  protected readonly isButtonDisabled = computed(() => this.isClearing() !== false || this.timeLeft() === 0);

  private readonly clock = concat(this.countdown(), timer(grace))
    .pipe(takeUntilDestroyed())
    .subscribe(() => void this.resolve('timeout'));

  constructor() {
    inject(DestroyRef).onDestroy(() => this.closed.next());
  }

  protected async accept(): Promise<void> {
    if (this.handler().canAccept()) {
      await this.resolve('accept');
    } else {
      await this.ask({
        header: 'components.jobOffer.title',
        message: 'components.jobOffer.mustBeInCradleToAccept',
      });
    }
  }

  protected async reject(): Promise<void> {
    if (!this.needsConfirmation() || (await this.confirmsReject())) {
      await this.resolve('reject');
    }
  }

  protected showNextSlide(): void {
    const box = this.slideBox().nativeElement;
    box.scrollTo({ left: ((this.activeSlideIndex() + 1) % this.slides().length) * box.clientWidth });
  }

  protected onScroll(): void {
    const { scrollLeft, clientWidth } = this.slideBox().nativeElement;
    this.activeSlideIndex.set(Math.round(scrollLeft / clientWidth));
  }

  /** A phone that sleeps holds timers up, and the offer doesn't wait for it. */
  private countdown(): Observable<never> {
    const start = this.steadyClock.now();
    return interval(1000).pipe(
      map(() => Math.max(0, this.timeGiven() - Math.round((this.steadyClock.now() - start) / 1000))),
      tap((timeLeft) => this.timeLeft.set(timeLeft)),
      takeWhile((timeLeft) => timeLeft > 0),
      ignoreElements(),
    );
  }

  /** An offer has one outcome: whatever comes first. */
  private async resolve(outcome: 'accept' | 'reject' | 'timeout'): Promise<void> {
    if (!this.isClearing()) {
      this.clock.unsubscribe();
      this.isClearing.set(outcome);
      await this.handler()[outcome]();
    }
  }

  private needsConfirmation(): boolean {
    return this.isJobOffer() && (this.configuration().confirmReject || this.rejectConsequence() !== 'none');
  }

  /** A question that the time runs out on is not answered any more. */
  private async confirmsReject(): Promise<boolean> {
    const { sinBinDuration } = this.configuration();
    const { role } = await this.ask({
      header: 'components.jobOffer.rejectConfirmTitle',
      message:
        sinBinDuration > 0
          ? { key: 'components.jobOffer.rejectConfirmSBMessage', params: { sinBinDuration } }
          : 'components.jobOffer.rejectConfirmBOMessage',
      buttons: [
        { text: 'common.cancel', role: 'cancel' },
        { text: 'common.confirm', role: 'confirm' },
      ],
    });
    return role === 'confirm' && !this.isButtonDisabled();
  }

  private ask(options: AlertOptions): Promise<AlertAnswer> {
    return this.alerts.ask({ ...options, aboutOffer: this.job().id, until: this.closed });
  }
}
