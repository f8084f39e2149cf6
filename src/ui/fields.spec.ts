/*
 * Renders the form widgets inside one reactive form and checks both directions: what a user does
 * must reach the form's values, and what code does to the form must show on the page. Each test
 * calls create() for a fresh page, then works on the native elements through the helpers it
 * returns, which wait for the fixture to settle before the test looks at the result. Document
 * capture is a mock provided in place of the real service.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { provideTranslateService } from '@ngx-translate/core';

import { DocumentCapture } from './document-capture';
import { InputFieldComponent } from './input-field.component';
import { TolvexCheckboxComponent } from './tolvex-checkbox.component';
import { TolvexSelectFieldComponent } from './tolvex-select-field.component';

@Component({
  imports: [InputFieldComponent, ReactiveFormsModule, TolvexCheckboxComponent, TolvexSelectFieldComponent],
  template: `
    <form [formGroup]="shown()">
      <input-field controlName="text" placeholder="Text" [uppercase]="true" />
      <input-field controlName="secret" placeholder="Secret" type="password" [showHidePasswordIcon]="true" />
      <input-field controlName="time" placeholder="Time" type="time" />
      <input-field
        controlName="picture"
        placeholder="Picture"
        [showUploadIcon]="true"
        (uploadedDocuments)="captured = $event"
      />
      <tolvex-checkbox controlName="agreed" placeholder="Agreed" />
      <tolvex-select-field controlName="choice" placeholder="Choice" [options]="options" />
    </form>
  `,
})
class FieldsPage {
  /**
   * The choice starts as the number 2 although the options hold strings, so the select can only
   * find it by comparing text. The checkbox starts at null, neither true nor false.
   */
  readonly form = new FormGroup({
    text: new FormControl('', Validators.required),
    secret: new FormControl('horse'),
    time: new FormControl(''),
    picture: new FormControl(''),
    agreed: new FormControl<boolean | null>(null),
    choice: new FormControl<unknown>(2, Validators.required),
  });
  /**
   * The template binds to this signal rather than to the form itself, so a test can swap the whole
   * form while the page stands.
   */
  readonly shown = signal(this.form);
  options = [
    { value: '1', displayValue: 'One' },
    { value: '2', displayValue: 'Two' },
  ];
  captured?: unknown[];
}

