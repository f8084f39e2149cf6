import { DestroyRef, DOCUMENT, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, Observable } from 'rxjs';

/** From one tap to the next of a driver who is in doubt, in milliseconds. */
const doubt = 400;
/** How far apart the two may be, in pixels: not as far as two buttons. */
const spot = 48;
/** While it is greyed, it takes the tap itself, not the button inside. */
const greyed = 'tolvex-button';
/** What takes taps. Ionic's controls have one of these inside; of the list of messages, the background is one. */
const controls = `a, button, input, label, select, textarea, ion-backdrop, app-chat-messages-modal, ${greyed}`;

interface Press {
  readonly time: number;
  readonly x: number;
  readonly y: number;
}

/**
 * Who is in doubt taps twice. By the second tap, the first may have closed a dialog or opened a page: the second would
 * land on a button that the driver has not seen yet, and end the job. So on the same spot it does nothing, unless it meets
 * the same control again, or calls for help.
 */
@Injectable({ providedIn: 'root' })
export class SecondTapFilter {
  private readonly document = inject(DOCUMENT);
  private readonly destroyRef = inject(DestroyRef);
  private press?: Press;
  /** The last tap that did something, or the last of those in doubt that followed it. */
  private last?: Press & { readonly control: Element };

  onReady(): void {
    // Its time is that of the finger, however late a slow phone gets to it.
    this.on('pointerdown').subscribe(({ timeStamp, clientX, clientY }) => {
      this.press = { time: timeStamp, x: clientX, y: clientY };
    });
    this.on('click').subscribe((event) => {
      const { press, last } = this;
      // Not where the finger came down: the dialog may have gone since.
      const control = event
        .composedPath()
        .find((target): target is Element => target instanceof Element && target.matches(controls));
      // Keys and code click without a finger, and a label has its field clicked, too.
      if (!press || !control || event.detail === 0) {
        return;
      }
      this.press = undefined;
      if (
        last &&
        control !== last.control &&
        isInDoubt(last, press) &&
        !control.matches('[data-call-for-help]')
      ) {
        event.preventDefault();
        event.stopImmediatePropagation();
        this.last = { ...press, control: last.control };
      } else if (!control.matches(greyed)) {
        this.last = { ...press, control };
      }
    });
  }

  /** Before anybody else hears of it. */
  private on(event: 'pointerdown' | 'click'): Observable<PointerEvent> {
    return fromEvent<PointerEvent>(this.document, event, { capture: true }).pipe(
      takeUntilDestroyed(this.destroyRef),
    );
  }
}

function isInDoubt(last: Press, { time, x, y }: Press): boolean {
  return time - last.time < doubt && Math.hypot(x - last.x, y - last.y) < spot;
}
