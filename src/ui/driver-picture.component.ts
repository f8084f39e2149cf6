import { Component, computed, input, signal } from '@angular/core';

/** The driver's face, or a stand-in while there is none that can be shown. */
@Component({
  selector: 'app-driver-picture',
  template: `<img alt="" [src]="shown()" (error)="missing.set(address())" />`,
  styles: `
    :host {
      flex: none;
    }

    img {
      display: block;
      width: 100%;
      height: 100%;
      border-radius: 50%;
      object-fit: cover;
    }
  `,
})
export class DriverPictureComponent {
  readonly address = input<string | null>();

  /** The address of a picture that could not be shown. */
  protected readonly missing = signal<string | null | undefined>(null);
  protected readonly shown = computed(() => {
    const address = this.address();
    return address && address !== this.missing() ? address : './assets/profile_pic.svg';
  });
}
