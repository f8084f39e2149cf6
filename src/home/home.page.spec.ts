/*
 * Renders HomePage with its larger children replaced by empty stubs, and drives it through the
 * real AppStateService. The documents, the alerts and the phone's back button are fakes whose
 * calls and results the tests read. A test changes the state, waits for `fixture.whenStable()` and
 * then looks at the DOM through `find` and `text`. The fakes outlive a single test, so the setup
 * resets them each time.
 */
import { Component, input } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { BehaviorSubject, Observable, Subscription } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { AppStateService } from '../app/state/app-state.service';
import english from '../assets/i18n/en.json';
import { FLEET_NAME } from '../backoffice/driver-management-result';
import type { Fleet } from '../backoffice/model/fleet';
import { OnBreakReminderComponent } from '../breaks/on-break-reminder.component';
import { DocumentService } from '../documents/document.service';
import { PlanYourDayComponent } from '../planning/plan-your-day.component';
import { SignedOnQueueComponent } from '../queues/signed-on-queue.component';
import { ActionButtonComponent } from './action-button/action-button.component';
import { DriverInfoCardsComponent } from './cards/driver-info-cards.component';
import { HomePage } from './home.page';
import { ShiftOutlookComponent } from './shift-outlook.component';

/**
 * Kept outside the stub, so that a test can see the call without getting hold of the instance that
 * the page has rendered.
 */
const displaySortOpts = vi.fn();

