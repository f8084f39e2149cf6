/*
 * Holds the state of the home screen: whether it is in view, whether the driver is signed on, and
 * which fleet the driver has. Ionic's enter and leave hooks feed `displayed`, from which
 * `isBeingDisplayed` and `isInSight` derive; the latter is true only while the app is also in the
 * foreground. The same hooks take and release the phone's back button. Apart from that, each login
 * starts listening for rejected documents, which end up in an alert.
 */
import { Component, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ViewDidEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe } from '@ngx-translate/core';
import {
  BehaviorSubject,
  catchError,
  combineLatest,
  distinctUntilChanged,
  EMPTY,
  filter,
  map,
  Observable,
  Subscription,
  switchMap,
} from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppBackgroundCoreService } from '../app/device/app-background-core.service';
import { CommonHeaderComponent } from '../app/header/common-header.component';
import { AppStateService } from '../app/state/app-state.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { FLEET_NAME } from '../backoffice/driver-management-result';
import { OnBreakReminderComponent } from '../breaks/on-break-reminder.component';
import { DocumentService } from '../documents/document.service';
import { LoggingService } from '../logging/logging.service';
import { PlanYourDayComponent } from '../planning/plan-your-day.component';
import { SignedOnQueueComponent } from '../queues/signed-on-queue.component';
import { SvgIconComponent } from '../ui/svg-icon.component';
import { ActionButtonComponent } from './action-button/action-button.component';
import { DriverInfoCardsComponent } from './cards/driver-info-cards.component';
import { ShiftOutlookComponent } from './shift-outlook.component';

/** Before everything else that the phone's back button could do. */
const firstOfAll = 10_000;

/** Where a driver begins the shift, and waits for work between jobs. */
@Component({
  selector: 'app-home',
  imports: [
    ActionButtonComponent,
    CommonHeaderComponent,
    DriverInfoCardsComponent,
    IonButton,
    IonButtons,
    IonContent,
    OnBreakReminderComponent,
    PlanYourDayComponent,
    ShiftOutlookComponent,
    SignedOnQueueComponent,
    SvgIconComponent,
    TranslatePipe,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.css',
})
export class HomePage implements ViewDidEnter, ViewWillLeave {
  private readonly logger = inject(LoggingService).getLogger('HomePage');
  private readonly appState = inject(AppStateService);
  private readonly documents = inject(DocumentService);
  private readonly alerts = inject(AlertPresenterService);
  private readonly platform = inject(Platform);

  /**
   * Starts as false, because the page is created before it is entered. Only the two hooks write to
   * it; others get the read-only stream.
   */
  private readonly displayed = new BehaviorSubject(false);
  readonly isBeingDisplayed: Observable<boolean> = this.displayed.asObservable();
  /** What the fleet's back office is asked for again and again rests while the phone is put away, too. */
  protected readonly isInSight: Observable<boolean> = combineLatest([
    this.displayed,
    inject(AppBackgroundCoreService).inBackground,
  ]).pipe(
    map(([isDisplayed, inBackground]) => isDisplayed && !inBackground),
    distinctUntilChanged(),
  );
  private backButton?: Subscription;

  /**
   * Undefined while the queues are not rendered, so a caller has to allow for that.
   */
  protected readonly queues = viewChild(SignedOnQueueComponent);
  /**
   * `requireSync` makes the signal a plain boolean without undefined. It throws at creation if the
   * stream has no value ready.
   */
  protected readonly isSignedOn = toSignal(this.appState.isSignedOn, { requireSync: true });
  /**
   * Undefined until the first session arrives, whereas null is a session without a fleet. The two
   * must not be confused.
   */
  protected readonly fleet = toSignal(
    this.appState.session.pipe(
      // After a logout the page is still on its way out.
      filter((session) => session !== null),
      map((session) => session.fleet),
    ),
  );
  protected readonly driver = toSignal(inject(DeviceStoreService).user);
  protected readonly fleetName = inject(FLEET_NAME);

  constructor() {
    // A logout switches to EMPTY and so ends the listening; the next login subscribes anew and
    // tells of the documents again. `takeUntilDestroyed` without an argument works only in an
    // injection context such as this constructor.
    this.appState.isLoggedOn
      .pipe(
        switchMap((isLoggedOn) => (isLoggedOn ? this.rejectedDocs : EMPTY)),
        takeUntilDestroyed(),
      )
      .subscribe((names) => this.showDocsRejectedInfo(names));
  }

  /**
   * The handler does nothing and passes the press on to no one, so handlers of lower priority do
   * not run. Each entry overwrites the subscription, which is why leaving has to release it first.
   */
  ionViewDidEnter(): void {
    this.displayed.next(true);
    // A press must neither lead out of the shift nor close the app.
    this.backButton = this.platform.backButton.subscribeWithPriority(firstOfAll, () => undefined);
  }

  /**
   * Without the release the back button would stay dead on the pages that follow. The field is
   * still undefined if the page was never entered.
   */
  ionViewWillLeave(): void {
    this.displayed.next(false);
    this.backButton?.unsubscribe();
  }

  /** A fleet that cannot tell of its documents keeps nobody from working. */
  private get rejectedDocs(): Observable<readonly string[]> {
    // The error is caught inside the stream of one login. Caught further out, it would end the
    // outer stream too, and later logins would tell of nothing.
    return this.documents.rejectedDocs.pipe(
      catchError((error: unknown) => {
        this.logger.warn('rejectedDocs', error);
        return EMPTY;
      }),
    );
  }

  private showDocsRejectedInfo(names: readonly string[]): void {
    if (names.length > 0) {
      // One name, such as Badge, takes the singular text. With Badge and Photo it is the plural
      // one, and `detail` reads "Badge, Photo".
      const text = `error.documentCapture.${names.length > 1 ? 'documentsRejected' : 'documentRejected'}`;
      void this.alerts.show({
        header: `${text}.header`,
        message: { key: `${text}.message`, params: { detail: names.join(', ') } },
        buttons: [{ text: 'common.ok', role: 'dismiss' }],
        closesOnJobOffer: true,
      });
    }
  }
}
