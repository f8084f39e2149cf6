/*
 * Shows the driver's picture, name and rating, and opens the pages for documents and personal
 * details. Two parts depend on what the driver portal offers: the rating, asked for once when the
 * page is made, and the entry for documents, asked for whenever the page is entered. Both answers
 * go through one helper that writes them into a signal, which the template reads, and hands
 * failures to the error handler. Until an answer comes, the part in question stays hidden.
 */
import { Component, DestroyRef, ErrorHandler, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { EMPTY, Observable, switchMap, take } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { readRating } from '../app/backoffice/read-rating';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { DeviceStoreService } from '../app/state/device-store.service';
import { DriverPortalService } from '../backoffice/driver-portal.service';
import { UserCapability } from '../backoffice/model/driver-portal';
import { DriverPictureComponent } from '../ui/driver-picture.component';
import { SvgIconComponent } from '../ui/svg-icon.component';

/** Who the driver is to the fleet, and the way to what both know of each other. */
@Component({
  selector: 'app-profile',
  imports: [
    CommonHeaderComponent,
    DriverPictureComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    SvgIconComponent,
    TranslatePipe,
  ],
  template: `
    <app-header color="secondary-header" title="profile.name" [defaultBackRoute]="AppRoute.Home" />
    <ion-content>
      <header>
        <app-driver-picture [address]="user()?.pictureUrl" />
        <h2>{{ user()?.name }}</h2>
      </header>
      <ion-list [inset]="true">
        @if (rating() !== undefined) {
          <ion-item>
            <ion-label>{{ 'profile.rating' | translate }}</ion-label>
            <strong slot="end">
              {{ rating()?.toFixed(2) }} <svg-icon name="star-filled" size="small" />
            </strong>
          </ion-item>
        }
        @if (canViewDocuments()) {
          <ion-item button [detail]="true" (click)="open(AppRoute.Documents)">
            <ion-label>{{ 'profile.documents' | translate }}</ion-label>
          </ion-item>
        }
        <ion-item button [detail]="true" (click)="open(AppRoute.PersonalInfo)">
          <ion-label>{{ 'profile.personalInformationPage.pageName' | translate }}</ion-label>
        </ion-item>
      </ion-list>
    </ion-content>
  `,
  styleUrl: './profile.page.css',
})
export class ProfilePage implements ViewWillEnter {
  private readonly portal = inject(DriverPortalService);
  private readonly capabilities = inject(DriverPortalCapabilitiesService);
  private readonly navigation = inject(NavController);
  private readonly errors = inject(ErrorHandler);
  private readonly destroyed = inject(DestroyRef);

  protected readonly AppRoute = AppRoute;
  protected readonly user = toSignal(inject(DeviceStoreService).user);
  /**
   * The template compares with undefined, so a rating of 0 would still be shown, as '0.00'.
   */
  protected readonly rating = signal<number | undefined>(undefined);
  protected readonly canViewDocuments = signal(false);

  constructor() {
    // The rating is read only if the portal offers ratings. Otherwise EMPTY completes without a
    // value, the signal stays undefined and no row appears.
    const rating = this.offers(UserCapability.RATINGS).pipe(
      switchMap((isOffered) => (isOffered ? readRating(this.portal) : EMPTY)),
    );
    this.show(this.rating, rating);
  }

  ionViewWillEnter(): void {
    // Ionic can keep the page alive while another one is open, so asking here lets the entry
    // appear or go when the driver comes back.
    this.show(this.canViewDocuments, this.offers(UserCapability.DOCUMENTS));
  }

  protected open(page: AppRoute): void {
    void this.navigation.navigateForward(page);
  }

  private offers(page: UserCapability): Observable<boolean> {
    // One answer per question is enough. Ending there keeps subscriptions from piling up with each
    // visit to the page.
    return this.capabilities.offers(page).pipe(take(1));
  }

  /**
   * Anything with a fitting set() will do as the place, so the same helper serves the number and
   * the boolean.
   */
  private show<T>(place: { set(value: T): void }, reading: Observable<T>): void {
    // The DestroyRef is passed in because ionViewWillEnter runs outside an injection context,
    // where takeUntilDestroyed() could not find it by itself. After an error the signal keeps the
    // value it had.
    reading.pipe(takeUntilDestroyed(this.destroyed)).subscribe({
      next: (value) => place.set(value),
      error: (error: unknown) => this.errors.handleError(error),
    });
  }
}
