import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { filter, first, switchMap } from 'rxjs';

import { LoginService } from '../login/login.service';
import { untilLoaded } from '../ui/inject-lazy';
import { LaunchService } from './launch.service';
import { HamburgerMenuComponent } from './menu/hamburger-menu.component';
import { AppStateService } from './state/app-state.service';

/** The frame around every screen. */
@Component({
  selector: 'app-root',
  imports: [HamburgerMenuComponent, IonApp, IonRouterOutlet],
  template: `
    <ion-app>
      @defer (when menu()) {
        <hamburger-menu (logout)="logout()" />
      }
      <ion-router-outlet id="content" [swipeGesture]="false" />
    </ion-app>
  `,
})
export class AppComponent {
  private readonly loginService = inject(LoginService);
  /** Only drivers who are logged in need it. Left to itself, the view would try to load it just once. */
  protected readonly menu = toSignal(
    inject(AppStateService).isLoggedOn.pipe(
      first(Boolean),
      switchMap(() => untilLoaded(() => import('./menu/hamburger-menu.component'))),
    ),
  );

  constructor() {
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(({ urlAfterRedirects }) =>
        // Lets styles tell the newer pages apart.
        document.body.classList.toggle('new-driver-ui', urlAfterRedirects.startsWith('/new')),
      );
    void inject(LaunchService).launch();
  }

  protected async logout(): Promise<void> {
    await this.loginService.logout();
  }
}
