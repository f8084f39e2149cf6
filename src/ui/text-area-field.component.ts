import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';

import { BoundField } from './bound-field';

/** A field for a text of several lines, as high as what is in it. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- named like the other fields
  selector: 'text-area-field',
  imports: [ReactiveFormsModule],
  template: `
    <div class="field" [class.error]="hasError()" [class.readonly]="isDisabled()">
      <ng-content select="svg-icon" />
      <label class="text" [class.empty]="!value()">
        <!-- The copy takes the room that the text needs, and the text area fills it. -->
        <span class="grow" [attr.data-text]="value()">
          <textarea
            rows="1"
            [id]="controlName()"
            [name]="controlName()"
            [formControl]="control()"
            [attr.autocomplete]="autocomplete()"
            [attr.aria-invalid]="hasError()"
          ></textarea>
        </span>
        <span class="label">{{ placeholder() }}</span>
      </label>
    </div>
  `,
  styleUrl: './field.css',
  styles: `
    .grow {
      display: grid;
    }

    .grow::after {
      visibility: hidden;
      content: attr(data-text) ' ';
    }

    .grow::after,
    textarea {
      grid-area: 1 / 1;
      box-sizing: border-box;
      min-width: 0;
      width: 100%;
      margin: 0;
      padding: 0;
      border: 0;
      font: inherit;
      font-size: var(--app-text-field);
      line-height: 1.4;
      white-space: pre-wrap;
      overflow-wrap: anywhere;
    }

    textarea {
      overflow: hidden;
      outline: 0;
      background: none;
      color: inherit;
      resize: none;
    }

    /* An empty field shows its label in the place of the text, and still takes the tap. */
    .empty:not(:focus-within) > .grow {
      position: absolute;
      inset: 0;
      opacity: 0;
    }
  `,
})
export class TextAreaFieldComponent extends BoundField {
  readonly autocomplete = input<string>();
}
