import { AbstractControl, ValidationErrors, ValidatorFn } from '@angular/forms';

export interface RadiusLimit {
  readonly limit: number;
  readonly actual: string;
}

/** One to four digits, or up to two before and after the point. Some keyboards only have a comma. */
const pattern = /^(?:\d{1,2}|\d{1,2}[.,]?\d{1,2})$/;

export function toRadius(text: unknown): number {
  return Number(String(text ?? '').replace(',', '.'));
}

/** In the driver's unit. */
export function radiusBetween(min: number, max: number): ValidatorFn {
  return ({ value }: AbstractControl<unknown>): ValidationErrors | null => {
    const actual = String(value ?? '');
    if (!pattern.test(actual)) {
      return { pattern: true };
    }
    const radius = toRadius(actual);
    return radius < min
      ? { minRadiusExceeded: { limit: min, actual } }
      : radius > max
        ? { maxRadiusExceeded: { limit: max, actual } }
        : null;
  };
}
