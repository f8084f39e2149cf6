import {
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { BoundField } from './bound-field';
import { CapturedDocument, DocumentCapture } from './document-capture';
import { rewriteText } from './rewrite-text';
import { SvgIconComponent } from './svg-icon.component';

export enum InputFieldType {
  TEXT = 'text',
  PASSWORD = 'password',
  FILE = 'file',
}

/** One field of a form. An icon placed inside the element leads it: `<svg-icon name="mobile" />`. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'input-field',
  imports: [ReactiveFormsModule, SvgIconComponent, TranslatePipe],
  templateUrl: './input-field.component.html',
  styleUrls: ['./field.css', './input-field.component.css'],
})
export class InputFieldComponent extends BoundField {
  /** "text", "password", "tel", "date", "time", or any other type of a native input. */
  readonly type = input<string>(InputFieldType.TEXT);
  readonly readonly = input(false);
  readonly maxlength = input<number | null>(null);
  /** The first and the last date that the phone's picker offers, as "YYYY-MM-DD". */
  readonly min = input<string>();
  readonly max = input<string>();
  readonly uppercase = input(false);
  /** Which keyboard the phone shows, by the native names. */
  readonly inputmode = input<string>();
  /** What a password manager or the keyboard may fill in, by the native names. */
  readonly autocomplete = input<string>();
  readonly showHidePasswordIcon = input(false);
  readonly showSearchIcon = input(false);
  readonly searchTapped = input<() => void>();
  /** Makes the whole field a button that captures a document. */
  readonly showUploadIcon = input(false);
  /** Takes the place of the built-in capture. */
  readonly customUploadTapped = input<() => void>();
  /** The one page that was captured, or none when that failed. */
  readonly uploadedDocuments = output<CapturedDocument[]>();

  private readonly injector = inject(Injector);
  private readonly native = viewChild.required<ElementRef<HTMLInputElement>>('native');

  protected readonly dynamicType = linkedSignal(() => this.type());
  /** Such a field shows its form while it is empty, so the label must not lie over it. The phone's picker empties it. */
  private readonly hasPicker = computed(() => /date|time/.test(this.type()));
  protected readonly shouldShowClearBtn = computed(
    () => !this.readonly() && !this.isDisabled() && !this.hasPicker() && !!this.value(),
  );
  protected readonly isEmpty = computed(() => !this.value() && !this.hasPicker());

  /** The control holds a point in time, the native input a time of day. */
  protected readonly timeOfDay = computed(() => {
    const time = new Date(String(this.value()));
    return isNaN(time.getTime()) ? '' : `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
  });

  protected onTimePicked(timeOfDay: string): void {
    const [hours, minutes] = timeOfDay.split(':').map(Number);
    this.control().setValue(timeOfDay && new Date(new Date().setHours(hours, minutes, 0, 0)).toISOString());
    this.control().markAsDirty();
  }

  protected togglePassword(): void {
    this.dynamicType.update((type) =>
      type === InputFieldType.PASSWORD ? InputFieldType.TEXT : InputFieldType.PASSWORD,
    );
  }

  protected onInput(): void {
    const field = this.native().nativeElement;
    const text = field.value.toUpperCase();
    if (this.uppercase() && text !== field.value) {
      rewriteText(this.control(), text);
    }
  }

  protected onClear(): void {
    this.control().setValue('');
    this.control().markAsDirty();
    this.native().nativeElement.blur();
  }

  protected async uploadTapped(tap: Event): Promise<void> {
    if (!this.showUploadIcon()) {
      return;
    }
    // The label would pass it on to its input, as a second one.
    tap.preventDefault();
    const custom = this.customUploadTapped();
    if (custom) {
      custom();
      return;
    }
    try {
      this.uploadedDocuments.emit([await this.injector.get(DocumentCapture).selectDocument(1, [])]);
    } catch {
      this.uploadedDocuments.emit([]);
    }
  }
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}
