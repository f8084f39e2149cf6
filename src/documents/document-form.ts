import {
  AbstractControl,
  FormControl,
  FormGroup,
  ValidationErrors,
  ValidatorFn,
  Validators,
} from '@angular/forms';

import { asksForExpiry, asksForStart, DocumentTemplate } from './model/document-template';

/** `docType` holds the place of the type in the list of templates. */
type Fields = Record<'docType' | 'docValue' | 'vehicleReg' | 'startDate' | 'expiryDate', FormControl<string>>;

/** In years from today. */
const dateRange = { from: -5, to: 100 };

/** What the driver enters for a document, beside its pages. What its type does not ask for is disabled. */
export class DocumentForm extends FormGroup<Fields> {
  readonly minimumDate = yearsFromNow(dateRange.from);
  readonly maximumDate = yearsFromNow(dateRange.to);

  constructor() {
    super(
      {
        docType: new FormControl('', { nonNullable: true }),
        docValue: required(),
        vehicleReg: required(),
        startDate: required(isInRange),
        expiryDate: required(isInRange),
      },
      areDatesInOrder,
    );
  }

  askFor(template: DocumentTemplate): void {
    const { vehicleReg, startDate, expiryDate } = this.controls;
    askFor(vehicleReg, template.isVehicleDoc);
    askForDate(startDate, asksForStart(template), template.startDateTime);
    askForDate(expiryDate, asksForExpiry(template), template.expiryDateTime);
  }

  get startMoment(): Date | null {
    return toMoment(this.value.startDate, '00:00');
  }

  get expiryMoment(): Date | null {
    return toMoment(this.value.expiryDate, '23:59:59');
  }
}

function required(...validators: ValidatorFn[]): FormControl<string> {
  return new FormControl('', { nonNullable: true, validators: [Validators.required, ...validators] });
}

function isInRange({ value }: AbstractControl<string>): ValidationErrors | null {
  const isInside = value >= yearsFromNow(dateRange.from) && value <= yearsFromNow(dateRange.to);
  return !value || isInside ? null : { range: true };
}

function askFor(control: FormControl<string>, isAsked: boolean): void {
  if (isAsked) {
    control.enable();
  } else {
    control.disable();
  }
}

/** A day that was entered without a time, or with one, does not fit into the other kind of field. */
function askForDate(control: FormControl<string>, isAsked: boolean, withTime: boolean): void {
  if (control.value.includes('T') !== withTime) {
    control.reset();
  }
  askFor(control, isAsked);
}

/** Checked whichever of the two changes. */
function areDatesInOrder({ value }: AbstractControl): ValidationErrors | null {
  const { startDate, expiryDate } = value as { startDate?: string; expiryDate?: string };
  return startDate && expiryDate && startDate >= expiryDate ? { dateTime: true } : null;
}

/** In the phone's time, as the driver has entered it; a day alone gets the given time. */
function toMoment(date: string | undefined, timeOfDay: string): Date | null {
  return date ? new Date(date.includes('T') ? date : `${date}T${timeOfDay}`) : null;
}

function yearsFromNow(years: number): string {
  const date = new Date();
  date.setFullYear(date.getFullYear() + years);
  return date.toISOString().slice(0, 10);
}
