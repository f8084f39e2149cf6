import { inject } from '@angular/core';
import { InterpolationParameters, TranslateService } from '@ngx-translate/core';
import { defer, map, Observable } from 'rxjs';

import { HandledError, UnhandledError } from './errors';

const genericText = 'error.generic';

/** Puts the failures of one back-office service into the driver's words. */
export abstract class ErrorHandling {
  /** Key of the service's texts; the name of the result code follows it. */
  protected abstract readonly prefix: string;
  /** The service's result codes: names by number. */
  protected abstract readonly codes: Readonly<Record<number, string>>;

  protected readonly translate = inject(TranslateService);

  mapError(failure: unknown): HandledError | UnhandledError {
    return typeof failure === 'number' || typeof failure === 'string'
      ? this.handleSpecific(failure)
      : this.handleGeneric(failure);
  }

  handleSpecific(code: number | string): HandledError {
    return new HandledError(
      code,
      defer(() => this.messageOf(code)),
    );
  }

  handleGeneric(failure: unknown): UnhandledError {
    return new UnhandledError(
      failure,
      defer(() => this.translate.get(genericText) as Observable<string>),
    );
  }

  /**
   * The text of a result code, once. A code that came as a text and has none of its own speaks for itself; a number
   * without a text says nothing to a driver.
   */
  messageOf(code: number | string, params?: InterpolationParameters): Observable<string> {
    const key = this.prefix + (typeof code === 'number' ? this.codes[code] : code);
    return this.translate.get([key, genericText], params).pipe(
      map((texts: Record<string, unknown>) => {
        const text = texts[key];
        return typeof text === 'string' && text !== '' && text !== key
          ? text
          : (typeof code === 'string' && code) || String(texts[genericText]);
      }),
    );
  }
}
