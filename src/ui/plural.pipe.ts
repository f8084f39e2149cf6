import { Pipe, PipeTransform } from '@angular/core';

/** The key of the text for one, or of the text for any other number: `'stops' | plural: count | translate`. */
@Pipe({ name: 'plural' })
export class PluralPipe implements PipeTransform {
  transform(key: string, count: unknown): string {
    return count === 1 ? key : `${key}_plural`;
  }
}