/**
 * The page looks for its queues with `viewChild(SignedOnQueueComponent)`. The stub provides itself
 * under that token; without this the query would find nothing and the sort button would have no
 * effect.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- stands in for the list
  selector: 'signed-on-queue',
  template: '',
  providers: [{ provide: SignedOnQueueComponent, useExisting: QueuesStub }],
})
class QueuesStub {
  readonly isBeingDisplayed = input<Observable<boolean>>();
  readonly displaySortOpts = displaySortOpts;
}

// eslint-disable-next-line @angular-eslint/component-selector -- stands in for the button
@Component({ selector: 'action-button', template: '' })
class ActionButtonStub {}

@Component({ selector: 'app-on-break-reminder', template: '' })
class OnBreakReminderStub {}

@Component({ selector: 'app-plan-your-day', template: '' })
class PlanYourDayStub {
  readonly isBeingDisplayed = input<Observable<boolean>>();
}

@Component({ selector: 'app-shift-outlook', template: '' })
class ShiftOutlookStub {
  readonly isBeingDisplayed = input<Observable<boolean>>();
}

// eslint-disable-next-line @angular-eslint/component-selector -- stands in for the cards
@Component({ selector: 'driver-info-cards', template: '' })
class InfoCardsStub {
  readonly isBeingDisplayed = input<Observable<boolean>>();
}

describe('HomePage', () => {
  const fleet = { fleetID: 7, fleetName: 'City Cars' } as Fleet;
  // Replays its latest value to whoever subscribes, which lets the page get a list at login that
  // was set before. One subject serves all tests, so the setup empties it.
  const rejectedDocs = new BehaviorSubject<readonly string[]>([]);
  const alerts = { show: vi.fn((_alert: object) => Promise.resolve()) };
  // Hands out a real Subscription, whose `closed` flag shows whether the page has let go of the
  // button.
  const backButton = {
    subscribeWithPriority: vi.fn((_priority: number, _handler: unknown) => new Subscription()),
  };
  let fixture: ComponentFixture<HomePage>;
  let state: AppStateService;

  beforeEach(async () => {
    // Forgets the calls of the test before, but keeps the implementations that were given to
    // `vi.fn`.
    vi.clearAllMocks();
    rejectedDocs.next([]);
    // The stubs have the selectors of the components they replace, so the page's template stays as
    // it is. The swap must come before the page is compiled and created.
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideTranslateService({ lang: 'en' }),
        { provide: FLEET_NAME, useValue: 'Tolvex' },
        { provide: DocumentService, useValue: { rejectedDocs } },
        { provide: AlertPresenterService, useValue: alerts },
        { provide: Platform, useValue: { backButton } },
      ],
    }).overrideComponent(HomePage, {
      remove: {
        imports: [
          ActionButtonComponent,
          DriverInfoCardsComponent,
          OnBreakReminderComponent,
          PlanYourDayComponent,
          ShiftOutlookComponent,
          SignedOnQueueComponent,
        ],
      },
      add: {
        imports: [
          ActionButtonStub,
          InfoCardsStub,
          OnBreakReminderStub,
          PlanYourDayStub,
          QueuesStub,
          ShiftOutlookStub,
        ],
      },
    });
    // What the page loads a moment later.
    await TestBed.compileComponents();
    // With the real English texts the tests can look for words on the screen instead of keys.
    TestBed.inject(TranslateService).setTranslation('en', english);
    state = TestBed.inject(AppStateService);
    // The session is set before the page exists, so each test starts with a driver who is logged
    // in, has a fleet and is not signed on.
    state.setSession({ jwt: 'token', fleet });
    fixture = TestBed.createComponent(HomePage);
    await fixture.whenStable();
  });

  const find = (selector: string) =>
    (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(selector);
  const text = () => find('ion-content')?.textContent ?? '';

  it('has the queues and their sort orders during the shift, and the fleet before and after', async () => {
    expect(text()).toContain('City Cars');
    state.setDriverStatus({ isSignedOn: true });
    await fixture.whenStable();
    expect(text()).not.toContain('City Cars');
    // The button in the header reaches the queues through the page's view query, which has a
    // result only while the driver is signed on.
    find('ion-buttons[slot=end] ion-button')?.click();
    expect(displaySortOpts).toHaveBeenCalledOnce();

    state.setDriverStatus({ isSignedOn: false });
    await fixture.whenStable();
    expect(find('signed-on-queue')).toBeNull();
    // After the logout the session is null, which the page skips, so the name of the last fleet
    // stays on the screen.
    state.clearSession();
    await fixture.whenStable();
    expect(text()).toContain('City Cars');
  });

  it('welcomes a driver who has no fleet yet, and offers no shift', async () => {
    expect(find('action-button')).not.toBeNull();
    state.setSession({ fleet: null });
    await fixture.whenStable();
    expect(text()).toContain('Welcome to Tolvex');
    expect(find('action-button')).toBeNull();
  });

  it('keeps the back button of the phone for itself while it is on the screen', () => {
    // The first entry is the false that a new subscriber gets before the page has been entered;
    // entering adds true, and leaving adds false.
    const displayed: boolean[] = [];
    fixture.componentInstance.isBeingDisplayed.subscribe((isDisplayed) => displayed.push(isDisplayed));
    fixture.componentInstance.ionViewDidEnter();
    // The first result of the mock is the Subscription that the page got when it was entered. It
    // must be open now and closed after leaving.
    const [handler] = backButton.subscribeWithPriority.mock.results;
    expect(handler.value).toMatchObject({ closed: false });
    fixture.componentInstance.ionViewWillLeave();
    expect(handler.value).toMatchObject({ closed: true });
    expect(displayed).toEqual([false, true, false]);
  });

  it('tells at each login which documents the fleet has rejected', () => {
    const header = (detail: string, text: string) => ({
      header: `error.documentCapture.${text}.header`,
      message: { key: `error.documentCapture.${text}.message`, params: { detail } },
    });
    // The list was empty at login, and an empty list raises no alert.
    expect(alerts.show).not.toHaveBeenCalled();
    rejectedDocs.next(['Badge']);
    expect(alerts.show.mock.lastCall).toMatchObject([header('Badge', 'documentRejected')]);

    state.clearSession();
    // Nobody is logged on, so the page does not listen and the count of alerts stays at one. The
    // subject keeps the three names and replays them at the next login, where more than one name
    // selects the plural text.
    rejectedDocs.next(['Badge', 'Licence', 'Photo']);
    expect(alerts.show).toHaveBeenCalledOnce();
    state.setSession({ jwt: 'token', fleet });
    expect(alerts.show.mock.lastCall).toMatchObject([header('Badge, Licence, Photo', 'documentsRejected')]);
  });
});
