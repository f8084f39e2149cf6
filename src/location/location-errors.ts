/*
 * Turns two flags of LocationPermissionService into warning rows for the home page, with null
 * while a flag is true. Both exported functions pass their flag and a dismiss action to one
 * helper, which builds the row once and lets the flag switch it on and off. They call `inject`, so
 * they must run in an injection context.
 */
import { inject } from '@angular/core';
import { map, Observable } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import type { AlertText } from '../app/alerts/alert-texts.service';
import type { HeaderError } from '../app/header/header-error';
import { LocationPermissionService } from './location-permission.service';

/** The app may not know the position at all times. */
export function locationPermissionError(): Observable<HeaderError | null> {
  const permissions = inject(LocationPermissionService);
  return homeWarning('error.invalidLocationPermissionStatus', permissions.hasValidLocationPermission, () => {
    permissions.setHasValidLocationPermission(true);
    return permissions.getInvalidLocPermErrDesc();
  });
}

/** The app only learns the position roughly. */
export function locationAccuracyError(): Observable<HeaderError | null> {
  const permissions = inject(LocationPermissionService);
  return homeWarning('error.invalidLocationAccuracyStatus', permissions.hasValidLocationAccuracy, () => {
    permissions.setHasValidLocationAccuracy(true);
    return permissions.getInvalidApi31PlusLocPermErrDesc();
  });
}

/** A tap hides the row and shows the text that `dismiss` gives. */
function homeWarning(
  description: string,
  isValid: Observable<boolean>,
  dismiss: () => AlertText,
): Observable<HeaderError | null> {
  const alerts = inject(AlertPresenterService);
  const error: HeaderError = {
    description,
    supportedPages: /\/home/,
    iconName: 'warning',
    className: 'warning-info',
    // `dismiss` runs at the tap and not when the row is built, so the flag is set only then and
    // the text is fetched at that moment.
    handler: () => alerts.show({ header: 'locationPermissions.pdGpsHeader', message: dismiss() }),
  };
  return isValid.pipe(map((isOk) => (isOk ? null : error)));
}
