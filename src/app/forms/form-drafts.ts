import { inject, Injectable } from '@angular/core';

import { AppStateService } from '../state/app-state.service';

/** What the driver has entered and not sent, for when they come back to it. It stays in memory, and is for nobody else. */
@Injectable({ providedIn: 'root' })
export class FormDrafts {
  private readonly appState = inject(AppStateService);
  private readonly drafts = new Map<string, unknown>();
  private owner = '';

  read<T>(name: string): T | undefined {
    return this.own.get(name) as T | undefined;
  }

  keep(name: string, draft: unknown): void {
    // After a logout there is nobody to keep it for.
    if (this.appState.driverAndFleet) {
      this.own.set(name, draft);
    }
  }

  forget(name: string): void {
    this.drafts.delete(name);
  }

  private get own(): Map<string, unknown> {
    const owner = String(this.appState.driverAndFleet);
    if (owner !== this.owner) {
      this.drafts.clear();
      this.owner = owner;
    }
    return this.drafts;
  }
}
