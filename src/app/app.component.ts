import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { filter } from 'rxjs';

import { LoginService } from '../login/login.service';
import { LaunchService } from './launch.service';
import { HamburgerMenuComponent } from './menu/hamburger-menu.component';
import { AppStateService } from './state/app-state.service';

/** The frame around every screen. */
@Component({
  selector: 'app-root',
  imports: [HamburgerMenuComponent, IonApp, IonRouterOutlet],
  template: `
    <ion-app>
      @defer (when isLoggedOn()) {
        <hamburger-menu (logout)="logout()" />
      }
      <ion-router-outlet id="content" [swipeGesture]="false" />
    </ion-app>
  `,
})
export class AppComponent {
  private readonly loginService = inject(LoginService);
  protected readonly isLoggedOn = toSignal(inject(AppStateService).isLoggedOn, { requireSync: true });

  constructor() {
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd),
        takeUntilDestroyed(),
      )
      .subscribe(({ urlAfterRedirects }) =>
        // The newer pages have colours of their own.
        document.body.classList.toggle('new-driver-ui', urlAfterRedirects.startsWith('/new')),
      );
    void inject(LaunchService).launch();
  }

  protected async logout(): Promise<void> {
    await this.loginService.logout();
  }
}
