import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject } from 'rxjs';

import english from '../../assets/i18n/en.json';
import { LinkOutage } from '../../dispatch/socket/link-outage';
import { LocalNotices } from '../../platform/local-notices';
import { AppBackgroundCoreService } from '../device/app-background-core.service';
import { AppStateService } from '../state/app-state.service';
import { ErrorAlertController, ErrorCode } from './error-alert.controller';

describe('ErrorAlertController', () => {
  const inBackground = new BehaviorSubject<boolean | null>(null);
  const outage = new BehaviorSubject<object | null>(null);
  const notices = { show: vi.fn() };
  let errors: ErrorAlertController;

  beforeEach(() => {
    vi.clearAllMocks();
    inBackground.next(null);
    outage.next(null);
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: AppBackgroundCoreService, useValue: { inBackground } },
        { provide: LinkOutage, useValue: { problem: outage } },
        { provide: LocalNotices, useValue: notices },
      ],
    });
    const translate = TestBed.inject(TranslateService);
    translate.setTranslation('en', english);
    translate.use('en');
    errors = TestBed.inject(ErrorAlertController);
  });

  it.each([
    { header: 'Connection Error', message: 'There is a problem with the connection' },
    { code: ErrorCode.ACCEPT_JOB_TIMEOUT, message: 'Failed to send the Accept Message' },
    { code: ErrorCode.STREET_HIRE, detail: new Error('x'), message: /Flag Down Message/ },
    { code: ErrorCode.BIDDING_TOO_SOON, detail: 12, header: '12', message: /^Please wait 12 seconds/ },
    { code: ErrorCode.JOB_UPDATE, detail: 'x', header: 'Connection Error', message: /problem/ },
  ])('shows a toast: $message', async ({ code, detail, header, message }) => {
    await errors.showToast(code, detail);
    const toast = document.querySelector('ion-toast');
    expect(toast?.header).toBe(header);
    expect(toast?.message).toMatch(message);
  });

  it.each([
    { code: ErrorCode.BOOK_ON, message: /^That didn't go through/ },
    { code: ErrorCode.RE_PRICE_REQ, message: /Re-Price Message/ },
    { code: ErrorCode.DRIVER_STATUS, message: undefined },
  ])('does not repeat in $code.message what the band of a lost link says', async ({ code, message }) => {
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    outage.next({});
    await errors.showToast(code, new Error('x'));
    const toast = document.querySelector('ion-toast');
    expect(toast?.header).toBeUndefined();
    expect(toast?.message).toEqual(message && expect.stringMatching(message));
  });

  it('has a text for every code', () => {
    const translate = TestBed.inject(TranslateService);
    const keys = Object.values<ErrorCode>(ErrorCode).flatMap(({ title, message, offline }) =>
      [title, message, offline].filter((key) => key != null),
    );
    expect(keys.filter((key) => translate.instant(key) === key)).toEqual([]);
  });

  it('shows an alert, or a notice while another app is on the screen', async () => {
    const text = 'You have been booked off the Station queue due to PDA out of cradle';
    await errors.showAlert(ErrorCode.BOOK_OFF_OUT_OF_CRADLE, 'Station');
    expect(document.querySelector('ion-alert')?.textContent).toBe(`${text}Ok`);
    expect(notices.show).not.toHaveBeenCalled();

    document.body.replaceChildren();
    inBackground.next(true);
    await errors.showAlert(ErrorCode.BOOK_OFF_OUT_OF_CRADLE, 'Station');
    expect(document.querySelector('ion-alert')).toBeNull();
    expect(notices.show).toHaveBeenCalledWith(
      expect.objectContaining({ id: expect.any(Number), text, channel: 'Error', sound: true }),
    );
  });
});
