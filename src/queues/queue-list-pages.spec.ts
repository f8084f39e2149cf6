import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';

import { ErrorCode } from '../app/alerts/error-alert.controller';
import { BiddableJobsOnQueuePage } from './biddable-jobs-on-queue.page';
import { DriversBookedOnQueuePage } from './drivers-booked-on-queue.page';
import { FakeShift } from './testing/fake-shift';
import { UpcomingJobsOnQueuePage } from './upcoming-jobs-on-queue.page';

describe('the lists of a queue', () => {
  let shift: FakeShift;
  const navigation = { back: vi.fn(), navigateBack: vi.fn(() => Promise.resolve()) };

  /** The page as the queue's actions open it. */
  const open = async (page: Type<unknown>, ...rows: object[]) => {
    const harness = await RouterTestingHarness.create();
    const router = TestBed.inject(Router);
    // The router starts without routes, so the page under test is put in its place here.
    router.resetConfig([{ path: 'list', component: page }]);
    await router.navigateByUrl('/list', {
      info: rows.length > 0 ? { queue: { id: 5, name: 'Station' }, rows } : undefined,
    });
    harness.detectChanges();
    return harness.routeNativeElement as HTMLElement;
  };
  // Text is trimmed at both ends, so the space after the first EST does not show in the result.
  const lines = (page: HTMLElement, selector: string) =>
    Array.from(page.querySelectorAll(selector), (element) => element.textContent?.trim());

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    shift = new FakeShift(provideRouter([]), provideTranslateService(), {
      provide: NavController,
      useValue: navigation,
    });
  });

  afterEach(() => vi.useRealTimers());

  it('joins what a job asks of driver and vehicle', async () => {
    const page = await open(
      UpcomingJobsOnQueuePage,
      { pickupTime: '14:35', driverAttributes: 'WC', vehicleAttributes: 'EST ' },
      { pickupTime: '15:00', vehicleAttributes: 'EST' },
      { pickupTime: '16:00' },
    );
    expect(lines(page, 'li span')).toEqual(['WC/ EST', 'EST', '']);
  });

  it('leaves out a slash alone', async () => {
    const page = await open(
      DriversBookedOnQueuePage,
      { vehicleName: 'Car 7', waitingOnQueueTime: '1 min', vehicleAttributes: '/' },
      { vehicleName: 'Car 8', waitingOnQueueTime: '2 min', vehicleAttributes: 'S' },
    );
    // Only Car 8 has a paragraph. The lone slash of Car 7 yields no element, not an empty one.
    expect(lines(page, 'li p')).toEqual(['S']);
  });

  it('sends one bid for many taps, and goes back whether or not it was sent', async () => {
    const job = { jobID: 91, tripDistance: 0 };
    await shift.signOn();
    // The same job is listed twice to get two buttons, and both are clicked before anything can
    // settle. One message and one step back must result.
    const buttons = (await open(BiddableJobsOnQueuePage, job, job)).querySelectorAll<HTMLElement>(
      'li button',
    );
    buttons.forEach((button) => button.click());
    await shift.wait(0);
    expect(shift.sent('AB')).toEqual(['=AB{"QI":5,"JN":91}']);
    expect(navigation.back).toHaveBeenCalledOnce();
  });

  it('says that a bid was lost', async () => {
    // The shift is not signed on here, so the bid cannot get through. The page still goes back
    // once, after the toast.
    const page = await open(BiddableJobsOnQueuePage, { jobID: 91, tripDistance: 0 });
    page.querySelector<HTMLElement>('li button')?.click();
    await shift.wait(0);
    expect(shift.toasts).toHaveBeenCalledExactlyOnceWith(ErrorCode.LIST_BIDDABLE_JOBS);
    expect(navigation.back).toHaveBeenCalledOnce();
  });

  it('leads home when there is nothing to show', async () => {
    // With no info there is no queue to name, so the page leaves for home.
    await open(BiddableJobsOnQueuePage);
    expect(navigation.navigateBack).toHaveBeenCalledWith('/home');
  });
});
