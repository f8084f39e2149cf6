/*
 * Opens the home time dialog with different answers from the portal and checks the time it
 * proposes and the time it sends. The services and the modal are mocks, and the clock is fixed, so
 * that the proposed hour from now is predictable.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER, Observable, of, throwError } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { DriverPropertiesService } from './driver-properties.service';
import { GoingHomeService } from './going-home.service';
import { HomeTimeModalComponent } from './home-time-modal.component';
import { GoingHomeProperty } from './model/driver-properties';

describe('HomeTimeModalComponent', () => {
  const sendGoingHomeTime = vi.fn(() => Promise.resolve());
  const dismiss = vi.fn();

  async function open(goingHome: Observable<GoingHomeProperty | undefined>) {
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService({ lang: 'en' }),
        { provide: DriverPropertiesService, useValue: { goingHome } },
        { provide: GoingHomeService, useValue: { sendGoingHomeTime } },
        { provide: ErrorAlertController, useValue: {} },
        { provide: IonModalToken, useValue: { dismiss } },
      ],
    });
    const dialog = TestBed.createComponent(HomeTimeModalComponent);
    // Gives the dialog time to stop waiting for a portal that does not answer; the NEVER case
    // depends on it. The picker is looked up after the change detection that follows.
    await vi.advanceTimersByTimeAsync(1000);
    dialog.detectChanges();
    const element = dialog.nativeElement as HTMLElement;
    return { picker: element.querySelector('ion-datetime'), ok: element.querySelector('ion-button') };
  }

  beforeEach(() => {
    vi.clearAllMocks();
    // An hour from now is therefore 11:15, the proposal in the cases without a usual time.
    vi.useFakeTimers({ now: new Date(2026, 0, 5, 10, 15) });
    // The picker watches whether it is in view.
    const Observer = class {
      observe = vi.fn();
      disconnect = vi.fn();
    };
    vi.stubGlobal('IntersectionObserver', Observer);
    vi.stubGlobal('ResizeObserver', Observer);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it.each<[string, string, Observable<GoingHomeProperty | undefined>]>([
    ['the usual time', '2026-01-05T18:30', of({ isActive: false, defaultTime: 18 * 60 + 30 })],
    ['an hour from now without a usual time', '2026-01-05T11:15', of(undefined)],
    ['an hour from now when the portal fails', '2026-01-05T11:15', throwError(() => new Error('offline'))],
    ['an hour from now when the portal takes long', '2026-01-05T11:15', NEVER],
  ])('opens with %s, and sends it', async (_what, time, goingHome) => {
    const { picker, ok } = await open(goingHome);
    expect(picker?.value).toBe(time);
    ok?.click();
    expect(sendGoingHomeTime).toHaveBeenCalledExactlyOnceWith(new Date(time));
    expect(dismiss).toHaveBeenCalledOnce();
  });

  it('takes a time before midnight for today, though an hour from now is tomorrow', async () => {
    vi.setSystemTime(new Date(2026, 0, 5, 23, 30));
    const { picker, ok } = await open(of(undefined));
    expect(picker?.value).toBe('2026-01-06T00:30');
    // The picker opened on 6 January, so its event carries that date with the new time. Just the
    // time of day counts: 23:50 is still ahead at 23:30, so 5 January is sent.
    picker?.dispatchEvent(new CustomEvent('ionChange', { detail: { value: '2026-01-06T23:50:00' } }));
    ok?.click();
    expect(sendGoingHomeTime).toHaveBeenCalledExactlyOnceWith(new Date(2026, 0, 5, 23, 50));
  });
});
