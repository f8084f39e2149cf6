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
      text: () => TestBed.inject(TranslateService).instant('common.cancel') as string,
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
