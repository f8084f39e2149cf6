import { TestBed } from '@angular/core/testing';

import { SecondTapFilter } from './second-tap-filter';

interface Tap {
  /** The element that gets it, by its id. */
  readonly on: string;
  /** When and where, in milliseconds and pixels from the first. */
  readonly at?: number;
  readonly x?: number;
  /** What lay there as the finger came down. */
  readonly over?: string;
  /** The first one did not take away what it met. */
  readonly isBeside?: boolean;
  /** "press" for a scroll, or until a busy phone gets to the "click"; "key" for no finger at all. */
  readonly only?: 'press' | 'click' | 'key';
  /** How long the finger stays, or the phone takes, in milliseconds. */
  readonly lasts?: number;
  /** How far the clock of the taps is behind, in milliseconds. */
  readonly behind?: number;
}

describe('SecondTapFilter', () => {
  const taken: string[] = [];

  beforeEach(() => {
    taken.length = 0;
    document.body.innerHTML = `
      <button id="dismiss"></button>
      <tolvex-button id="greyed"><button id="paid"><span></span></button></tolvex-button>
      <div id="arrive"></div>
      <button id="sos" data-call-for-help></button>
      <button id="yes" data-confirm-help></button>
      <p id="text"></p>`;
    document
      .querySelector('#arrive')
      ?.attachShadow({ mode: 'open' })
      .append(document.createElement('button'));
    for (const element of document.querySelectorAll('[id]')) {
      element.addEventListener('click', (event) => {
        event.stopPropagation();
        taken.push(element.id);
      });
    }
    TestBed.inject(SecondTapFilter).onReady();
  });

  // This page has no layout.
  afterEach(() => {
    Reflect.deleteProperty(document, 'elementFromPoint');
    vi.restoreAllMocks();
  });

  const find = (id: string) => {
    const element = document.getElementById(id);
    return element?.shadowRoot?.querySelector('button') ?? element?.querySelector(':scope > span') ?? element;
  };

  const tap = ({ on, at = 0, x = 0, over = on, isBeside, only, lasts = 0, behind = 0 }: Tap) => {
    document.elementFromPoint = () => find(isBeside ? 'dismiss' : on);
    vi.spyOn(performance, 'now').mockReturnValue(5000 + at + lasts);
    const place = { bubbles: true, composed: true, cancelable: true, clientX: 100 + x, clientY: 100 };
    if (only !== 'key' && only !== 'click') {
      const press = new PointerEvent('pointerdown', place);
      Object.defineProperty(press, 'timeStamp', { value: 5000 + at - behind });
      find(over)?.dispatchEvent(press);
    }
    if (only !== 'press') {
      find(on)?.dispatchEvent(new MouseEvent('click', { ...place, detail: only === 'key' ? 0 : 1 }));
    }
  };

  it.each<[string, Tap[], string[]]>([
    [
      'a button that the first has uncovered',
      [{ on: 'dismiss' }, { on: 'paid', at: 310, x: 20 }],
      ['dismiss'],
    ],
    [
      'one that only the end of the second uncovers',
      [{ on: 'dismiss' }, { on: 'paid', at: 120, over: 'dismiss' }],
      ['dismiss'],
    ],
    [
      'one that a busy phone uncovers after both',
      [
        { on: 'dismiss', only: 'press' },
        { on: 'dismiss', at: 120, only: 'press' },
        { on: 'dismiss', only: 'click' },
        { on: 'paid', at: 120, only: 'click' },
      ],
      ['dismiss'],
    ],
    ['one in the shadow tree of a control', [{ on: 'dismiss' }, { on: 'arrive', at: 120 }], ['dismiss']],
    ['one that still looks disabled', [{ on: 'dismiss' }, { on: 'greyed', at: 120 }], ['dismiss']],
    [
      'any with the third or fourth',
      [{ on: 'dismiss' }, { on: 'paid', at: 250 }, { on: 'paid', at: 500 }, { on: 'arrive', at: 750 }],
      ['dismiss'],
    ],
    [
      'any with the third, where the second met nothing',
      [{ on: 'dismiss' }, { on: 'text', at: 300 }, { on: 'paid', at: 600 }],
      ['dismiss', 'text'],
    ],
    [
      'any, with a slow thumb',
      [
        { on: 'dismiss', lasts: 250 },
        { on: 'paid', at: 430, lasts: 250 },
        { on: 'paid', at: 860, lasts: 250 },
      ],
      ['dismiss'],
    ],
    [
      'the question after a call for help, but not the third',
      [{ on: 'sos' }, { on: 'yes', at: 300 }, { on: 'yes', at: 600 }],
      ['sos', 'yes'],
    ],
    [
      'the question after a call for help beside a dialog',
      [{ on: 'dismiss' }, { on: 'yes', at: 300 }, { on: 'yes', at: 600 }],
      ['dismiss', 'yes'],
    ],
  ])('keeps the second of two taps from %s', (_case, taps, expected) => {
    taps.forEach(tap);
    expect(taken).toEqual(expected);
  });

  it.each<[string, Tap[], string[]]>([
    [
      'that the driver has had time to see',
      [{ on: 'dismiss' }, { on: 'paid', at: 330 }],
      ['dismiss', 'paid'],
    ],
    [
      'of several at a steady pace',
      [
        { on: 'dismiss', lasts: 100 },
        { on: 'paid', at: 450, lasts: 100 },
        { on: 'arrive', at: 900, lasts: 100 },
      ],
      ['dismiss', 'paid', 'arrive'],
    ],
    [
      'beside the first one',
      [{ on: 'dismiss' }, { on: 'paid', at: 120, x: 40, isBeside: true }],
      ['dismiss', 'paid'],
    ],
    [
      'elsewhere, while the phone was busy',
      [
        { on: 'dismiss', only: 'press' },
        { on: 'paid', at: 120, x: 60, only: 'press' },
        { on: 'dismiss', only: 'click' },
        { on: 'paid', x: 60, only: 'click' },
      ],
      ['dismiss', 'paid'],
    ],
    [
      'where taps have a clock of their own',
      [
        { on: 'dismiss', behind: 60_000 },
        { on: 'paid', at: 330, behind: 60_000 },
      ],
      ['dismiss', 'paid'],
    ],
    ['in another place', [{ on: 'dismiss' }, { on: 'paid', at: 120, x: 60 }], ['dismiss', 'paid']],
    ['after another on it', [{ on: 'paid' }, { on: 'paid', at: 120 }], ['paid', 'paid']],
    ['after one while it was greyed', [{ on: 'greyed' }, { on: 'paid', at: 120 }], ['greyed', 'paid']],
    ['after one beside all buttons', [{ on: 'text' }, { on: 'paid', at: 120 }], ['text', 'paid']],
    [
      'after a scroll',
      [
        { on: 'dismiss', only: 'press' },
        { on: 'paid', at: 120 },
      ],
      ['paid'],
    ],
    ['that calls for help', [{ on: 'dismiss' }, { on: 'sos', at: 120 }], ['dismiss', 'sos']],
    [
      'by a key',
      [{ on: 'dismiss' }, { on: 'text', at: 120, only: 'press' }, { on: 'paid', only: 'key' }],
      ['dismiss', 'paid'],
    ],
  ])('lets a button have a tap %s', (_case, taps, expected) => {
    taps.forEach(tap);
    expect(taken).toEqual(expected);
  });

  describe('where a dialog closes', () => {
    /** With a button that reaches 200 pixels to either side. */
    const open = (style = '') => {
      document.body.insertAdjacentHTML('beforeend', `<ion-alert style="${style}"></ion-alert>`);
      const dialog = document.querySelector('ion-alert:last-child') as Element;
      const button = document.querySelector('#dismiss') as Element;
      button.getBoundingClientRect = () => ({ left: -100, right: 300, top: 0, bottom: 200 }) as DOMRect;
      dialog.append(button);
      return dialog;
    };
    const close = (dialog: Element | null, at = 1000) => {
      vi.spyOn(performance, 'now').mockReturnValue(5000 + at);
      dialog?.dispatchEvent(new Event('willDismiss'));
      dialog?.remove();
    };

    it.each<[string, Tap[], Tap, string[]]>([
      ['by itself, takes the tap that was meant for it', [], { on: 'paid', at: 1310, x: 150 }, []],
      [
        'by itself under the finger',
        [{ on: 'paid', at: 990, only: 'press' }],
        { on: 'paid', at: 1010, only: 'click' },
        [],
      ],
      ['by itself, leaves a call for help', [], { on: 'sos', at: 1100 }, ['sos']],
      ['by itself, leaves what lies beside it', [], { on: 'paid', at: 1100, x: 250 }, ['paid']],
      [
        'by a tap, leaves what lies elsewhere',
        [{ on: 'dismiss', at: 990 }],
        { on: 'paid', at: 1200, x: 60 },
        ['dismiss', 'paid'],
      ],
      [
        'only some time after a tap, takes the next one on the spot',
        [{ on: 'dismiss', at: 700 }],
        { on: 'paid', at: 1200 },
        ['dismiss'],
      ],
    ])('%s', (_case, before, after, expected) => {
      const dialog = open();
      before.forEach(tap);
      close(dialog);
      tap(after);
      expect(taken).toEqual(expected);
    });

    it('keeps the tap that was meant for one of several that close together', () => {
      const dialog = open();
      document.body.insertAdjacentHTML('beforeend', '<ion-loading></ion-loading>');
      close(dialog);
      close(document.querySelector('ion-loading'));
      tap({ on: 'paid', at: 1100 });
      expect(taken).toEqual([]);
    });

    it.each([
      ['under another one', 'z-index: 1'],
      ['unseen', 'visibility: hidden'],
    ])('lets what lies there have the tap if that was %s', (_case, style) => {
      const dialog = open(style);
      document.body.insertAdjacentHTML('beforeend', '<ion-modal style="z-index: 2"></ion-modal>');
      close(dialog);
      tap({ on: 'paid', at: 1100 });
      expect(taken).toEqual(['paid']);
    });
  });
});
