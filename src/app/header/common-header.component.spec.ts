/*
 * Renders the page header at a given address and reads back what the driver would see: the error
 * rows, the buttons and the count of unread messages. The link's problem and the count are
 * subjects that a test pushes values into, while sign-on goes through the real app state. `show`
 * navigates and creates the header; after each later change a test has to call `settle` before it
 * reads again.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, of } from 'rxjs';

import english from '../../assets/i18n/en.json';
import type { LinkProblem } from '../../dispatch/socket/connection';
import { WebsocketService } from '../../dispatch/socket/websocket.service';
import { AppStateService } from '../state/app-state.service';
import { CommonHeaderComponent } from './common-header.component';
import { connectionError } from './connection-error';
import { HEADER_ERRORS, HeaderError } from './header-error';
import { UnreadMessages } from './unread-messages';

describe('CommonHeaderComponent', () => {
  const problem = new BehaviorSubject<LinkProblem | null>(null);
  const count = new BehaviorSubject(0);
  const tapped = vi.fn();
  // A second error source beside the real connection error, bound to one page and with a remedy
  // that the test can observe.
  const onHome: HeaderError = {
    description: 'error.fleetInviteCodeRequired',
    supportedPages: /\/home/,
    className: 'notice',
    handler: tapped,
  };

  beforeEach(() => {
    // Both subjects outlive a test and replay their last value to a new header, so they go back to
    // their start values.
    problem.next(null);
    count.next(0);
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', children: [] }]),
        provideTranslateService({ lang: 'en' }),
        { provide: WebsocketService, useValue: { error: problem } },
        { provide: UnreadMessages, useValue: { count } },
        { provide: HEADER_ERRORS, useValue: () => Promise.resolve([connectionError, () => of(onHome)]) },
      ],
    });
    // The rows are compared by their wording, so the real texts are loaded in place of bare keys.
    TestBed.inject(TranslateService).setTranslation('en', english);
  });

  async function show(page: string, inputs: Record<string, unknown> = {}) {
    // The address has to stand before the header is created, since it decides which rows belong to
    // the page.
    await TestBed.inject(Router).navigateByUrl(page);
    const fixture = TestBed.createComponent(CommonHeaderComponent);
    Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
    await fixture.whenStable();
    const element = fixture.nativeElement as HTMLElement;
    return {
      element,
      settle: () => fixture.whenStable(),
      // Queried anew at each call, so one header can be read before and after a change.
      rows: () => Array.from(element.querySelectorAll('app-error-band > *'), (row) => row.textContent.trim()),
      badge: () => element.querySelector('ion-badge')?.textContent ?? null,
    };
  }

  it('tells that the link is down only while signed on, with its code, until the next frame', async () => {
    const { rows, settle } = await show('/settings');
    // The problem exists from here on, but nobody is signed on, so no row appears. The sign-on
    // below brings it up without a new event from the link.
    problem.next({ type: 'error' });
    await settle();
    expect(rows()).toEqual([]);

    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    await settle();
    expect(rows()).toEqual(['Connection Error. Attempting to reconnect...']);

    problem.next(null);
    problem.next({ type: 'close', code: 1006 });
    // This problem carries no code, yet the row keeps the 1006 of the close before it. The null
    // further down ends both the row and the problem.
    problem.next({ type: 'error' });
    await settle();
    expect(rows()).toEqual(['Connection Error 1006. Attempting to reconnect...']);

    problem.next(null);
    await settle();
    expect(rows()).toEqual([]);
  });

  it('keeps the rows of a page to that page, and runs their remedy at a tap', async () => {
    // The pattern asks for "/home" somewhere in the address, so a page below it matches too.
    const { element, rows } = await show('/home/job/7');
    expect(rows()).toEqual(['No Fleet, tap to enter invite code']);
    element.querySelector<HTMLElement>('app-error-band button')?.click();
    expect(tapped).toHaveBeenCalledOnce();
    expect((await show('/settings')).rows()).toEqual([]);
  });

  // A back route puts the way back in place of the menu. `hideBackButton` overrides this when it
  // is set: true leaves neither, an explicit false shows both, even without a route.
  it.each<[string, Record<string, unknown>, string[]]>([
    ['the menu', {}, ['ion-menu-button']],
    ['the way back', { defaultBackRoute: '/home' }, ['ion-back-button']],
    ['nothing', { defaultBackRoute: '/home', hideBackButton: true }, []],
    ['both', { hideBackButton: false }, ['ion-back-button', 'ion-menu-button']],
  ])('offers %s with %o', async (_, inputs, buttons) => {
    const { element } = await show('/settings', inputs);
    const shown = Array.from(element.querySelectorAll('ion-buttons > *'), (button) => button.localName);
    // The unread badge is left out, as it is no button.
    expect(shown.filter((name) => name !== 'app-unread-badge')).toEqual(buttons);
  });

  it('counts the unread messages up to 9', async () => {
    const { badge, settle } = await show('/home');
    expect(badge()).toBeNull();
    count.next(9);
    await settle();
    expect(badge()).toBe('9');
    // Nine is the last count shown as a number; ten becomes "9+".
    count.next(10);
    await settle();
    expect(badge()).toBe('9+');

    // The count is still 10 here; signing on alone takes the badge away.
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    await settle();
    expect(badge()).toBeNull();
  });
});
