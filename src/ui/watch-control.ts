import { effect, signal, Signal } from '@angular/core';
import { AbstractControl } from '@angular/forms';

/**
 * Counts what happens to a form control (its value, its validity, a first visit). Form controls are no
 * signals, so what a view derives from one reads this count to be drawn again.
 */
export function watchControl(control: () => AbstractControl): Signal<number> {
  const events = signal(0);
  effect((onCleanup) => {
    const subscription = control().events.subscribe(() => events.update((count) => count + 1));
    onCleanup(() => subscription.unsubscribe());
  });
  return events.asReadonly();
}
