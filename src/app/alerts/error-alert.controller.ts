import { inject, Injectable } from '@angular/core';

import { LinkOutage } from '../../dispatch/socket/link-outage';
import { AppStateService } from '../state/app-state.service';
import { AlertPresenterService } from './alert-presenter.service';
import type { AlertText } from './alert-texts.service';
import { ErrorCode, errorCodeTexts, ErrorCodeTexts } from './error-code';
import { NoticePresenterService } from './notice-presenter.service';

export { ErrorCode } from './error-code';

/** Tells the driver of what went wrong for a moment. What lasts has its row under the page's header. */
@Injectable({ providedIn: 'root' })
export class ErrorAlertController {
  private readonly alerts = inject(AlertPresenterService);
  private readonly notices = inject(NoticePresenterService);
  private readonly isSignedOn = inject(AppStateService).isSignedOn;
  private readonly outage = inject(LinkOutage).problem;

  /**
   * Resolves when the toast is on the screen. The detail fills in the text, and heads it where there is no title. What
   * the band of a lost link tells already is not said again.
   */
  async showToast(code: ErrorCode = ErrorCode.UNKNOWN, detail?: unknown): Promise<void> {
    const isTold = this.isSignedOn.value && this.outage.value !== null;
    const texts = errorCodeTexts(code, isTold);
    if (texts) {
      const { header, message } = filledIn(texts, detail);
      await this.alerts.toast({ header: header ?? asHeader(detail), message, color: 'danger' });
    }
  }

  /** Resolves when the alert is on the screen or, while another app is, the notice in its place. */
  async showAlert(code: ErrorCode, detail?: unknown): Promise<void> {
    const { header, message } = filledIn(code, detail);
    if (!this.notices.present('ERROR', message, header)) {
      await this.alerts.show({ header, message });
    }
  }
}

function filledIn(
  { title, message }: ErrorCodeTexts,
  detail: unknown,
): { header?: AlertText; message: AlertText } {
  return { header: title, message: { key: message, params: { detail } } };
}

/** Many callers hand on an error object as the detail: that says nothing to a driver. */
function asHeader(detail: unknown): AlertText | undefined {
  return detail && (typeof detail === 'string' || typeof detail === 'number')
    ? { text: String(detail) }
    : undefined;
}
