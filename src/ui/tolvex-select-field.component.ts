import { Component, computed, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { BoundField } from './bound-field';
import { SvgIconComponent } from './svg-icon.component';

export interface SelectOption {
  readonly value: unknown;
  readonly displayValue: string;
}

/** One choice of a form, made in the phone's own option list. */
@Component({
  selector: 'tolvex-select-field',
  imports: [ReactiveFormsModule, SvgIconComponent, TranslatePipe],
  template: `
    <label class="field" [class.error]="hasError()">
      <ng-content select="svg-icon" />
      <span class="text" [class.empty]="isEmpty()">
        <select
          [id]="controlName()"
          [name]="controlName()"
          [formControl]="control()"
          [compareWith]="isSame"
          [attr.aria-invalid]="hasError()"
        >
          <option [ngValue]="''">{{ 'fields.pleaseSelect' | translate }}</option>
          @for (option of options(); track $index) {
            <option [ngValue]="option.value">{{ option.displayValue }}</option>
          }
        </select>
        <span class="label">{{ placeholder() }}</span>
      </span>
      <svg-icon name="dropdown" />
    </label>
  `,
  styleUrl: './field.css',
  styles: `
    /* A label would not open the list: so the list reaches under all that the field shows. */
    .field {
      overflow: hidden;
    }

    select {
      box-sizing: content-box;
      margin: -2em -3em -1em;
      padding: 2em 3em 1em;
    }

    .field > svg-icon {
      pointer-events: none;
    }
  `,
})
export class TolvexSelectFieldComponent extends BoundField {
  readonly options = input<readonly SelectOption[]>([]);

  protected readonly isEmpty = computed(
    () => !this.options().some(({ value }) => this.isSame(value, this.value())),
  );

  /** A server may send as a number what the list holds as a text. No value is the empty text. */
  protected isSame(this: void, one: unknown, other: unknown): boolean {
    return String(one ?? '') === String(other ?? '');
  }
}
