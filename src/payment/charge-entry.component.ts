import { Component, computed, ElementRef, input, output, signal, viewChild } from '@angular/core';

import type { VariableCharge } from '../faremeter/charge-calculation.service';
import { amountWithUnits, plainAmount, readAmount } from './model/amount-text';

/** The field of a charge whose amount the driver enters. */
@Component({
  selector: 'app-charge-entry',
  template: `
    <label class="field">
      <span>{{ charge().description }}</span>
      <input
        #field
        inputmode="decimal"
        enterkeyhint="done"
        autocomplete="off"
        [placeholder]="charge().units ?? ''"
        [value]="text()"
        (focus)="onFocus()"
        (input)="onDriverEnteredCharge(field.value)"
        (blur)="onBlur()"
        (keydown.enter)="field.blur()"
      />
    </label>
  `,
  styleUrls: ['../ui/field.css', './charge-entry.component.css'],
  host: { '[class.main]': 'isMain()' },
})
export class ChargeEntryComponent {
  readonly charge = input.required<VariableCharge>();
  /** This one makes the price: it is written as large as that. */
  readonly isMain = input(false);
  readonly amountChange = output<number>();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  /** What stands in the field while the driver is at it. */
  private readonly typed = signal<string | null>(null);

  protected readonly text = computed(() => {
    const { amount, units } = this.charge();
    return this.typed() ?? (amount === undefined ? '' : amountWithUnits(amount, units));
  });

  focus(): void {
    this.field().nativeElement.focus();
  }

  protected onFocus(): void {
    const { amount } = this.charge();
    this.typed.set(amount ? plainAmount(amount) : '');
  }

  /** What is no amount is not counted, and is gone when the driver leaves the field. */
  protected onDriverEnteredCharge(text: string): void {
    this.typed.set(text);
    const amount = readAmount(text);
    if (!Number.isNaN(amount)) {
      this.amountChange.emit(amount);
    }
  }

  protected onBlur(): void {
    this.typed.set(null);
  }
}
