import { Component, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

import mobile from '../assets/svgs/icons/mobile.svg' with { loader: 'text' };
import options from '../assets/svgs/icons/options.svg' with { loader: 'text' };
import password from '../assets/svgs/icons/password.svg' with { loader: 'text' };
import unchecked from '../assets/svgs/icons/unchecked.svg' with { loader: 'text' };

/** Those of the first screen come with the app: the browser sets up a document for each that is a file. */
const drawings: Partial<Record<string, string>> = { mobile, options, password, unchecked };

/**
 * An icon of `assets/svgs/icons` by its file name, in the colour of the text around it. It is decoration:
 * a button that shows nothing else needs a label of its own.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'svg-icon',
  template: `<span [class.file]="!drawing()" [innerHTML]="drawing()"></span>{{ label() }}`,
  styles: `
    :host {
      position: relative;
      display: inline-flex;
      flex: none;
      align-items: center;
      justify-content: center;
      /* Grows with the driver's font size, as the text beside it does. */
      --side: calc(var(--size) * (0.5px + 0.03125rem) * var(--app-scale, 1));
      width: var(--side);
      height: var(--side);
      font-size: var(--app-text-s);
      vertical-align: middle;
    }

    span {
      position: absolute;
      inset: 0;
    }

    .file {
      background: currentColor;
      mask: var(--icon) center / contain no-repeat;
    }
  `,
  host: {
    '[attr.aria-hidden]': '!label()',
    '[style.--icon]': 'file()',
    '[style.--size]': 'pixels()',
    '[style.--side.px]': 'customSize()',
    '[style.color]': 'color() || null',
  },
})
export class SvgIconComponent {
  readonly name = input.required<string>();
  /** A short text drawn over the icon's middle. */
  readonly label = input('');
  /** "extra-small", "small" or "large"; any other is the normal size. */
  readonly size = input('');
  /** A size in pixels, in place of `size`: it stays as it is whatever size the text has. */
  readonly customSize = input<number>();
  readonly color = input('');

  private readonly sanitizer = inject(DomSanitizer);
  protected readonly drawing = computed(() => {
    const drawing = drawings[this.name()];
    return drawing && this.sanitizer.bypassSecurityTrustHtml(drawing);
  });
  protected readonly file = computed(() =>
    this.drawing() ? null : `url('assets/svgs/icons/${this.name()}.svg')`,
  );
  protected readonly pixels = computed(() => sizes[this.size()] ?? 24);
}

const sizes: Partial<Record<string, number>> = { 'extra-small': 13, small: 16, large: 30 };
