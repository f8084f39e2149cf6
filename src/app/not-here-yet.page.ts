/*
 * Shows a notice with a button that leads away again. Where it leads depends on how the driver
 * came: straight from the login it goes to the home page, otherwise one page back. The address
 * before this one is noted when the page is built, and the login state is looked up at the tap.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../ui/svg-icon.component';
import { CommonHeaderComponent } from './header/common-header.component';
import { AppRoute } from './routing/app-route';
import { AppStateService } from './state/app-state.service';

/** Stands in for each page that is still to be built. */
@Component({
  selector: 'app-not-here-yet',
  imports: [CommonHeaderComponent, IonButton, IonContent, SvgIconComponent, TranslatePipe],
  template: `
    <app-header title="notHereYet.title" />
    <ion-content class="ion-padding">
      <div>
        <svg-icon name="work" [customSize]="72" color="var(--app-muted)" />
        <p>{{ 'notHereYet.text' | translate }}</p>
        <ion-button expand="block" size="large" (click)="goBack()">
          {{ 'notHereYet.back' | translate }}
        </ion-button>
      </div>
    </ion-content>
  `,
  styles: `
    div {
      display: grid;
      gap: var(--app-space-4);
      align-content: center;
      min-height: 100%;
      text-align: center;
    }

    svg-icon {
      justify-self: center;
    }
  `,
})
export class NotHereYetPage {
  private readonly navigation = inject(NavController);
  private readonly isLoggedOn = inject(AppStateService).isLoggedOn;
  /**
   * The router knows a current navigation only while it is under way, so this must be read during
   * construction and not at the tap. It stays undefined if no page came before.
   */
  private readonly lastAddress = inject(Router).currentNavigation()?.previousNavigation?.finalUrl?.toString();

  /** Whoever has just logged in goes on from here: the login is done. */
  protected goBack(): void {
    // Both must hold: someone who came from the login page without being logged on still goes back
    // to it.
    if (this.isLoggedOn.value && this.lastAddress === AppRoute.Login) {
      // Makes the home page the root, so that no way back leads to the login.
      void this.navigation.navigateRoot(AppRoute.Home);
    } else {
      this.navigation.back();
    }
  }
}
