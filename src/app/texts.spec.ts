import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';

import { provideTexts, Texts } from './texts';

describe('the texts', () => {
  function start(language: string) {
    const phone = vi.spyOn(navigator, 'language', 'get').mockReturnValue(language);
    onTestFinished(() => phone.mockRestore());
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting(), provideTexts()],
    });
    return {
      loaded: TestBed.inject(Texts).load(),
      http: TestBed.inject(HttpTestingController),
      text: (key = 'common.cancel') => TestBed.inject(TranslateService).instant(key) as string,
    };
  }

  it.each(['en-GB', 'pl', 'den'])('are English without any request on a phone in %s', async (language) => {
    const { loaded, http, text } = start(language);
    await loaded;
    expect(text()).toBe('Cancel');
    http.verify();
  });

  it('are there in the language of the phone before the first screen', async () => {
    const { loaded, http, text } = start('de-AT');
    http.expectOne('assets/i18n/de.json').flush({ common: { cancel: 'Abbrechen' } });
    await loaded;
    expect(text()).toBe('Abbrechen');
    expect(document.documentElement.lang).toBe('de');
  });

  it('are all there after the first screen, in English where the language of the phone lacks them', async () => {
    const { loaded, http, text } = start('de');
    http.expectOne('assets/i18n/de.json').flush({ common: { cancel: 'Abbrechen' } });
    await loaded;
    expect(text('dashboard.title')).toBe('dashboard.title');
    await TestBed.inject(Texts).loadAll();
    expect(text('dashboard.title')).toBe('Dashboard');
    expect(text()).toBe('Abbrechen');
  });

  it('stay English while the file of the language cannot be read, and no longer', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { loaded, http, text } = start('fr');
    http.expectOne('assets/i18n/fr.json').error(new ProgressEvent('offline'));
    await vi.advanceTimersByTimeAsync(0);
    await loaded;
    expect(text()).toBe('Cancel');
    await vi.advanceTimersByTimeAsync(60_000);
    http.expectOne('assets/i18n/fr.json').flush({ common: { cancel: 'Annuler' } });
    expect(text()).toBe('Annuler');
  });
});
