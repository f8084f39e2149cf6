import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';

import { BoundField } from './bound-field';
import { SvgIconComponent } from './svg-icon.component';

@Component({
  selector: 'tolvex-checkbox',
  imports: [ReactiveFormsModule, SvgIconComponent],
  template: `
    <label>
      <input
        type="checkbox"
        [id]="controlName()"
        [name]="controlName()"
        [formControl]="control()"
        (change)="control().markAsTouched()"
      />
      <svg-icon [name]="value() ? 'checked' : 'unchecked'" />
      {{ placeholder() }}
    </label>
  `,
  styles: `
    label {
      position: relative;
      display: inline-flex;
      align-items: center;
      gap: 15px;
      min-height: var(--app-touch);
      line-height: 1.25;
    }

    input {
      position: absolute;
      opacity: 0;
    }

    svg-icon {
      color: var(--app-muted);
    }

    :checked + svg-icon {
      color: var(--ion-color-primary);
    }

    :focus-visible + svg-icon {
      border-radius: var(--app-radius-s);
      outline: 3px solid var(--ion-color-primary);
      outline-offset: 2px;
    }
  `,
})
export class TolvexCheckboxComponent extends BoundField {}
