import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { BoundField } from './bound-field';
import { InputFieldComponent } from './input-field.component';
import { isRefused } from './refused-entries';
import { SvgIconComponent } from './svg-icon.component';
import { TextAreaFieldComponent } from './text-area-field.component';

/** A field that tells how it stands: by a tick when it is filled in well, by a hint when the driver left it otherwise. */
@Component({
  selector: 'app-form-field',
  imports: [InputFieldComponent, SvgIconComponent, TextAreaFieldComponent, TranslatePipe],
  template: `
    @if (type() === 'multiline') {
      <text-area-field
        [controlName]="controlName()"
        [placeholder]="placeholder()"
        [autocomplete]="autocomplete()"
      >
        @if (hasTick()) {
          <svg-icon name="check" class="tick" />
        }
      </text-area-field>
    } @else {
      <input-field
        [controlName]="controlName()"
        [placeholder]="placeholder()"
        [type]="type()"
        [autocomplete]="autocomplete()"
        [maxlength]="maxlength()"
        [uppercase]="uppercase()"
        [showHidePasswordIcon]="type() === 'password'"
      >
        @if (icon()) {
          <svg-icon [name]="icon()" />
        } @else if (hasTick()) {
          <svg-icon name="check" class="tick" />
        }
      </input-field>
    }
    @if (hint() && hasError()) {
      <p class="hint" role="alert">{{ hint() | translate }}</p>
    }
  `,
  styleUrl: './hint.css',
  styles: `
    /* The field puts its icon first. */
    .tick {
      order: 1;
      color: var(--ion-color-primary);
    }
  `,
})
export class FormFieldComponent extends BoundField {
  /** Of a native input, or "multiline" for a text that grows. */
  readonly type = input('text');
  readonly autocomplete = input<string>();
  readonly maxlength = input<number | null>(null);
  readonly uppercase = input(false);
  /** Leads the field, which then has no tick. */
  readonly icon = input('');
  /** The key of the text that says what the field takes. */
  readonly hint = input('');
  /** Only what the driver has changed gets a tick. */
  readonly ticksChangesOnly = input(false);

  protected readonly hasTick = computed(() => {
    this.events();
    const { valid, dirty } = this.control();
    return !!this.value() && valid && (dirty || !this.ticksChangesOnly()) && !isRefused(this.control());
  });
}
