/*
 * Lets a template show an address that arrives as a stream. Being impure, transform runs at each
 * check of the view, so it subscribes anew only when an argument has changed and otherwise returns
 * the last text.
 */
import { ChangeDetectorRef, DestroyRef, inject, Pipe, PipeTransform } from '@angular/core';
import { Subscription } from 'rxjs';

import { JobProgression } from './model/job-record';
import { AddressedStop, StopAddressService } from './stop-address.service';

/** The address of a stop, as much of it as the driver may see at the job's progression. */
@Pipe({ name: 'stopAddress', pure: false })
export class StopAddressPipe implements PipeTransform {
  private readonly source = inject(StopAddressService);
  private readonly view = inject(ChangeDetectorRef);
  private args: unknown[] = [];
  private subscription?: Subscription;
  private text: string | null = null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.subscription?.unsubscribe());
  }

  transform(stop: AddressedStop, progression?: number, override?: string): string | null {
    const args = [stop, progression, override];
    // Compares by identity, so a stop changed in place keeps its old text.
    if (args.some((arg, index) => arg !== this.args[index])) {
      this.args = args;
      this.subscription?.unsubscribe();
      // Clears the previous address while the next is awaited; a stream that emits at once fills
      // it before the return.
      this.text = null;
      const address =
        progression === JobProgression.OFFER
          ? this.source.genStopAddress(stop, override)
          : this.source.genDefaultAddress(stop, override);
      this.subscription = address.subscribe((text) => {
        this.text = text;
        // A text that comes later needs this for an OnPush view to show it.
        this.view.markForCheck();
      });
    }
    return this.text;
  }
}
