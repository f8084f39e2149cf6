/*
 * Runs the settings pages in a form page test bed, with the fleet's properties, the auto bid
 * service and the error toasts replaced by fakes that the tests share. A test opens a bed, adds
 * what it needs, enters the page, then acts as the driver would and looks at the calls, the
 * navigation and the text. Providers and the environment have to be set before the page is
 * entered. The last two tables check the developer options: who gets them, and which numbers they
 * accept.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { BehaviorSubject, NEVER, Observable, of, Subject, throwError } from 'rxjs';

import { ErrorAlertController } from '../app/alerts/error-alert.controller';
import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppRoute } from '../app/routing/app-route';
import { AppStateService } from '../app/state/app-state.service';
import { varyEnvironment } from '../app/state/testing/vary-environment';
import { HandledError } from '../backoffice/errors';
import { LocationProvider } from '../location/location-provider';
import { AutoBidService } from '../signon/auto-bid.service';
import { DriverPropertiesService } from '../signon/driver-properties.service';
import { GoingHomeService } from '../signon/going-home.service';
import { AutoBidPage } from './auto-bid.page';
import { GoingHomePage } from './going-home.page';
import { acceptedNumber } from './developer-option-rows';
import { SettingsPage } from './settings.page';
import { settingsRoutes } from './settings.routes';

/**
 * Times are minutes since midnight, so 1020 is 17:00. The radius fits metres, shown to the driver
 * in miles: 500 / 1609 is the 0.31 of the message below. Tests that need another answer override
 * one call, or swap the stream itself.
 */
const properties = {
  goingHome: of({ isActive: true, defaultTime: 1020 }),
  autoBid: of({ isActive: true, radius: 400, minRadius: 0, maxRadius: 500 }) as Observable<object>,
  autoAccept: of({ isActive: false }),
  setGoingHome: vi.fn((_isActive: boolean, _time: number): Observable<void> => of(undefined)),
  setAutoBid: vi.fn((_isActive: boolean, _radius: number): Observable<void> => of(undefined)),
  setAutoAccept: vi.fn((_isActive: boolean): Observable<void> => of(undefined)),
};
const autoBid = { sendAutoBidRequest: vi.fn((_radius: number) => Promise.resolve()) };
const errorAlerts = { showToast: vi.fn(() => Promise.resolve()) };

function openBed<Page extends object>(): FormPageTestBed<Page> {
  // The fakes live as long as the module, so calls of an earlier test would otherwise count in the
  // "exactly once" checks. Their implementations stay.
  vi.clearAllMocks();
  const bed = new FormPageTestBed<Page>();
  TestBed.configureTestingModule({
    providers: [
      { provide: DriverPropertiesService, useValue: properties },
      { provide: AutoBidService, useValue: autoBid },
      { provide: ErrorAlertController, useValue: errorAlerts },
      { provide: LocationProvider, useValue: { getCurrentPosition: () => Promise.resolve(null) } },
    ],
  });
  return bed;
}

/** The driver uses Ionic's switch, which the test page only has as an element. */
async function turn(bed: FormPageTestBed<object>, selector: string, checked: boolean): Promise<void> {
  // The property is set along with the event's detail, as Ionic's switch would have it. It also
  // gives the refusal test something to see: the page has to bring checked back from true to
  // false.
  const toggle = Object.assign(bed.find(selector) as HTMLElement, { checked });
  toggle.dispatchEvent(new CustomEvent('ionChange', { detail: { checked } }));
  await bed.settle();
}

describe('GoingHomePage', () => {
  async function open() {
    const bed = openBed<GoingHomePage>();
    const send = vi.fn((_time: Date) => Promise.resolve());
    // The null stands for a shift that has no home time yet, which is the case where the page need
    // not ask before it sends one.
    const goingHome = { goingHomeTime: new BehaviorSubject(null), sendGoingHomeTime: send };
    // Adds to the providers from openBed. This works only until something is injected, so it comes
    // before the page is entered.
    TestBed.configureTestingModule({ providers: [{ provide: GoingHomeService, useValue: goingHome }] });
    await bed.enter(GoingHomePage);
    return { bed, send };
  }
  const pick = async (bed: FormPageTestBed<GoingHomePage>, time: string) => {
    const input = bed.find('#arrivingTime') as HTMLInputElement;
    input.value = time;
    input.dispatchEvent(new Event('change'));
    await bed.settle();
  };

  it('saves a change, but not what it has filled in itself', async () => {
    const { bed, send } = await open();
    expect((bed.find('#arrivingTime') as HTMLInputElement).value).toBe('17:00');
    // The form has been filled by the page and is not dirty, so there is nothing to save yet.
    expect(bed.isActionEnabled).toBe(false);
    await bed.tap('Save');
    expect(properties.setGoingHome).not.toHaveBeenCalled();

    await pick(bed, '18:00');
    await bed.tap('Save');
    // 18 × 60 = 1080. Nobody has signed the driver on in this test, so the fleet's setting is
    // saved but no shift is told.
    expect(properties.setGoingHome).toHaveBeenCalledExactlyOnceWith(true, 1080);
    expect(send).not.toHaveBeenCalled();
    expect(bed.navigation.navigateBack).toHaveBeenCalledExactlyOnceWith(AppRoute.Settings);
  });

  it('gives a shift without a home time the new one, and asks nobody', async () => {
    const { bed, send } = await open();
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    await pick(bed, '23:59');
    await bed.tap('Save');
    // Today at the time picked, in the phone's own time zone. Seconds and milliseconds are zeroed,
    // or the two dates would not be equal.
    expect(send).toHaveBeenCalledExactlyOnceWith(new Date(new Date().setHours(23, 59, 0, 0)));
    expect(bed.alerts.confirm).not.toHaveBeenCalled();
  });

  it('leads nobody away from the page that has taken its place', async () => {
    const { bed } = await open();
    // Holds the save open, so that the page can be hidden between the request and its answer. With
    // the usual of(undefined) the answer would be there before hide() could run.
    const answer = new Subject<void>();
    properties.setGoingHome.mockReturnValueOnce(answer);
    await pick(bed, '18:00');
    await bed.tap('Save');
    bed.hide();
    answer.next();
    answer.complete();
    await bed.settle();
    expect(bed.navigation.navigateBack).not.toHaveBeenCalled();
  });
});

