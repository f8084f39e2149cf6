/*
 * Shows the info cards in a row that scrolls sideways and moves on by itself every five seconds
 * while it is displayed. The scroll position is the one source for the current card: advancing
 * only scrolls, and the scroll event then updates the position and the dots. A touch ends the
 * automatic moves.
 */
import { Component, computed, DestroyRef, ElementRef, inject, input, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toObservable, toSignal } from '@angular/core/rxjs-interop';
import { EMPTY, interval, NEVER, Observable, switchMap } from 'rxjs';

import { DriverInfoCardsService } from './driver-info-cards.service';
import { InfoCard, InfoCardType } from './info-card';
import { InfoCardComponent } from './info-card.component';

/** How long each card stays, in milliseconds. */
const cardTime = 5000;

/** What the driver may want to know before the shift: one card at a time, which the driver can push on. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'driver-info-cards',
  imports: [InfoCardComponent],
  template: `
    <div class="room" [class.empty]="cards().length === 0">
      <div #slides class="slides" (scroll)="onScroll()" (pointerdown)="isTouched.set(true)">
        @for (card of cards(); track $index) {
          <info-card [card]="card" />
        }
      </div>
      <div class="dots" aria-hidden="true">
        @if (cards().length > 1) {
          @for (card of cards(); track $index) {
            <i [class.active]="$index === current()"></i>
          }
        }
      </div>
    </div>
  `,
  styleUrl: './driver-info-cards.component.css',
})
export class DriverInfoCardsComponent {
  private readonly service = inject(DriverInfoCardsService);
  private readonly slides = viewChild.required<ElementRef<HTMLElement>>('slides');

  readonly isBeingDisplayed = input.required<Observable<boolean>>();

  /**
   * The input is itself a stream; switchMap follows its values and changes over if the parent
   * passes another one.
   */
  private readonly displayed = toObservable(this.isBeingDisplayed).pipe(switchMap((displayed) => displayed));
  /**
   * While hidden, the switch to NEVER unsubscribes from the service but emits nothing, so the last
   * cards stay in the signal.
   */
  protected readonly cards = toSignal<readonly InfoCard[], readonly InfoCard[]>(
    this.displayed.pipe(switchMap((isDisplayed) => (isDisplayed ? this.service.cards : NEVER))),
    { initialValue: [{ type: InfoCardType.SKELETON_CARD }] },
  );
  private readonly position = signal(0);
  /**
   * Keeps the index within a list that has shrunk: position 3 with two cards left gives 1.
   */
  protected readonly current = computed(() => Math.min(this.position(), this.cards().length - 1));
  /** A driver who has moved the cards reads on in peace. */
  protected readonly isTouched = signal(false);

  constructor() {
    // Read once, on creation. With reduced motion no timer starts, and the driver moves the cards
    // by hand.
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.displayed
      .pipe(
        switchMap((isDisplayed) => (isDisplayed && !isCalm ? interval(cardTime) : EMPTY)),
        takeUntilDestroyed(inject(DestroyRef)),
      )
      .subscribe(() => this.advance());
  }

  protected onScroll(): void {
    // scrollLeft is negative in right-to-left layouts, hence the absolute value. At 740 with a
    // width of 360 the ratio is about 2.06, which makes the third card, index 2, current.
    const { scrollLeft, clientWidth } = this.slides().nativeElement;
    this.position.set(Math.round(Math.abs(scrollLeft) / clientWidth));
  }

  private advance(): void {
    const count = this.cards().length;
    if (count > 1 && !this.isTouched()) {
      const slides = this.slides().nativeElement;
      // The remainder wraps round: from index 2 of three cards the next is 3 % 3, so 0.
      slides.scrollTo({ left: ((this.current() + 1) % count) * slides.clientWidth, behavior: 'smooth' });
    }
  }
}
