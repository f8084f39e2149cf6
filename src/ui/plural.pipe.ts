import { inject, Pipe, PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** The key of the text for one, or of the text for any other number, as the language has it: in French, 0 counts as one. */
export function pluralKey(key: string, count: unknown, language: string | null): string {
  const isOne = new Intl.PluralRules(language ?? 'en').select(Number(count)) === 'one';
  return isOne ? key : `${key}_plural`;
}

/** `'stops' | plural: count | translate` */
@Pipe({ name: 'plural' })
export class PluralPipe implements PipeTransform {
  private readonly translate = inject(TranslateService);

  transform(key: string, count: unknown): string {
    return pluralKey(key, count, this.translate.getCurrentLang());
  }
}
