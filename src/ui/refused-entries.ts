import { signal } from '@angular/core';
import { AbstractControl, FormGroup } from '@angular/forms';

const refusedEntries = new WeakMap<AbstractControl, unknown>();
/** Form controls are no signals: this has a view look again. */
const refusals = signal(0);

/** A server has turned down what stands in the form, which knows nothing against it. */
export function markAsRefused(form: FormGroup): void {
  for (const control of Object.values(form.controls)) {
    refusedEntries.set(control, control.value);
  }
  refusals.update((count) => count + 1);
}

/** Whether what was refused still stands there. */
export function isRefused(control: AbstractControl): boolean {
  return refusals() > 0 && refusedEntries.has(control) && refusedEntries.get(control) === control.value;
}
