import { Component, inject, outputBinding, viewChild, ViewContainerRef } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { TranslatePipe } from '@ngx-translate/core';
import { filter, first, switchMap } from 'rxjs';

import { LoginService } from '../login/login.service';
import { untilLoaded } from '../ui/inject-lazy';
import { LaunchService } from './launch.service';
import { AppStateService } from './state/app-state.service';

/** The frame around every screen. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet, TranslatePipe],
  template: `
    <ion-app>
      @if (isStorageFailing()) {
        <p role="alert">{{ 'error.storage' | translate }}</p>
      }
      <ng-container #menu />
      <ion-router-outlet id="content" [swipeGesture]="false" />
    </ion-app>
  `,
  styles: `
    p {
      margin: auto var(--app-space-5);
      font-size: var(--app-text-l);
      text-align: center;
    }
  `,
})
export class AppComponent {
  private readonly loginService = inject(LoginService);
  private readonly launch = inject(LaunchService);
  protected readonly isStorageFailing = this.launch.isStorageFailing;
  private readonly menuPlace = viewChild.required('menu', { read: ViewContainerRef });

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
    // Only drivers who are logged in need the menu.
    inject(AppStateService)
      .isLoggedOn.pipe(
        first(Boolean),
        switchMap(() => untilLoaded(() => import('./menu/hamburger-menu.component'))),
        takeUntilDestroyed(),
      )
      .subscribe(({ HamburgerMenuComponent }) => {
        const logout = outputBinding('logout', () => void this.loginService.logout());
        this.menuPlace().createComponent(HamburgerMenuComponent, { bindings: [logout] });
      });
    void this.launch.launch();
  }
}
