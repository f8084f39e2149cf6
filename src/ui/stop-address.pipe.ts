import { ChangeDetectorRef, DestroyRef, inject, Pipe, PipeTransform } from '@angular/core';
import { Observable, Subscription } from 'rxjs';

export interface AddressedStop {
  readonly address?: string;
  readonly postcode?: string;
}

/** Writes the address of a job's stop. The jobs feature provides it. */
export abstract class StopAddressSource {
  /** As much as the fleet lets the driver see while the job is on offer. */
  abstract genStopAddress(stop: AddressedStop, override?: string): Observable<string>;
  abstract genDefaultAddress(stop: AddressedStop, override?: string): Observable<string>;
}

/** The first stage of a job's progression, which the records of a layer above name. */
const onOffer = 0;

/** The address of a stop, as much of it as the driver may see at the job's progression. */
@Pipe({ name: 'stopAddress', pure: false })
export class StopAddressPipe implements PipeTransform {
  private readonly source = inject(StopAddressSource);
  private readonly view = inject(ChangeDetectorRef);
  private args: unknown[] = [];
  private subscription?: Subscription;
  private text: string | null = null;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.subscription?.unsubscribe());
  }

  transform(stop: AddressedStop, progression?: number, override?: string): string | null {
    const args = [stop, progression, override];
    if (args.some((arg, index) => arg !== this.args[index])) {
      this.args = args;
      this.subscription?.unsubscribe();
      this.text = null;
      const address =
        progression === onOffer
          ? this.source.genStopAddress(stop, override)
          : this.source.genDefaultAddress(stop, override);
      this.subscription = address.subscribe((text) => {
        this.text = text;
        this.view.markForCheck();
      });
    }
    return this.text;
  }
}
