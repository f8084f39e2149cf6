import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { NEVER, of, Subject } from 'rxjs';

import { ActiveJob } from '../../jobs/model/active-job';
import { LocalNotices } from '../../platform/local-notices';
import { firstValue } from '../../ui/streams';
import { AppBackgroundCoreService } from '../device/app-background-core.service';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { AlertPresenterService } from './alert-presenter.service';

describe('AlertPresenterService', () => {
  let alerts: AlertPresenterService;
  const handleError = vi.fn();

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideTranslateService(), { provide: ErrorHandler, useValue: { handleError } }],
    });
    const translate = TestBed.inject(TranslateService);
    translate.setTranslation('en', {
      common: { ok: 'Ok', cancel: 'Cancel' },
      greeting: 'Your name is <b>{{ name }}</b>, welcome',
    });
    translate.use('en');
    alerts = TestBed.inject(AlertPresenterService);
  });

  const find = (selector: string) => vi.waitUntil(() => document.querySelector<HTMLElement>(selector));
  async function tap(button: string): Promise<void> {
    const buttons = () => [...document.querySelectorAll<HTMLElement>('button')];
    (await vi.waitUntil(() => buttons().find(({ textContent }) => textContent === button))).click();
  }

  it('takes markup from the own texts only', async () => {
    const markup = '<img src="x"> <b>bold</b>';
    await alerts.show({ message: { key: 'greeting', params: { name: markup } } });
    const message = await find('.alert-message');
    expect(message.textContent).toBe(`Your name is ${markup}, welcome`);
    expect(message.querySelector('b')?.textContent).toBe(markup);
    expect(message.querySelector('img')).toBeNull();

    const alert = await alerts.show({ message: { text: '' } });
    alert.setMessage({ text: markup });
    expect(document.querySelectorAll('.alert-message')[1].innerHTML).toBe(
      '&lt;img src="x"&gt; &lt;b&gt;bold&lt;/b&gt;',
    );
  });

  it.each([
    { button: 'Ok', isConfirmed: true },
    { button: 'Cancel', isConfirmed: false },
  ])('takes $button for $isConfirmed', async ({ button, isConfirmed }) => {
    const answer = alerts.confirm({ message: 'greeting' });
    await tap(button);
    await expect(answer).resolves.toBe(isConfirmed);
  });

  it('has the answer of a driver who puts the phone away at once', async () => {
    const answer = alerts.confirm({ message: 'greeting' });
    const alert = (await find('ion-alert:not(.overlay-hidden)')) as HTMLIonAlertElement;
    // Behind another app nothing moves.
    const play = () => new Promise(() => undefined);
    alert.leaveAnimation = () => ({ beforeAddWrite: () => undefined, play }) as never;
    await tap('Ok');
    await expect(answer).resolves.toBe(true);
  });

  /** What lies over the page, by its text. */
  const shown = () =>
    [...document.querySelectorAll('ion-alert, ion-action-sheet, ion-loading, ion-toast')]
      .filter(({ classList }) => !classList.contains('overlay-hidden'))
      .map(({ textContent }) => textContent);
  const settle = () => new Promise((resolve) => setTimeout(resolve, 100));

  it.each(['setIsOnJobOffer', 'setIsOnFojOffer'] as const)(
    'keeps what can wait off an offer (%s), in its order, and drops what is out of date by then',
    async (setOffer) => {
      const state = TestBed.inject(AppStateService);
      const change = new Subject<void>();
      state[setOffer](7);
      const work = new Subject<void>();
      const working = alerts.whileLoading({ text: 'Working' }, () => firstValue(work));
      const stale = alerts.ask({ message: { text: 'Stale' }, until: change });
      const news = alerts.show({ message: { text: 'News' } });
      const question = alerts.confirm({ message: { text: 'Reject?' }, aboutOffer: 7 });
      const emergency = alerts.confirm({ message: { text: 'Emergency?' }, isUrgent: true });
      await settle();
      expect(shown()).toEqual(['Reject?CancelOk', 'Emergency?CancelOk']);
      change.next();
      await expect(stale).resolves.toEqual({ inputs: {} });
      await tap('Cancel');
      await question;
      await tap('Cancel');
      await emergency;

      state[setOffer](0);
      await news;
      expect(shown()).toEqual(['Working', 'NewsOk']);
      const levels = [...document.querySelectorAll<HTMLElement>('ion-loading, ion-alert')];
      const [loading, alert] = levels.map(({ style }) => Number(style.zIndex));
      expect(loading).toBeLessThan(alert);
      work.next();
      await working;
    },
  );

  it('asks the same question once, and others over it', async () => {
    const choices = [{ text: { text: 'Map' }, value: 1 }];
    const isSure = () => alerts.confirm({ message: { key: 'greeting', params: { name: 'Ann' } } });
    const first = isSure();
    await expect(isSure()).resolves.toBe(false);
    const choice = alerts.choose({ choices });
    await expect(alerts.choose({ choices })).resolves.toBeUndefined();
    const other = alerts.confirm({ message: { text: 'Emergency?' }, yes: { text: 'Help' } });
    await tap('Help');
    await expect(other).resolves.toBe(true);
    await tap('Map');
    await expect(choice).resolves.toBe(1);
    await tap('Ok');
    await expect(first).resolves.toBe(true);

    const again = isSure();
    await tap('Ok');
    await expect(again).resolves.toBe(true);
  });

  it('asks about each offer anew, and no more once another one has taken its place', async () => {
    const state = TestBed.inject(AppStateService);
    const rejects = (id: number) => {
      state.setIsOnJobOffer(id);
      return alerts.confirm({ message: { text: 'Reject?' }, aboutOffer: id });
    };
    const first = rejects(7);
    await find('ion-alert:not(.overlay-hidden)');
    state.setIsOnJobOffer(8);
    await expect(first).resolves.toBe(false);
    const second = rejects(8);
    await tap('Ok');
    await expect(second).resolves.toBe(true);
  });

  it('shows a toast again that had to make room for an offer, if it is known to be true by then', async () => {
    const state = TestBed.inject(AppStateService);
    const change = new Subject<void>();
    const isShown = () => document.querySelector('ion-toast:not(.overlay-hidden)') !== null;
    const makeRoom = async (meanwhile?: () => void) => {
      state.setIsOnFojOffer(7);
      await vi.waitFor(() => expect(isShown()).toBe(false));
      meanwhile?.();
      state.setIsOnFojOffer(0);
      await settle();
      return isShown();
    };
    await alerts.toast({ message: { text: 'News' }, until: change });
    await expect(makeRoom()).resolves.toBe(true);
    await expect(makeRoom(() => change.next())).resolves.toBe(false);
    await alerts.toast({ message: { text: 'Not accepted' } });
    await expect(makeRoom()).resolves.toBe(false);
  });

  it('keeps an urgent toast over an offer', async () => {
    const state = TestBed.inject(AppStateService);
    const toasts = () => document.querySelectorAll('ion-toast:not(.overlay-hidden)').length;
    state.setIsOnJobOffer(7);
    await alerts.toast({ message: { text: 'Not sent' }, isUrgent: true });
    state.setIsOnJobOffer(0);
    state.setIsOnJobOffer(8);
    await settle();
    expect(toasts()).toBe(1);
  });

  it.each([
    ['job offer', () => TestBed.inject(AppStateService).setIsOnJobOffer(7)],
    ['street hire', () => TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({}))],
  ])('makes room for a %s, but for news and what has to be answered', async (_, begin) => {
    const choices = [{ text: { text: 'Map' }, value: 1 }];
    const ofPage = alerts.ask({ message: { text: 'No entry' }, closesOnJobOffer: true });
    const question = alerts.confirm({ message: { text: 'Sure?' } });
    const choice = alerts.choose({ choices });
    const news = await alerts.show({ message: { text: 'News' } });
    const money = alerts.confirm({ message: { text: 'Paid?' }, closesOnJobOffer: false });
    await vi.waitFor(() => expect(shown()).toHaveLength(5));
    begin();

    await expect(ofPage).resolves.toEqual({ role: 'job-offer', inputs: {} });
    await expect(question).resolves.toBe(false);
    await expect(choice).resolves.toBeUndefined();
    await vi.waitFor(() => expect(shown()).toEqual(['NewsOk', 'Paid?CancelOk']));
    await news.close();
    await tap('Ok');
    await expect(money).resolves.toBe(true);
  });

  it('closes when it is out of date, be it that from the start', async () => {
    const news = new Subject<void>();
    const first = alerts.ask({ message: 'greeting', until: of(true) });
    const second = alerts.ask({ message: { text: 'News' }, until: news });
    await expect(first).resolves.toMatchObject({ role: undefined });
    expect(document.querySelectorAll('ion-alert')).toHaveLength(1);
    news.next();
    await expect(second).resolves.toMatchObject({ role: undefined });
  });

  it('closes when the work of a button has ended, unless that says no', async () => {
    const work = new Subject<void>();
    const login = vi.fn().mockReturnValueOnce(false).mockReturnValueOnce(firstValue(work));
    const answer = alerts.ask({
      inputs: [{ name: 'password', type: 'password', value: 'secret' }],
      buttons: [{ text: 'common.ok', role: 'login', handler: login }],
    });
    await tap('Ok');
    await tap('Ok');
    await tap('Ok');
    expect(login.mock.calls).toEqual([[{ password: 'secret' }], [{ password: 'secret' }]]);

    work.error(new Error('offline'));
    await expect(answer).resolves.toEqual({ role: 'login', inputs: { password: 'secret' } });
    expect(handleError).toHaveBeenCalledWith(new Error('offline'));
  });

  it('gives the chosen value, and none when the driver makes no choice', async () => {
    const choices = ['Map', 'Queue'].map((text, value) => ({ text: { text }, value }));
    const first = alerts.choose({ choices });
    await tap('Queue');
    await expect(first).resolves.toBe(1);

    const second = alerts.choose({ choices });
    await tap('Cancel');
    await expect(second).resolves.toBeUndefined();
  });

  it('ends the loading with the work, also when that fails', async () => {
    const work = alerts.whileLoading('greeting', async () => {
      expect((await find('ion-loading')).textContent).toContain('Your name is');
      throw new Error('offline');
    });
    await expect(work).rejects.toThrow('offline');
    await vi.waitFor(() => expect(document.querySelector('ion-loading')).toBeNull());
  });

  it('does not wait for the driver to come back with what is urgent', async () => {
    vi.spyOn(TestBed.inject(AppBackgroundCoreService).inBackground, 'value', 'get').mockReturnValue(true);
    const notify = vi.spyOn(TestBed.inject(LocalNotices), 'show').mockResolvedValue();
    // An alert needs a frame to be made.
    vi.spyOn(TestBed.inject(AlertController), 'create').mockReturnValue(new Promise(() => undefined));
    void alerts.show({ header: 'greeting', message: { text: 'End of day' }, hasNotice: true });
    await vi.waitFor(() => expect(notify).toHaveBeenCalledOnce());
    expect(notify.mock.lastCall).toMatchObject([{ text: 'End of day', channel: 'Error', sound: true }]);
  });

  it('goes on loading under an offer, until another job is held', async () => {
    const state = TestBed.inject(AppStateService);
    const store = TestBed.inject(DeviceStoreService);
    const load = () => void alerts.whileLoading('greeting', () => firstValue(NEVER));
    const isLoading = () => document.querySelector('ion-loading') !== null;
    load();
    await find('ion-loading:not(.overlay-hidden)');
    // A login that finds the driver's job goes on.
    state.setSession({ jwt: 'token' });
    store.setActiveJob(ActiveJob.init({ id: 1 }));
    state.setIsOnJobOffer(2);
    state.setIsOnJobOffer(0);
    await settle();
    expect(isLoading()).toBe(true);

    document.body.replaceChildren();
    load();
    await find('ion-loading:not(.overlay-hidden)');
    store.setActiveJob(ActiveJob.init({ id: 2 }));
    await vi.waitFor(() => expect(isLoading()).toBe(false));
  });
});
