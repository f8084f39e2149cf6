import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { map, Subject, take, takeUntil, timer } from 'rxjs';

import { DurationPipe } from '../ui/duration.pipe';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { arrangeMessages, TimedMessage, timeToStay } from './model/timed-message';

export interface TimedMessageOptions {
  readonly title?: string;
  /** Sends the answer; its failure closes the popup. */
  readonly onOptionSelected?: (chatId: number | undefined, optionIndex: number) => Promise<unknown>;
  /** Offers to dictate an answer. */
  readonly showMic?: boolean;
}

enum OptionState {
  PENDING = 0,
  SUCCESS = 1,
}

interface OptionResponse {
  readonly optionIndex: number;
  readonly optionState: OptionState;
}

/** How long an answer that was sent stays on the screen, in milliseconds. */
const timeToSeeAnswer = 1000;

/** Messages that have just come, with what the driver can do about them at once. */
@Component({
  selector: 'app-timed-message-modal',
  imports: [DurationPipe, IonButton, IonSpinner, SvgIconComponent, TranslatePipe],
  templateUrl: './timed-message-modal.component.html',
  styleUrl: './timed-message-modal.component.css',
})
export class TimedMessageModalComponent implements OnInit {
  private readonly destroyed = inject(DestroyRef);

  readonly message = input.required<readonly TimedMessage[]>();
  readonly opts = input<TimedMessageOptions>({});
  readonly dismiss = input.required<(data?: unknown, role?: string) => void>();

  protected readonly OptionState = OptionState;
  protected readonly messagesGroupedBySender = computed(() => arrangeMessages(this.message()));
  protected readonly hasOptions = computed(() => this.message().some(({ options }) => options));
  /** By the message's id. */
  protected readonly responses = signal<ReadonlyMap<number | undefined, OptionResponse>>(new Map());
  /** In seconds; null without a countdown. */
  protected readonly timeLeft = signal<number | null>(null);
  protected readonly timeGiven = computed(() => timeToStay(this.message()));
  /** There is more text than fits, and the driver has not looked at it. */
  protected readonly hasScrolledContent = signal(false);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly stops = new Subject<void>();

  constructor() {
    afterNextRender(() => {
      const { scrollHeight, clientHeight } = this.content().nativeElement;
      this.hasScrolledContent.set(scrollHeight > clientHeight + 1);
    });
  }

  ngOnInit(): void {
    const time = this.timeGiven();
    if (time === null) {
      return;
    }
    timer(0, 1000)
      .pipe(
        take(time + 1),
        map((seconds) => time - seconds),
        takeUntil(this.stops),
        takeUntilDestroyed(this.destroyed),
      )
      .subscribe((left) => {
        this.timeLeft.set(left);
        if (left === 0) {
          this.dismiss()(undefined, 'timeout');
        }
      });
  }

  protected async onReplyOptionClick(chatId: number | undefined, optionIndex: number): Promise<void> {
    this.stops.next();
    this.respond(chatId, { optionIndex, optionState: OptionState.PENDING });
    try {
      await this.opts().onOptionSelected?.(chatId, optionIndex);
    } catch (error) {
      this.dismiss()(error, 'error');
      return;
    }
    this.respond(chatId, { optionIndex, optionState: OptionState.SUCCESS });
    if (this.message().length === 1) {
      setTimeout(() => this.dismiss()(undefined, 'reply'), timeToSeeAnswer);
    }
  }

  private respond(chatId: number | undefined, response: OptionResponse): void {
    this.responses.update((responses) => new Map(responses).set(chatId, response));
  }
}
