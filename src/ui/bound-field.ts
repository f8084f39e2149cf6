import { computed, Directive, DoCheck, inject, input, signal } from '@angular/core';
import { AbstractControl, ControlContainer, FormControl } from '@angular/forms';

import { watchControl } from './watch-control';

/** A form widget that finds its control in the enclosing form by name. */
@Directive()
export abstract class BoundField implements DoCheck {
  readonly controlName = input.required<string>();
  /** The label, in the driver's language. */
  readonly placeholder = input.required<string>();

  private readonly container = inject(ControlContainer);
  private readonly form = signal<AbstractControl | null>(null);

  protected readonly control = computed(() => this.form()?.get(this.controlName()) as FormControl<unknown>);
  /** Read by what a view derives from the control. */
  protected readonly events = watchControl(this.control);

  protected readonly value = computed(() => {
    this.events();
    return this.control().value;
  });

  protected readonly isDisabled = computed(() => {
    this.events();
    return this.control().disabled;
  });

  protected readonly hasError = computed(() => {
    this.events();
    return this.control().invalid && this.control().touched;
  });

  /** The page may put another form in place of the first. */
  ngDoCheck(): void {
    this.form.set(this.container.control);
  }
}
