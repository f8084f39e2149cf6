import { afterNextRender, DestroyRef, Directive, ElementRef, inject, input } from '@angular/core';

/**
 * Keeps an element's text from growing past a size when the driver chooses a larger font: the choice sets the
 * size of the page's root element, which is what this follows.
 */
@Directive({
  // eslint-disable-next-line @angular-eslint/directive-selector -- the attribute's established name
  selector: '[maxFontSize]',
})
export class FontSizeDirective {
  /** A length in pixels, such as "20px". */
  readonly maxFontSize = input.required<string>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const rootSize = new MutationObserver(() => this.calculateMaxSize());
    afterNextRender(() => {
      this.calculateMaxSize();
      rootSize.observe(document.documentElement, { attributeFilter: ['style'] });
    });
    inject(DestroyRef).onDestroy(() => rootSize.disconnect());
  }

  private calculateMaxSize(): void {
    this.element.style.fontSize = '';
    if (parseFloat(getComputedStyle(this.element).fontSize) > parseFloat(this.maxFontSize())) {
      this.element.style.fontSize = this.maxFontSize();
    }
  }
}
