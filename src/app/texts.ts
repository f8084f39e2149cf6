import { EnvironmentProviders, inject, Injectable, makeEnvironmentProviders } from '@angular/core';
import {
  provideTranslateService,
  TranslateLoader,
  TranslateService,
  TranslationObject,
} from '@ngx-translate/core';
import { provideTranslateHttpLoader, TranslateHttpLoader } from '@ngx-translate/http-loader';
import { catchError, firstValueFrom, Observable, of, timeout } from 'rxjs';

import english from '../assets/i18n/en.json';
import { untilLoaded } from '../ui/inject-lazy';

/** The first screen waits no longer than this for the texts of the phone's language, in milliseconds. */
const PATIENCE = 3000;

/** English comes with the app itself, so that there are texts whatever fails; other languages are files beside it. */
@Injectable()
class TextsLoader extends TranslateHttpLoader {
  override getTranslation(language: string): Observable<TranslationObject> {
    return language === 'en' ? of(english) : super.getTranslation(language);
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

  /** Ends when there are texts for the first screen. */
  async load(): Promise<void> {
    const language = /^(de|fr)\b/.exec(navigator.language)?.[0] ?? 'en';
    document.documentElement.lang = language;
    await firstValueFrom(
      this.translate.use(language).pipe(
        timeout(PATIENCE),
        catchError(() => {
          // A browser may lose the file on the way. Until it is there, the driver reads English.
          void untilLoaded(() => firstValueFrom(this.translate.use(language)));
          return of(null);
        }),
      ),
    );
  }
}
