import { callForHelpBesideOverlays } from './call-for-help';

describe('callForHelpBesideOverlays', () => {
  beforeAll(callForHelpBesideOverlays);
  // This page has no layout.
  afterEach(() => Reflect.deleteProperty(document, 'elementsFromPoint'));

  it.each([
    ['an alert', 'ion-alert', 1],
    ['a loading over a message', 'app-top-dialog ion-loading', 1],
    ['a sheet', 'ion-modal', 0],
    ['an alert over a sheet', 'ion-modal ion-alert', 0],
  ])('hears a tap beside %s', (_case, names, calls) => {
    const overlays = names.split(' ').map((name) => `<${name}><ion-backdrop></ion-backdrop></${name}>`);
    document.body.innerHTML = `<button data-call-for-help><span></span></button>${overlays.join('')}`;
    const call = vi.fn();
    document.querySelector('button')?.addEventListener('click', call);
    const stack = [...document.querySelectorAll('span, ion-backdrop')].reverse();
    document.elementsFromPoint = () => stack;
    stack[0].dispatchEvent(new MouseEvent('click', { bubbles: true }));
    expect(call).toHaveBeenCalledTimes(calls);
  });
});
