/*
 * Builds the side menu from signals over the app state, the job store and the fleet's portal, and
 * turns taps into a navigation, a page in the in-app browser or a logout event. Each opening asks
 * the portal again, and its answers flow through the portal signal into the entries. A choice
 * first closes the menu and then starts its own work; promises that fail on the way end at the
 * ErrorHandler. The menu is disabled while nobody is logged on or a signed-on driver has a job.
 */
import { Component, computed, ErrorHandler, inject, output } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonMenu } from '@ionic/angular/ion-menu';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';

import { InAppBrowser } from '../../platform/in-app-browser';
import { DriverPictureComponent } from '../../ui/driver-picture.component';
import { SvgIconComponent } from '../../ui/svg-icon.component';
import { UnreadBadgeComponent } from '../header/unread-badge.component';
import { AppRoute } from '../routing/app-route';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { PortalMenuService } from './portal-menu.service';

/**
 * One line of the menu; its text is a translation key, and a missing isDisabled means that it can
 * be tapped.
 */
interface MenuEntry {
  readonly icon: string;
  readonly text: string;
  readonly route: AppRoute;
  readonly isDisabled?: boolean;
}

/** Who is logged in, the way to the app's main pages and to those of the fleet, and the way out. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the widget's established name
  selector: 'hamburger-menu',
  imports: [
    DriverPictureComponent,
    IonContent,
    IonFooter,
    IonHeader,
    IonItem,
    IonLabel,
    IonMenu,
    SvgIconComponent,
    TranslatePipe,
    UnreadBadgeComponent,
  ],
  templateUrl: './hamburger-menu.component.html',
  styleUrl: './hamburger-menu.component.css',
})
export class HamburgerMenuComponent {
  /**
   * The component closes itself and tells of the wish; ending the session is left to whoever
   * listens.
   */
  readonly logout = output();

  private readonly appState = inject(AppStateService);
  private readonly deviceStore = inject(DeviceStoreService);
  private readonly portalMenu = inject(PortalMenuService);
  private readonly browser = inject(InAppBrowser);
  private readonly navigation = inject(NavController);
  private readonly router = inject(Router);
  private readonly menus = inject(MenuController);
  private readonly errors = inject(ErrorHandler);

  /**
   * With requireSync the source must emit as soon as it is subscribed to, or toSignal throws. In
   * return the signal has a value from the start and is never undefined for want of one.
   */
  private readonly isLoggedOn = toSignal(this.appState.isLoggedOn, { requireSync: true });
  private readonly isSignedOn = toSignal(this.appState.isSignedOn, { requireSync: true });
  private readonly activeJob = toSignal(this.deviceStore.activeJob, { requireSync: true });
  private readonly isSigningOn = toSignal(
    this.appState.driverStatus.pipe(map(({ isSigningOn }) => isSigningOn)),
    { requireSync: true },
  );
  /**
   * A job left in the store does not count while the driver is signed off.
   */
  private readonly isOnAJob = computed(() => this.isSignedOn() && !!this.activeJob());

  protected readonly user = toSignal(this.deviceStore.user, { requireSync: true });
  protected readonly portal = toSignal(this.portalMenu.menu, { requireSync: true });
  protected readonly isDisabled = computed(() => !this.isLoggedOn() || this.isOnAJob());
  /**
   * A template reaches only members of its class, so the enum is handed through.
   */
  protected readonly AppRoute = AppRoute;

  /**
   * The order here is the order on the screen. A portal that has told nothing gives 7 entries, one
   * that offers all gives 11. The same list tells openAnew which pages belong to the menu, so
   * adding an entry also changes how its page is left.
   */
  protected readonly entries = computed((): readonly MenuEntry[] => {
    const { canOpenPayments, canSelfAllocateJobs, canManageDocs, canShowDriverEarnings } = this.portal();
    return [
      { icon: 'home', text: 'components.hamburger.home', route: AppRoute.Home },
      { icon: 'desktop', text: 'components.hamburger.dashboard', route: AppRoute.Dashboard },
      {
        icon: 'car',
        text: 'components.hamburger.vehicleSelect',
        route: AppRoute.VehicleSelect,
        isDisabled: this.isSignedOn() || this.isSigningOn(),
      },
      ...(canOpenPayments
        ? [{ icon: 'wallet', text: 'components.hamburger.payment', route: AppRoute.Payment }]
        : []),
      { icon: 'mail', text: 'components.hamburger.messages', route: AppRoute.Messages },
      ...(canSelfAllocateJobs
        ? [{ icon: 'alarm', text: 'components.hamburger.selfAllocate', route: AppRoute.SelfAllocation }]
        : []),
      ...(canManageDocs ? [{ icon: 'document', text: 'profile.documents', route: AppRoute.Documents }] : []),
      { icon: 'stats', text: 'components.hamburger.stats', route: AppRoute.Statistics },
      ...(canShowDriverEarnings
        ? [{ icon: 'card', text: 'components.hamburger.earnings', route: AppRoute.StatisticsDetail }]
        : []),
      { icon: 'calendar', text: 'components.hamburger.history', route: AppRoute.History },
      { icon: 'settings', text: 'components.hamburger.settings', route: AppRoute.Settings },
    ];
  });

  /**
   * Without an argument takeUntilDestroyed needs an injection context, which the constructor
   * provides.
   */
  constructor() {
    // An offer has seconds to be answered, and a web page would lie over it.
    this.appState.newWork.pipe(takeUntilDestroyed()).subscribe(() => this.run(this.browser.close()));
  }

  /** Since the menu last opened. */
  private hasChosen = false;

  /**
   * The flag is cleared before the menu slides in, so that a tap during the slide is still known
   * when didOpen looks.
   */
  protected willOpen(): void {
    this.hasChosen = false;
    this.portalMenu.refresh();
  }

  /** A quick driver has tapped while it still slid in, when it can't be closed. */
  protected didOpen(): void {
    if (this.hasChosen) {
      this.close();
    }
  }

  /**
   * Closing comes first, as it also notes the choice for didOpen.
   */
  protected open(route: AppRoute): void {
    this.close();
    // The home page lies under all others: going there ends them.
    this.run(route === AppRoute.Home ? this.navigation.navigateRoot(route) : this.openAnew(route));
  }

  /** A page of the menu gives way to the next: left under it, it would come back as it was. */
  private async openAnew(route: AppRoute): Promise<void> {
    // The query is cut off, so '/a?b=1' is compared as '/a'.
    const here = this.router.url.split('?')[0];
    if (here === route) {
      // The page is on top already, and going to the same address would by default do nothing.
      // Taking it off first lets the next step build it afresh.
      await this.navigation.pop();
      // A job may have come meanwhile.
      if (!this.isDisabled()) {
        await this.navigation.navigateForward(route);
      }
      return;
    }
    // From one menu page to another, say from the statistics to the history, the new page takes
    // the place of the old one, and going back skips it. From the home page, or from a page that
    // has no entry, the new one is laid on top.
    const replaceUrl = here !== AppRoute.Home && this.entries().some((entry) => entry.route === here);
    await this.navigation.navigateForward(route, { replaceUrl });
  }

  protected onAppLinkClick(url: string): void {
    this.close();
    // A link without an address just closes the menu.
    if (url) {
      this.run(this.browser.open(url));
    }
  }

  protected onLogout(): void {
    this.close();
    this.logout.emit();
  }

  private close(): void {
    // Set even if the closing below comes too early to work: didOpen sees it and closes once more.
    this.hasChosen = true;
    this.run(this.menus.close());
  }

  /**
   * Lets handlers start work without waiting for it. A rejection would otherwise go unhandled, as
   * no caller holds the promise.
   */
  private run(task: Promise<unknown>): void {
    task.catch((error: unknown) => this.errors.handleError(error));
  }
}
