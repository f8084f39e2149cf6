import { EnvironmentProviders, inject, Injectable, makeEnvironmentProviders } from '@angular/core';
import {
  provideTranslateService,
  TranslateLoader,
  TranslateService,
  TranslationObject,
} from '@ngx-translate/core';
import { provideTranslateHttpLoader, TranslateHttpLoader } from '@ngx-translate/http-loader';
import { catchError, Observable, of, timeout } from 'rxjs';

import { backgroundMode, common, error, fields, login, signOff } from '../assets/i18n/en.json';
import { untilLoaded } from '../ui/inject-lazy';
import { firstValue } from '../ui/streams';

/** The first screen waits no longer than this for the texts of the phone's language, in milliseconds. */
const PATIENCE = 3000;

/**
 * What the first screen and all that comes with it can say, in English. It is part of the app, so that there are texts
 * whatever fails. The build takes no other group from the file.
 */
const firstTexts = { backgroundMode, common, error, fields, login, signOff };

/** The languages are files beside the app, but for English. */
@Injectable()
class TextsLoader extends TranslateHttpLoader {
  override getTranslation(language: string): Observable<TranslationObject> {
    return language === 'en' ? of(firstTexts) : super.getTranslation(language);
  }
}

export function provideTexts(): EnvironmentProviders {
  return makeEnvironmentProviders([
    provideTranslateService({ fallbackLang: 'en' }),
    provideTranslateHttpLoader({ prefix: 'assets/i18n/', failOnError: true }),
    { provide: TranslateLoader, useClass: TextsLoader },
  ]);
}

/** All texts in the phone's language if that is German or French, else in English. */
@Injectable({ providedIn: 'root' })
export class Texts {
  private readonly translate = inject(TranslateService);
  private english?: Promise<void>;

  /** Ends when there are texts for the first screen. */
  async load(): Promise<void> {
    const language = /^(de|fr)\b/.exec(navigator.language)?.[0] ?? 'en';
    document.documentElement.lang = language;
    await firstValue(
      this.translate.use(language).pipe(
        timeout(PATIENCE),
        catchError(() => {
          // A browser may lose the file on the way. Until it is there, the driver reads English.
          void untilLoaded(() => firstValue(this.translate.use(language)));
          return of(null);
        }),
      ),
    );
  }

  /** Ends when all English texts are there: they stand in for whatever the phone's language lacks. */
  loadAll(): Promise<void> {
    // The named type sets this import apart from the one above, so that the build gives it a file of its own.
    this.english ??= untilLoaded(() => import('../assets/i18n/en.json', { with: { type: 'json' } })).then(
      ({ default: english }) => this.translate.setTranslation('en', english),
    );
    return this.english;
  }
}
