import { Directive, ElementRef, inject, input, OnInit } from '@angular/core';

import { Platform } from '../platform/platform';

type PlatformStyle = 'ios' | 'md';
export type PlatformAttributes = Partial<Record<PlatformStyle, Readonly<Record<string, string>>>>;

/** Lines between rows as the phone's own settings have them. */
export const listLines: PlatformAttributes = { ios: { lines: 'full' }, md: { lines: 'inset' } };

/** Gives an element the attributes for the kind of phone, once. */
@Directive({
  // eslint-disable-next-line @angular-eslint/directive-selector -- the attribute's established name
  selector: '[app-platform]',
})
export class PlatformDirective implements OnInit {
  readonly platformAttributes = input<PlatformAttributes>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly platformStyle: PlatformStyle = inject(Platform).isIos ? 'ios' : 'md';

  ngOnInit(): void {
    for (const [name, value] of Object.entries(this.platformAttributes()?.[this.platformStyle] ?? {})) {
      if (name && value) {
        this.element.setAttribute(name, value);
      }
    }
  }
}
