import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { of, Subject } from 'rxjs';

import { firstValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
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
  afterEach(() => document.body.replaceChildren());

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

  it('makes room for a job offer where it is told to', async () => {
    const answer = alerts.ask({ message: 'greeting', closesOnJobOffer: true });
    const other = await alerts.show({ message: 'greeting' });
    TestBed.inject(AppStateService).setIsOnJobOffer(7);

    await expect(answer).resolves.toEqual({ role: 'job-offer', inputs: {} });
    expect(document.querySelectorAll('ion-alert')).toHaveLength(1);
    await other.close();
  });

  it('closes when it is out of date, be it that from the start', async () => {
    const news = new Subject<void>();
    const first = alerts.ask({ message: 'greeting', until: of(true) });
    const second = alerts.ask({ message: 'greeting', until: news });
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
});