describe('form widgets', () => {
  const selectDocument = vi.fn();

  async function create() {
    TestBed.configureTestingModule({
      providers: [provideTranslateService(), { provide: DocumentCapture, useValue: { selectDocument } }],
    });
    const fixture = TestBed.createComponent(FieldsPage);
    await fixture.whenStable();
    const host = fixture.nativeElement as HTMLElement;
    // The cast hides a null: a selector that matches nothing still gives null, which the checks
    // for an absent clear button rely on.
    const find = <T extends HTMLElement>(selector: string) => host.querySelector<T>(selector) as T;
    // Setting a value from code fires no event, so both are sent by hand: Angular's text controls
    // listen to input, its selects to change.
    const type = async (field: HTMLInputElement | HTMLSelectElement, value: string) => {
      field.value = value;
      field.dispatchEvent(new Event('input'));
      field.dispatchEvent(new Event('change'));
      await fixture.whenStable();
    };
    const tap = async (selector: string) => {
      find(selector).click();
      await fixture.whenStable();
    };
    return { fixture, page: fixture.componentInstance, find, type, tap };
  }

  it('turns typed text to upper case and clears it', async () => {
    const { page, find, type, tap } = await create();
    const clear = '[controlName=text] [aria-label="fields.clear"]';
    expect(find(clear)).toBeNull();

    const field = find<HTMLInputElement>('#text');
    await type(field, 'ab12cd');
    expect(page.form.value.text).toBe('AB12CD');
    // The caret is only restored in the focused element, so the field needs the focus first.
    field.focus();
    // Puts x after the second character of AB12CD, which leaves the caret at 3. Writing the
    // upper-case text back would move it to the end, at 7, so a 3 proves that it was restored.
    field.setRangeText('x', 2, 2, 'end');
    field.dispatchEvent(new Event('input'));
    expect([field.value, field.selectionStart]).toEqual(['ABX12CD', 3]);

    await tap(clear);
    expect(page.form.value.text).toBe('');
    expect(find(clear)).toBeNull();
  });

  it('shows what code does to the form, also to another form in its place', async () => {
    const { fixture, page, find } = await create();
    // This changes no value, so the widget has to notice the new state of the control by itself.
    page.form.markAllAsTouched();
    await fixture.whenStable();
    expect(find('#text').getAttribute('aria-invalid')).toBe('true');

    const text = new FormControl('other');
    // Only the text control is new, untouched and without a validator; both forms share the other
    // controls.
    page.shown.set(new FormGroup({ ...page.form.controls, text }) as typeof page.form);
    await fixture.whenStable();
    expect(find<HTMLInputElement>('#text').value).toBe('other');
    expect(find('#text').getAttribute('aria-invalid')).toBe('false');
  });

  it('shows and hides a password', async () => {
    const { find, tap } = await create();
    await tap('[aria-label="fields.showPassword"]');
    expect(find<HTMLInputElement>('#secret').type).toBe('text');
    await tap('[aria-label="fields.hidePassword"]');
    expect(find<HTMLInputElement>('#secret').type).toBe('password');
  });

  it('holds a time of day as a point in time', async () => {
    const { fixture, page, find, type } = await create();
    await type(find<HTMLInputElement>('#time'), '09:05');
    // The control holds an ISO string in UTC. Reading it back as local hours makes the check hold
    // in any time zone.
    const time = new Date(page.form.value.time ?? '');
    expect([time.getHours(), time.getMinutes()]).toEqual([9, 5]);

    page.form.controls.time.setValue(new Date(2030, 0, 1, 23, 45).toISOString());
    await fixture.whenStable();
    expect(find<HTMLInputElement>('#time').value).toBe('23:45');

    // An emptied field must give an empty string, since an invalid date would throw when turned
    // into ISO text.
    await type(find<HTMLInputElement>('#time'), '');
    expect(page.form.value.time).toBe('');
  });

  it('captures a document by a tap anywhere but on the clear button', async () => {
    const { fixture, page, tap } = await create();
    const document = { fileName: 'image1' };
    // The first capture succeeds and the second fails, in the order of the taps below.
    selectDocument.mockResolvedValueOnce(document).mockRejectedValueOnce(new Error('no camera'));

    // The browser passes a tap on the label on to its input.
    await tap('[controlName=picture] .label');
    expect(page.captured).toEqual([document]);
    await tap('[aria-label="fields.capture"]');
    // A failed capture emits an empty list, which replaces the document captured before.
    expect(page.captured).toEqual([]);

    // The clear button is there only while the field has a value.
    page.form.controls.picture.setValue('image1');
    await fixture.whenStable();
    await tap('[controlName=picture] [aria-label="fields.clear"]');
    // Two calls for three taps: the one on the label counted once, and the one on the clear button
    // added none.
    expect(selectDocument).toHaveBeenCalledTimes(2);
  });

  it('toggles a checkbox that had no value', async () => {
    const { page, tap } = await create();
    await tap('tolvex-checkbox label');
    expect(page.form.value.agreed).toBe(true);
    expect(page.form.controls.agreed.touched).toBe(true);
    await tap('tolvex-checkbox label');
    expect(page.form.value.agreed).toBe(false);
  });

  it('finds a choice by its text form, and takes "Please select" for none', async () => {
    const { page, find, type } = await create();
    const select = find<HTMLSelectElement>('#choice');
    expect(select.selectedOptions[0].text).toBe('Two');

    // Option 0 is the "Please select" entry, so index 1 is "One". The value comes from the option
    // itself, however the widget encodes it.
    await type(select, select.options[1].value);
    expect(page.form.value.choice).toBe('1');
    await type(select, select.options[0].value);
    // An empty string fails the required validator, so choosing nothing makes the control invalid.
    expect(page.form.value.choice).toBe('');
    expect(page.form.controls.choice.valid).toBe(false);
  });
});
