import { Injectable } from '@angular/core';
import { CanActivate } from '@angular/router';

import { Environment } from '../app/state/environment';

/** Release builds have no developer options, by whichever way somebody comes. */
@Injectable({ providedIn: 'root' })
export class DeveloperOptionsGuard implements CanActivate {
  canActivate(): boolean {
    return !Environment.production;
  }
}
