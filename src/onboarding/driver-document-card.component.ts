/*
 * Shows one document slot as a card with an icon, the document's name and value, and a badge for
 * where it stands. An unsent document gets its own badge, which takes the place of the fleet's
 * status and its colour. The icon, badge and colour are derived from the two inputs, so the card
 * keeps no state and emits nothing; the tap belongs to the button around it.
 */
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import type { DocumentSlot } from './model/document-slots';
import { OnboardingDocumentStatus } from './model/onboarding-document';

/**
 * Looked up by the template's type. Partial makes a missing entry show up in the types, which is
 * why the look-up further down needs a fallback.
 */
const icons: Partial<Record<string, string>> = {
  DOC_DRIVER_BADGE_NO: 'badge',
  DOC_DRIVER_DRIVING_LICENCE_NO: 'car',
  DOC_DRIVER_CRB_DISCLOSURE_NO: 'disclosure',
  DOC_VEHICLE_INSURANCE_COMPANY: 'insurance',
};

/**
 * The Record type makes the compiler demand a text for a newly added status. At run time the
 * template still falls back to the raw status if a value has no entry here.
 */
const statusTexts: Record<OnboardingDocumentStatus, string> = {
  [OnboardingDocumentStatus.NEW]: 'components.documentCapture.status.new',
  [OnboardingDocumentStatus.PENDING]: 'components.documentCapture.status.needsApproval',
  [OnboardingDocumentStatus.APPROVED]: 'components.documentCapture.status.approved',
  [OnboardingDocumentStatus.EXPIRED]: 'components.documentCapture.status.expired',
  [OnboardingDocumentStatus.REJECTED]: 'components.documentCapture.status.rejected',
};

/** One document that the fleet requires, or the place for it. The page puts it into a button. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'driver-document-card',
  imports: [SvgIconComponent, TranslatePipe],
  template: `
    <svg-icon [name]="icon()" />
    <span class="line">
      <span class="text">
        <b>{{ slot().template.name }}</b>
        @if (slot().document?.value; as value) {
          <span>{{ value }}</span>
        }
      </span>
      @if (isUnsent()) {
        <span class="badge">{{ 'signup.onboarding.notSent' | translate }}</span>
      } @else if (slot().document?.status; as status) {
        <span class="badge">{{ statusTexts[status] ?? status | translate }}</span>
      }
    </span>
    @if (!isUnsent() && !slot().document?.status) {
      <svg-icon [name]="slot().document ? 'edit' : 'camera'" />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--app-space-3);
      min-height: calc(64px * var(--app-scale));
      padding: var(--app-space-2) var(--app-space-4);
      border: 1.5px solid var(--app-outline);
      border-radius: var(--app-radius-m);
      background: var(--app-surface);
      color: var(--app-text);
      text-align: start;
    }

    /* The badge goes below the text where it would squeeze it. */
    .line {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--app-space-1) var(--app-space-3);
      min-width: 0;
    }

    .text {
      display: flex;
      flex: 1 1 auto;
      flex-direction: column;
      min-width: 0;
    }

    .badge {
      padding: 2px var(--app-space-3);
      border-radius: 99px;
      background: var(--app-notice);
      color: var(--app-on-notice);
      font-size: var(--app-text-s);
      font-weight: 600;
    }

    :host(.pending) {
      background: var(--ion-color-medium);
      color: var(--ion-color-medium-contrast);
    }

    :host(.approved) {
      background: var(--ion-color-primary);
      color: var(--ion-color-primary-contrast);
    }

    :host(.rejected) {
      background: var(--ion-color-danger);
      color: var(--ion-color-danger-contrast);
    }
  `,
  host: {
    '[class.pending]': 'status() === Status.PENDING',
    '[class.approved]': 'status() === Status.APPROVED',
    '[class.rejected]': 'status() === Status.REJECTED',
  },
})
export class DriverDocumentCardComponent {
  /**
   * Without a document the card shows the name and a camera icon. With a document that has no
   * status, the value and an edit icon appear; once there is a status, the badge replaces that
   * icon.
   */
  readonly slot = input.required<DocumentSlot>();
  /** The driver has begun with it, and the fleet does not have it yet. */
  readonly isUnsent = input(false);

  /**
   * Host bindings and templates see just the members of the class, so the enum and the texts are
   * handed on as fields.
   */
  protected readonly Status = OnboardingDocumentStatus;
  protected readonly statusTexts = statusTexts;
  /**
   * Decides the colour class. A rejected document that the driver has begun to replace gives
   * undefined here and so loses its red. NEW and EXPIRED have no class of their own and keep the
   * plain look.
   */
  protected readonly status = computed(() => (this.isUnsent() ? undefined : this.slot().document?.status));
  /**
   * 'DOC_DRIVER_BADGE_NO' gives 'badge'; a type that is not listed gives 'group'.
   */
  protected readonly icon = computed(() => icons[this.slot().template.type] ?? 'group');
}