describe('AutoBidPage', () => {
  // With a maximum of 500 m, or 0.31 miles, 0.4 is too far and is refused with a message. An
  // unfinished "1." cannot be saved either, while 0,25 shows that a comma counts as the decimal
  // mark.
  it.each([
    ['0.4', '0.4 exceeds the maximum radius of 0.31 Miles', false],
    ['1.', '', false],
    ['0,25', '', true],
  ])('takes %s as the fleet allows', async (radius, message, isTaken) => {
    const bed = openBed<AutoBidPage>();
    await bed.enter(AutoBidPage);
    expect(bed.isActionEnabled).toBe(false);
    await bed.type('radius', radius);
    expect(bed.text).toContain(message);
    expect(bed.isActionEnabled).toBe(isTaken);
  });

  it('tells the shift, and lets the driver try again when that fails', async () => {
    const bed = openBed<AutoBidPage>();
    TestBed.inject(AppStateService).setDriverStatus({ isSignedOn: true });
    await bed.enter(AutoBidPage);
    await bed.type('radius', '0.25');
    // Fails only the first request. The second tap gets the fake's usual answer, so the same page
    // must still be able to save.
    autoBid.sendAutoBidRequest.mockRejectedValueOnce(new Error('offline'));
    await bed.tap('Save');
    expect(errorAlerts.showToast).toHaveBeenCalledOnce();
    expect(bed.navigation.navigateBack).not.toHaveBeenCalled();

    await bed.tap('Save');
    // 0.25 miles is about 402 m, and 400 is what goes out. The retry sends the same radius again.
    expect(autoBid.sendAutoBidRequest.mock.calls).toEqual([[400], [400]]);
    expect(bed.navigation.navigateBack).toHaveBeenCalledOnce();
  });

  it('offers another try when the setting did not come', async () => {
    const bed = openBed<AutoBidPage>();
    const { autoBid: stored } = properties;
    // Fails the first reading only. The working stream is put back before the button is tapped, so
    // the retry has to read the property again, and later tests find the fake as it was.
    properties.autoBid = throwError(() => new Error('offline'));
    await bed.enter(AutoBidPage);
    properties.autoBid = stored;
    expect(bed.find('ion-spinner')).toBeNull();
    bed.find('app-load-state ion-button')?.click();
    await bed.settle();
    expect(bed.find('[name=radius]')).not.toBeNull();
  });
});

describe('SettingsPage', () => {
  it('puts a refused automatic acceptance back, and says why', async () => {
    const bed = openBed<SettingsPage>();
    properties.setAutoAccept.mockReturnValueOnce(
      throwError(() => new HandledError(9, of('The value is not valid'))),
    );
    await bed.enter(SettingsPage);
    // nth-of-type counts all sibling lists, with or without a switch. A list added before this one
    // in the template moves the target.
    const toggles = 'ion-list:has(ion-toggle):nth-of-type(3) ion-toggle';
    await turn(bed, toggles, true);
    expect(properties.setAutoAccept).toHaveBeenCalledExactlyOnceWith(true);
    expect(bed.alerts.show.mock.calls[0]?.[0]).toMatchObject({ message: { text: 'The value is not valid' } });
    expect((bed.find(toggles) as HTMLInputElement).checked).toBe(false);
  });

  it('forgets the password for good', async () => {
    const bed = openBed<SettingsPage>();
    bed.store.setStoredPassword('secret');
    bed.store.setRememberUserPassword(true);
    // forkJoin waits for all three streams, so the fleet's settings never arrive here. Forgetting
    // the password must not depend on them.
    properties.autoBid = NEVER;
    await bed.enter(SettingsPage);
    bed.find('ion-button')?.click();
    await bed.settle();
    expect(bed.store.storedPassword.value).toBeNull();
    expect(bed.store.rememberUserPassword.value).toBe(false);
  });
});

it.each([true, false])('has developer options unless it is a release build: %s', async (production) => {
  // Comes before the page is created, because SettingsPage reads the environment once, into a
  // field.
  varyEnvironment({ production });
  const bed = openBed<SettingsPage>();
  TestBed.configureTestingModule({ providers: [provideRouter(settingsRoutes)] });
  await bed.enter(SettingsPage);
  expect(bed.text.includes('Developer Options')).toBe(!production);
  // navigateByUrl resolves to false when a guard refuses. Hiding the entry is thus checked apart
  // from closing the route behind it.
  expect(await TestBed.inject(Router).navigateByUrl('/developer')).toBe(!production);
});

// Numbers outside the range go to its nearer end: 75 within 0 to 60 becomes 60, and 0 within 1 to
// 60 becomes 1. Fractions stay, a text that is no number ends at 1 in a range from 1, and without
// a range even -5 is kept.
it.each([
  ['0', [1, 60], 1],
  ['75', [0, 60], 60],
  ['2.5', [0, 60], 2.5],
  ['', [0, 60], 0],
  ['x', [1, 60], 1],
  ['-5', null, -5],
] as const)('stores the developer option "%s" within %j as %d', (typed, range, stored) => {
  expect(acceptedNumber(typed, range)).toBe(stored);
});
