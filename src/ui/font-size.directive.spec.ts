/*
 * Checks that the directive caps an element's font size as the root size changes, and removes its
 * cap once the text fits.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { FontSizeDirective } from './font-size.directive';

@Component({
  imports: [FontSizeDirective],
  template: `<p class="title" maxFontSize="20px">Sign on</p>`,
})
class Title {}

it('caps the text at every change of the font size, and lets go again', async () => {
  const root = document.documentElement;
  const styles = document.head.appendChild(document.createElement('style'));
  // The title is 1.25 times the root size: 24 gives 30px and 22 gives 27.5px, both capped at 20px,
  // while 14 gives 17.5px.
  const choose = async (rootSize: number) => {
    styles.textContent = `.title { font-size: ${rootSize * 1.25}px }`;
    root.style.fontSize = `${rootSize}px`;
    // Mutation observers report in a microtask, so they have run by the next timeout.
    await new Promise((resolve) => setTimeout(resolve));
  };
  await choose(24);
  const fixture = TestBed.createComponent(Title);
  await fixture.whenStable();
  const title: HTMLElement = fixture.nativeElement.firstChild;
  expect(title.style.fontSize).toBe('20px');

  await choose(14);
  expect(title.style.fontSize).toBe('');
  await choose(22);
  expect(title.style.fontSize).toBe('20px');

  fixture.destroy();
  styles.remove();
  root.removeAttribute('style');
});
