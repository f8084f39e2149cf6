import { Component, computed, ErrorHandler, inject, linkedSignal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { DomSanitizer } from '@angular/platform-browser';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  defer,
  map,
  Observable,
  of,
  startWith,
  switchMap,
} from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppStateService } from '../app/state/app-state.service';
import type { Session } from '../app/state/session';
import { isWebAddress } from '../backoffice/web-address';
import { InAppBrowser } from '../platform/in-app-browser';
import { LoadStateComponent } from '../ui/load-state.component';

/** How long the server may take to answer at all, in milliseconds. */
const patience = 30_000;
const paymentMessage = 'driver-dashboard-make-payment:';

/** The fleet's own web page for its drivers. It may ask the app to open an address at which the driver pays. */
@Component({
  selector: 'app-dashboard',
  imports: [CommonHeaderComponent, IonContent, LoadStateComponent, TranslatePipe],
  template: `
    <app-header color="secondary-header" title="dashboard.title" />
    <ion-content>
      @if (src(); as src) {
        @if (isInReach()) {
          <iframe [src]="src" [title]="'dashboard.title' | translate"></iframe>
        } @else {
          <app-load-state
            [hasFailed]="isInReach() === false"
            text="error.noConnection"
            (retry)="attempts.next()"
          />
        }
      }
    </ion-content>
  `,
  styles: `
    iframe {
      display: block;
      width: 100%;
      height: 100%;
      border: 0;
    }
  `,
})
export class DashboardPage implements ViewWillEnter, ViewWillLeave {
  private readonly session = toSignal(inject(AppStateService).session);
  private readonly sanitizer = inject(DomSanitizer);
  private readonly browser = inject(InAppBrowser);
  private readonly errors = inject(ErrorHandler);
  private readonly language = inject(TranslateService).getFallbackLang() ?? 'en';
  private listening?: AbortController;

  /** Kept while the driver is logged out for a moment: the frame would lose what is in it. */
  private readonly address = linkedSignal<Session | null | undefined, string | undefined>({
    source: this.session,
    computation: (session, previous) => {
      const { fleet, jwt } = session ?? {};
      const address = `${fleet?.fleetURL.replace(/\/?$/, '/')}DriverDashboard/login?jwt=${jwt}&pda=true&lang=${this.language}`;
      return fleet && jwt && isWebAddress(address) ? address : previous?.value;
    },
  });
  protected readonly src = computed(() => {
    const address = this.address();
    return address && this.sanitizer.bypassSecurityTrustResourceUrl(address);
  });

  protected readonly attempts = new BehaviorSubject<void>(undefined);
  /** Undefined until that is known. A frame would show the browser's own words for it, and tell nobody. */
  protected readonly isInReach = toSignal(
    combineLatest([toObservable(this.address), this.attempts]).pipe(
      switchMap(([address = '']) => isAnswering(address).pipe(startWith(undefined))),
    ),
  );

  /** A dashboard under another page opens nothing. */
  ionViewWillEnter(): void {
    this.ionViewWillLeave();
    this.listening = new AbortController();
    const { signal } = this.listening;
    window.addEventListener('message', (event) => this.onMessageEvent(event), { signal });
  }

  ionViewWillLeave(): void {
    this.listening?.abort();
  }

  private onMessageEvent({ origin, data }: MessageEvent<unknown>): void {
    const address = this.address();
    if (
      address &&
      origin === new URL(address).origin &&
      typeof data === 'string' &&
      data.startsWith(paymentMessage) &&
      isWebAddress(data.slice(paymentMessage.length))
    ) {
      this.browser
        .openOutside(data.slice(paymentMessage.length))
        .catch((error: unknown) => this.errors.handleError(error));
    }
  }
}

/** Whatever the answer is, and without the token. */
function isAnswering(address: string): Observable<boolean> {
  const request = { method: 'HEAD', mode: 'no-cors', signal: AbortSignal.timeout(patience) } as const;
  return defer(() => fetch(address.split('?')[0], request)).pipe(
    map(() => true),
    catchError(() => of(false)),
  );
}
