/*
 * Shows the vehicles that a driver can choose from and passes on the one tapped. The list comes
 * from the input or, without one, from a request that can be repeated; it is narrowed by the
 * search and then split into the last vehicle and the others. All of this is derived by signals,
 * so a new list, search text or last vehicle updates the page by itself. A choice goes to the
 * surrounding dialog if there is one, and otherwise into the store.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { BehaviorSubject, catchError, combineLatest, map, Observable, of, startWith, switchMap } from 'rxjs';

import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppRoute } from '../app/routing/app-route';
import { hasNoAnswer } from '../backoffice/errors';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { DriverVehiclesService } from './driver-vehicles.service';
import { DriverVehicle, matchingVehicles } from './model/driver-vehicle';

/**
 * One of three states: awaited, come, or failed. `vehicles` is there in all of them, empty in the
 * first and last, so the search and the split need no check of the state.
 */
interface VehicleList {
  readonly vehicles: readonly DriverVehicle[];
  readonly isAwaited?: boolean;
  /** The key of what is said when it did not come. */
  readonly failure?: string;
}

const awaited: VehicleList = { vehicles: [], isAwaited: true };

/** The driver's vehicles, the last one on top: as the dialog of a sign-on, and as a page to choose one ahead. */
@Component({
  selector: 'app-vehicles-control',
  imports: [
    CommonHeaderComponent,
    IonButton,
    IonContent,
    IonHeader,
    IonSearchbar,
    IonSpinner,
    IonTitle,
    IonToolbar,
    NgTemplateOutlet,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './vehicles-control.page.html',
  styleUrl: './vehicles-control.page.css',
})
export class VehiclesControlPageComponent {
  private readonly driverVehicles = inject(DriverVehiclesService);
  /** The dialog around it, if it is one. It closes with the chosen vehicle. */
  protected readonly dialog = inject(IonModalToken, { optional: true });
  protected readonly home = AppRoute.Home;

  /** A tap on the last vehicle chooses it, but doesn't sign on. */
  readonly hideConfirm = input(false);
  /** What there is to choose from, where that is known already. */
  readonly vehicles = input<readonly DriverVehicle[]>();

  /**
   * A BehaviorSubject because `combineLatest` waits for a value from both sources: with a plain
   * Subject the first list would not load until a retry.
   */
  private readonly attempts = new BehaviorSubject<void>(undefined);
  /**
   * An empty array from the input counts as a known list; undefined is what leads to a request.
   * `switchMap` drops a request still under way when the input changes or a retry comes, so a late
   * answer can't replace a newer one.
   */
  protected readonly all = toSignal<VehicleList, VehicleList>(
    combineLatest([toObservable(this.vehicles), this.attempts]).pipe(
      switchMap(([vehicles]) => (vehicles ? of({ vehicles }) : this.fetch())),
    ),
    { initialValue: awaited },
  );
  protected readonly search = signal('');
  private readonly found = computed(() => matchingVehicles(this.all().vehicles, this.search()));

  private readonly lastVehicle = toSignal(this.driverVehicles.lastVehicle);
  /**
   * Undefined when the search leaves the last vehicle out or the list doesn't hold it. With the
   * prius last, "ab 12c" gives no `last`, and `others` holds the octavia.
   */
  protected readonly last = computed(() => this.found().find((vehicle) => this.isLast(vehicle)));
  protected readonly others = computed(() => this.found().filter((vehicle) => !this.isLast(vehicle)));

  protected retry(): void {
    this.attempts.next();
  }

  protected choose(vehicle: DriverVehicle): void {
    if (this.dialog) {
      // Nothing is stored on this path: the choice is left to whoever opened the dialog.
      void this.dialog.dismiss(vehicle);
    } else {
      this.driverVehicles.setLastVehicle(vehicle);
    }
  }

  /**
   * The error is caught in here, on the single request. If it reached `all`, that stream would end
   * and a retry would do nothing. `startWith` puts the waiting state first on each attempt, so a
   * retry also clears the failure shown before.
   */
  private fetch(): Observable<VehicleList> {
    return this.driverVehicles.getDriverVehicles().pipe(
      map((vehicles) => ({ vehicles })),
      catchError((error: unknown) =>
        of({ vehicles: [], failure: hasNoAnswer(error) ? 'error.noConnection' : 'error.driverVehicleCheck' }),
      ),
      startWith(awaited),
    );
  }

  /**
   * Compares plates, not objects, because the stored vehicle is a record of its own and may hold
   * fewer fields than the one in the list.
   */
  private isLast({ registration }: DriverVehicle): boolean {
    return registration === this.lastVehicle()?.registration;
  }
}
