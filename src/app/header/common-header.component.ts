import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { SvgIconComponent } from '../../ui/svg-icon.component';
import { AppRoute } from '../routing/app-route';
import { AppStateService } from '../state/app-state.service';
import { ErrorBandComponent } from './error-band.component';
import { UnreadBadgeComponent } from './unread-badge.component';

/**
 * The header of a page: its title, the way back or the menu, and under them what is wrong at the moment. What the
 * page puts inside goes into the bar: `<app-header title="home.header"><ion-buttons slot="end">…`.
 */
@Component({
  selector: 'app-header',
  imports: [
    ErrorBandComponent,
    IonBackButton,
    IonButtons,
    IonHeader,
    IonMenuButton,
    IonTitle,
    IonToolbar,
    SvgIconComponent,
    TranslatePipe,
    UnreadBadgeComponent,
  ],
  template: `
    <ion-header>
      <ion-toolbar [color]="color()">
        <ion-buttons slot="start">
          @if (showsBackButton()) {
            <ion-back-button
              text=""
              [defaultHref]="defaultBackRoute()"
              [disabled]="disableBackButton()"
              [attr.aria-label]="'header.back' | translate"
            />
          }
          @if (defaultBackRoute() === undefined) {
            <ion-menu-button [attr.aria-label]="'header.menu' | translate">
              <svg-icon name="hamburger-menu" />
            </ion-menu-button>
            @if (showsBadge()) {
              <app-unread-badge />
            }
          }
        </ion-buttons>
        <ion-title>
          <span>{{ shouldTranslateTitle() ? (title() | translate) : title() }}</span>
        </ion-title>
        <ng-content />
      </ion-toolbar>
      <app-error-band />
    </ion-header>
  `,
  styles: `
    :host {
      display: contents;
    }

    app-unread-badge {
      position: absolute;
      top: 0;
      inset-inline-end: -10px;
      pointer-events: none;
    }
  `,
  // Written into a template as a plain attribute, the title's key would become a tooltip too.
  host: { '[attr.title]': 'null' },
})
export class CommonHeaderComponent {
  readonly color = input('primary-header');
  /** A text key, or the text itself without `shouldTranslateTitle`. */
  readonly title = input('');
  readonly shouldTranslateTitle = input(true);
  /** Where the back button leads when no page lies under this one. A page that has it shows no menu. */
  readonly defaultBackRoute = input<string>();
  /** Decides on the back button alone, whatever the back route says. */
  readonly hideBackButton = input<boolean>();
  readonly disableBackButton = input(false);

  private readonly isOnHome = inject(Router).url.includes(AppRoute.Home);
  private readonly isSignedOn = toSignal(inject(AppStateService).isSignedOn, { initialValue: false });

  protected readonly showsBackButton = computed(
    () => !(this.hideBackButton() ?? this.defaultBackRoute() === undefined),
  );
  /** Signed on, the home page has a button of its own for the messages. */
  protected readonly showsBadge = computed(() => !(this.isSignedOn() && this.isOnHome));
}
