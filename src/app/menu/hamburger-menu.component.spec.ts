import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { BehaviorSubject, Observable, of, throwError } from 'rxjs';

import { DriverPortalService, DriverPortalVerb } from '../../backoffice/driver-portal.service';
import { PaymentProvider } from '../../backoffice/model/driver-portal';
import type { Fleet } from '../../backoffice/model/fleet';
import { InAppBrowser } from '../../platform/in-app-browser';
import { DriverPortalCapabilitiesService } from '../backoffice/driver-portal-capabilities.service';
import { AppStateService } from '../state/app-state.service';
import { DeviceStoreService } from '../state/device-store.service';
import { HamburgerMenuComponent } from './hamburger-menu.component';

describe('HamburgerMenuComponent', () => {
  // A portal that offers all that the menu can show. Tests take single parts away from it.
  const everything = {
    pages: ['ratings', 'earnings', 'financial', 'documents', 'selfAllocatedJobs'],
    stripeKey: 'pk_test',
    appLinks: [{ label: 'Rota', url: 'https://fleet.example/rota' }],
  };
  // What the menu shows in this order before the portal has told anything, or when it offers
  // nothing.
  const always = ['home', 'dashboard', 'vehicleSelect', 'messages', 'stats', 'history', 'settings'];
  const capabilities = new BehaviorSubject<Partial<typeof everything> | null>(null);
  // Looked up at each post, so a test can swap a reply between two openings of the same menu.
  const replies: Partial<Record<DriverPortalVerb, Observable<object>>> = {};
  const browser = { open: vi.fn(() => Promise.resolve()), close: vi.fn(() => Promise.resolve()) };
  let state: AppStateService;

  beforeEach(() => {
    vi.clearAllMocks();
    capabilities.next(everything);
    replies[DriverPortalVerb.RATINGS] = of({ ratingValue: 4.7 });
    replies[DriverPortalVerb.EARNINGS] = of({ showDriverEarnings: true });
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: NavController, useValue: {} },
        { provide: InAppBrowser, useValue: browser },
        { provide: DriverPortalService, useValue: { post: (verb: DriverPortalVerb) => replies[verb] } },
        {
          provide: DriverPortalCapabilitiesService,
          useValue: {
            capabilities,
            financial: of({ allowPayment: true, paymentMethod: PaymentProvider.STRIPE }),
          },
        },
      ],
    });
    // Injecting ends the configuration of the test module, so this has to follow it. Session and
    // user are set before the component exists and begin the login whose answers the menu
    // collects.
    state = TestBed.inject(AppStateService);
    state.setSession({ jwt: 'token', fleet: { fleetID: 7 } as Fleet });
    TestBed.inject(DeviceStoreService).setUser({ id: 5, name: 'Ann', phoneNo: '' });
  });

  async function create() {
    const fixture = TestBed.createComponent(HamburgerMenuComponent);
    await fixture.whenStable();
    const element = fixture.nativeElement as HTMLElement;
    const menu = element.querySelector('ion-menu') as HTMLIonMenuElement;
    // Without translations the pipe leaves the keys, and all up to the last dot is cut:
    // 'components.hamburger.home' becomes 'home' and 'profile.documents' becomes 'documents'. The
    // link 'Rota' has no dot and stays whole.
    const labels = () =>
      Array.from(element.querySelectorAll('ion-content ion-label'), (label) =>
        label.textContent.replace(/.*\./, ''),
      );
    return {
      menu,
      labels,
      rating: () => element.querySelector('.rating')?.textContent.trim(),
      settle: () => fixture.whenStable(),
      // The position among the labels serves as the position among the items, so each item must
      // hold exactly one label. An unknown label gives -1, and the click then throws.
      tap: (label: string) => {
        element.querySelectorAll<HTMLElement>('ion-content ion-item')[labels().indexOf(label)].click();
      },
      async open() {
        // Takes the place of a real opening, which is what makes the component ask the portal.
        menu.dispatchEvent(new CustomEvent('ionWillOpen'));
        await fixture.whenStable();
      },
    };
  }

  it('offers what the portal of the fleet has, and forgets it with the login', async () => {
    const { labels, rating, open, settle } = await create();
    // Nothing is read until the menu opens, although the capabilities are there already.
    expect(labels()).toEqual(always);
    await open();
    expect(rating()).toBe('4.70');
    expect(labels()).toEqual([
      'home',
      'dashboard',
      'vehicleSelect',
      'payment',
      'messages',
      'selfAllocate',
      'documents',
      'stats',
      'earnings',
      'history',
      'settings',
      'Rota',
    ]);

    // A new token counts as a new login even though the user id is the same. What was gathered is
    // dropped, and as the menu is not opened again, nothing replaces it.
    state.setSession({ jwt: 'token of the next driver' });
    await settle();
    expect(rating()).toBeUndefined();
    expect(labels()).toEqual(always);
  });

  it.each([
    ['4.5', '4.50'],
    ['n/a', undefined],
  ])('shows a rating of "%s" as %s', async (ratingValue, shown) => {
    // The portal may send the rating as text. One that is no number must leave the rating out and
    // not show NaN.
    replies[DriverPortalVerb.RATINGS] = of({ ratingValue });
    const { rating, open } = await create();
    await open();
    expect(rating()).toBe(shown);
  });

  it('offers no payment without a key for it', async () => {
    // The financial page is still listed and payment still allowed, so the missing key alone must
    // hide the entry.
    capabilities.next({ ...everything, stripeKey: undefined });
    const { labels, open } = await create();
    await open();
    expect(labels()).not.toContain('payment');
  });

  it('keeps what it knew when the portal fails', async () => {
    const { rating, labels, open } = await create();
    await open();
    // The capabilities still arrive on the second opening; just these two readings fail, and their
    // earlier results must outlive that.
    replies[DriverPortalVerb.RATINGS] = throwError(() => new Error('offline'));
    replies[DriverPortalVerb.EARNINGS] = throwError(() => new Error('offline'));
    await open();
    expect(rating()).toBe('4.70');
    expect(labels()).toContain('earnings');
  });

  it('cannot be opened on a job or logged out', async () => {
    const store = TestBed.inject(DeviceStoreService);
    const { menu, settle } = await create();
    expect(menu.disabled).toBe(false);
    // Being signed on and having a job disable the menu only together, so the test sets both.
    state.setDriverStatus({ isSignedOn: true });
    store.setActiveJob({ id: 7 } as Parameters<typeof store.setActiveJob>[0]);
    await settle();
    expect(menu.disabled).toBe(true);
    store.clearActiveJob();
    await settle();
    expect(menu.disabled).toBe(false);
    state.clearSession();
    await settle();
    expect(menu.disabled).toBe(true);
  });

  it("opens the fleet's links, and takes them away when a job is offered", async () => {
    const { open, tap } = await create();
    await open();
    tap('Rota');
    expect(browser.open).toHaveBeenCalledWith('https://fleet.example/rota');
    // The close must come from the offer below and not from the opening of the link.
    expect(browser.close).not.toHaveBeenCalled();
    state.setIsOnJobOffer(4711);
    // No settling is needed here: the offer reaches the component's subscription at once, without
    // a rendering in between.
    expect(browser.close).toHaveBeenCalled();
  });
});
