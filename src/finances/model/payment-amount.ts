import type { AbstractControl, ValidationErrors } from '@angular/forms';

/** What the driver typed, in minor units; NaN for what is no amount. Keyboards differ in their decimal sign. */
export function toMinorUnits(text: string): number {
  const number = text.trim().replace(',', '.');
  return /^(?=.*\d)\d*(\.\d{0,2})?$/.test(number) ? Math.round(Number(number) * 100) : NaN;
}

export function isPayable({ value }: AbstractControl<string>): ValidationErrors | null {
  return toMinorUnits(value) >= 10 ? null : { amount: true };
}
