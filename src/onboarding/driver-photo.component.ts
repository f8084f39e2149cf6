/*
 * Shows a round photo, or a camera in its place, inside one large button with a label to match. It
 * neither opens a picker nor keeps a photo: a tap is passed to the parent, which supplies the
 * picture through the input.
 */
import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';

/** The driver's photo, or the place for one. A tap chooses another. */
@Component({
  selector: 'app-driver-photo',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    <button type="button" [class.missing]="isMissing()" (click)="tapped.emit()">
      @if (address()) {
        <img alt="" [src]="address()" />
      } @else {
        <span class="place"><svg-icon name="camera" size="large" /></span>
      }
      <span class="label">{{
        (photo() ? 'signup.onboarding.changeImage' : 'signup.onboarding.uploadImage') | translate
      }}</span>
    </button>
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: var(--app-space-4);
      width: 100%;
      margin-block-end: var(--app-space-4);
      padding: 0;
      background: none;
      color: inherit;
      font: inherit;
    }

    img,
    .place {
      flex: none;
      display: grid;
      place-items: center;
      width: 96px;
      height: 96px;
      border-radius: 50%;
      background: var(--app-sunken);
      color: var(--app-muted);
      object-fit: cover;
    }

    .missing .place {
      outline: 2px solid var(--ion-color-danger);
    }

    .label {
      flex: 1;
      display: grid;
      place-items: center;
      min-width: 0;
      min-height: var(--app-touch);
      padding: var(--app-space-1) var(--app-space-3);
      border: 2px solid var(--ion-color-primary);
      border-radius: var(--app-radius-button);
      color: var(--ion-color-primary);
      font-weight: 700;
    }
  `,
})
export class DriverPhotoComponent {
  /** As base64 JPEG text. */
  readonly photo = input.required<string>();
  /**
   * Outlines the empty place in the danger colour. The style applies to the placeholder, so it
   * changes nothing while a photo is shown.
   */
  readonly isMissing = input(false);
  readonly tapped = output();

  /**
   * Stays empty when the photo is empty, which makes the template show the camera. The prefix
   * alone would count as an address and give a broken image.
   */
  protected readonly address = computed(() => this.photo() && `data:image/jpeg;base64,${this.photo()}`);
}
