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
  beforeEach(() => {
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
    const sendGoingHomeTime = vi.fn(() => Promise.resolve());
    const dismiss = vi.fn();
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
    await vi.advanceTimersByTimeAsync(1000);
    dialog.detectChanges();
    const element = dialog.nativeElement as HTMLElement;
    expect(element.querySelector('ion-datetime')?.value).toBe(time);

    element.querySelector('ion-button')?.click();
    expect(sendGoingHomeTime).toHaveBeenCalledExactlyOnceWith(new Date(time));
    expect(dismiss).toHaveBeenCalledOnce();
  });
});
