import { afterNextRender, Component, DestroyRef, ElementRef, inject, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { DeviceStoreService } from '../app/state/device-store.service';
import { isMapsDisabled } from '../maps/is-maps-disabled';

/** In pixels a millisecond: slower moves are not meant. */
const flickVelocity = 0.5;
/** Two moves that are told closer together would make a flick of a finger that trembles. In milliseconds. */
const shortestMove = 8;
/** How long after a flick a tap is only its end, in milliseconds. */
const flickEnd = 300;

/**
 * The sheet at the foot of the job's page. Docked, it shows what is marked `docked` and leaves the rest of the screen to
 * the map; open, it shows what is marked `notDocked`. Without a map it is always open. What has no mark stays under
 * it. The browser lays it out, so its height is only needed by what lies behind.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the established name
  selector: 'bottom-drawer',
  imports: [TranslatePipe],
  templateUrl: './bottom-drawer.component.html',
  styleUrl: './bottom-drawer.component.css',
  host: { '[class.locked]': 'shouldLockBottomDrawerOpen' },
})
export class BottomDrawerComponent {
  private readonly preferences = inject(DeviceStoreService).devicePreferences.value;
  private readonly drawer = viewChild.required<ElementRef<HTMLElement>>('drawer');
  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');

  readonly shouldLockBottomDrawerOpen = isMapsDisabled(this.preferences);
  readonly isDocked = signal(
    !this.shouldLockBottomDrawerOpen && !this.preferences?.shouldStartBottomDrawerOpen,
  );
  /** What the docked drawer takes of the page, in pixels; 0 until it was docked for the first time. */
  readonly minimumDrawerHeight = signal(0);

  private shown?: { readonly isDocked: boolean; readonly height: number };
  private lastMove?: PointerEvent;
  private isFlick = false;
  private lastFlick = -Infinity;

  constructor() {
    const heights = new ResizeObserver(() => this.onResize());
    afterNextRender(() => heights.observe(this.drawer().nativeElement));
    inject(DestroyRef).onDestroy(() => heights.disconnect());
  }

  /** For something new in the open drawer, however far the driver has scrolled. */
  showTop(): void {
    this.content().nativeElement.scrollTop = 0;
  }

  protected onPress(event: PointerEvent): void {
    this.lastMove = event;
    this.isFlick = false;
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
  }

  protected onMove(event: PointerEvent): void {
    if (this.lastMove) {
      const time = Math.max(event.timeStamp - this.lastMove.timeStamp, shortestMove);
      const velocity = (this.lastMove.clientY - event.clientY) / time;
      if (Math.abs(velocity) > flickVelocity) {
        this.isDocked.set(velocity < 0);
        this.isFlick = true;
      }
      this.lastMove = event;
    }
  }

  protected onRelease({ timeStamp }: Event): void {
    this.lastMove = undefined;
    this.lastFlick = this.isFlick ? timeStamp : this.lastFlick;
  }

  protected onTap({ timeStamp }: Event): void {
    if (timeStamp - this.lastFlick > flickEnd) {
      this.isDocked.update((isDocked) => !isDocked);
    }
  }

  private onResize(): void {
    const height = this.drawer().nativeElement.offsetHeight;
    const isDocked = this.isDocked();
    if (this.shown && this.shown.isDocked !== isDocked) {
      this.slideFrom(height - this.shown.height);
    }
    this.shown = { isDocked, height };
    if (isDocked) {
      this.minimumDrawerHeight.set(height);
    }
  }

  private slideFrom(offset: number): void {
    this.sheet().nativeElement.animate([{ transform: `translateY(${offset}px)` }, { transform: 'none' }], {
      duration: 350,
      easing: 'cubic-bezier(.12, .89, .63, .92)',
    });
  }
}
