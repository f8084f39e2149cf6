import { DestroyRef, Directive, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { AbstractControl, FormArray, FormGroup, ValidatorFn } from '@angular/forms';
import { debounceTime, from, lastValueFrom, Observable } from 'rxjs';

import { isHandledError } from '../../backoffice/map-handled-error';
import { Logger } from '../../logging/logging.service';
import { markAsRefused } from '../../ui/refused-entries';
import { rewriteText } from '../../ui/rewrite-text';
import { watchControl } from '../../ui/watch-control';
import { AlertPresenterService } from '../alerts/alert-presenter.service';
import type { AlertText } from '../alerts/alert-texts.service';

export interface ConfirmOptions {
  /** What the driver reads while the action runs. */
  readonly loadingMsg?: AlertText;
  readonly onSuccess?: () => unknown;
  /** Takes an error indication or a failure, in place of showing it. */
  readonly onError?: (error: unknown) => unknown;
  /** Which of them `onError` takes; all without it. */
  readonly onErrorPredicate?: (error: unknown) => boolean;
  /** A further way on that the alert of a failure offers. */
  readonly customErrorButton?: { readonly text: AlertText; readonly handler?: () => unknown };
}

/**
 * A page or dialog around one form. `onConfirm` takes it through its one step: check, send, show what came of it.
 * Build the action as a back-office request followed by `mapHandledError`: then the server's refusal stands on the
 * page as `error()`, and only other failures interrupt with an alert.
 */
@Directive()
export abstract class FormPageBase {
  abstract readonly form: FormGroup;

  protected readonly alerts = inject(AlertPresenterService);
  protected readonly logger?: Logger;

  /** What the page shows as wrong, by its text form. */
  readonly error = signal<unknown>(undefined);

  /** Read by what a view derives from the form. */
  protected readonly formEvents = watchControl(() => this.form);

  private readonly destroyed = inject(DestroyRef);
  private isConfirming = false;

  /** Does nothing on an invalid form, except to mark what is missing, nor while an earlier tap is at work. */
  async onConfirm(
    action: () => Observable<unknown> | Promise<unknown>,
    options?: ConfirmOptions,
  ): Promise<void> {
    if (this.isConfirming) {
      return;
    }
    validate(this.form);
    if (this.form.invalid) {
      this.form.markAllAsTouched();
      return;
    }
    this.isConfirming = true;
    try {
      await this.alerts.whileLoading(options?.loadingMsg, () => this.run(action, options));
    } finally {
      this.isConfirming = false;
    }
  }

  isFormValid(): boolean {
    this.formEvents();
    return this.form.valid;
  }

  /** From `min` to `max` by the share of the fields that are filled in. */
  progressForForm(min: number, max: number): number {
    this.formEvents();
    const controls = Object.values(this.form.controls);
    return min + (controls.filter((control) => !control.invalid).length / controls.length) * (max - min);
  }

  /** Gives each word of a name its capital; those that the driver typed stay. */
  protected capitalizeWords(control: AbstractControl<string | null>, value: string | null): void {
    // A small letter after anything but a letter, a digit or an underscore. One that stands alone stays as it is.
    const wordStart = /(?:^|[^\p{L}\p{M}\p{N}_])\p{Ll}(?!\s)/gu;
    const text = value?.replace(wordStart, (start) => start.toUpperCase());
    if (text !== undefined && text !== value) {
      rewriteText(control, text);
    }
  }

  protected autoCapitalizeWords(controls: readonly AbstractControl<string | null>[]): void {
    for (const control of controls) {
      control.valueChanges
        .pipe(debounceTime(350), takeUntilDestroyed(this.destroyed))
        .subscribe((value) => this.capitalizeWords(control, value));
    }
  }

  protected matchesValueFrom(name: string): ValidatorFn {
    return (control) => (matchValues(control, name) ? null : { isMatching: false });
  }

  protected doesNotMatchValueFrom(name: string): ValidatorFn {
    return (control) => (matchValues(control, name) ? { isMatching: true } : null);
  }

  private async run(
    action: () => Observable<unknown> | Promise<unknown>,
    options?: ConfirmOptions,
  ): Promise<void> {
    let result: unknown;
    try {
      result = await lastValueFrom(from(action()), { defaultValue: undefined });
    } catch (failure) {
      if (typeof failure === 'string' || isHandledError(failure)) {
        markAsRefused(this.form);
      }
      await this.handleError(failure, options);
      return;
    }
    if (result) {
      markAsRefused(this.form);
    }
    this.handleExecResult(result, options);
  }

  private handleExecResult(result: unknown, options?: ConfirmOptions): void {
    if (!result) {
      this.error.set(undefined);
      options?.onSuccess?.();
    } else if (takesError(result, options)) {
      options.onError(result);
    } else {
      this.error.set(result);
    }
  }

  private async handleError(failure: unknown, options?: ConfirmOptions): Promise<void> {
    if (takesError(failure, options)) {
      options.onError(failure);
      return;
    }
    const { text, handler } = options?.customErrorButton ?? {};
    await this.alerts.show({
      message: await this.getErrorReason(failure),
      buttons: [
        // Without a result of its own, so that the alert always closes.
        ...(text ? [{ text, handler: () => void handler?.() }] : []),
        { text: 'common.ok' },
      ],
      closesOnJobOffer: true,
    });
  }

  protected async getErrorReason(failure: unknown): Promise<AlertText> {
    if (typeof failure === 'string') {
      return { text: failure };
    }
    const message = (failure as { translatableMessage?: Observable<string> } | undefined)
      ?.translatableMessage;
    if (message) {
      return { text: await lastValueFrom(message) };
    }
    this.logger?.error('onConfirm', failure);
    return 'error.generic';
  }
}

function matchValues(control: AbstractControl, name: string): boolean {
  return !!control.parent && control.value === control.parent.get(name)?.value;
}

function takesError(
  error: unknown,
  options?: ConfirmOptions,
): options is ConfirmOptions & Required<Pick<ConfirmOptions, 'onError'>> {
  return !!options?.onError && (options.onErrorPredicate?.(error) ?? true);
}

/**
 * Runs every validator again. A control is validated when its own value changes, so one that compares itself with
 * another still holds the answer from before the other changed.
 */
function validate(control: AbstractControl): void {
  if (control instanceof FormGroup || control instanceof FormArray) {
    Object.values(control.controls).forEach(validate);
  }
  const { status } = control;
  control.updateValueAndValidity({ onlySelf: true, emitEvent: false });
  if (control.status !== status) {
    control.updateValueAndValidity({ onlySelf: true });
  }
}
