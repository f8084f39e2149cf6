import { AbstractControl } from '@angular/forms';

/** Corrects a text while the driver may be editing the middle of it: the caret would otherwise jump to its end. */
export function rewriteText(control: AbstractControl, text: string): void {
  const field = document.activeElement;
  const caret = field instanceof HTMLInputElement ? field.selectionStart : null;
  control.setValue(text);
  if (caret !== null) {
    (field as HTMLInputElement).setSelectionRange(caret, caret);
  }
}
