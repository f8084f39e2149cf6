import { Component, DestroyRef, ElementRef, inject, signal } from '@angular/core';

/**
 * Stands over the top of a page's content, which leaves `height` free for it. It goes out of sight as the driver
 * scrolls down, and is back at once on the way up. Belongs into the slot "fixed" of the content.
 */
@Component({
  selector: 'app-sliding-block',
  template: `<ng-content />`,
  styles: `
    :host {
      position: absolute;
      z-index: 2;
      inset: 0 0 auto;
    }

    :host(:has(:focus-visible)) {
      transform: none !important;
    }
  `,
})
export class SlidingBlockComponent {
  readonly height = signal(100);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private scrolled = 0;
  private offset = 0;

  constructor() {
    // A page that lies under another has no height.
    const size = new ResizeObserver(() => this.height.set(this.element.offsetHeight || 100));
    size.observe(this.element);
    inject(DestroyRef).onDestroy(() => size.disconnect());
  }

  follow(scrollTop: number): void {
    const scrolled = Math.max(scrollTop, 0);
    this.offset = Math.min(0, Math.max(-this.height(), this.offset + this.scrolled - scrolled));
    this.scrolled = scrolled;
    this.element.style.transform = `translateY(${this.offset}px)`;
  }
}
