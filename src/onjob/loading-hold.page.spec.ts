/*
 * Checks where the page leads once the developer's delay is over, and where it turns when that
 * fails. The page class is created by the injector without rendering, and its enter hook is called
 * by hand.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';

import { DeviceStoreService } from '../app/state/device-store.service';
import { ActiveJob, JobRecord } from '../jobs/model/active-job';
import { LoadingHoldPage } from './loading-hold.page';

describe('LoadingHoldPage', () => {
  // A row holds the job in the store when the time is up, how its page opens, and the pages asked
  // for in order.
  it.each<[string, JobRecord | null, boolean | 'fails', string[]]>([
    [
      'leads home at once when the page of the job cannot be loaded',
      { id: 7 },
      'fails',
      ['home/job/7', '/home'],
    ],
    ['leads back into the job', { id: 7 }, true, ['home/job/7']],
    ['leads back into a street hire without a number', {}, true, ['home/job/streethire']],
    ['leads home when the page of the job does not open', { id: 7 }, false, ['home/job/7', '/home']],
    ['leads home when the job has ended', null, true, ['/home']],
  ])('%s, after the time that a developer has set', async (_, record, opens, pages) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    vi.spyOn(console, 'error').mockReturnValue();
    // One mock serves both ways of navigating, so that their calls stand in a single ordered list.
    const navigate = vi.fn((page: string) =>
      opens === 'fails' && page !== '/home' ? Promise.reject(new Error('offline')) : Promise.resolve(opens),
    );
    TestBed.configureTestingModule({
      providers: [
        { provide: NavController, useValue: { navigateRoot: navigate, navigateBack: navigate } },
        LoadingHoldPage,
      ],
    });
    const store = TestBed.inject(DeviceStoreService);
    store.setDevicePreferences({ returnToJobDelaySecs: 2 });
    store.setActiveJob(ActiveJob.init({ id: 7 }));
    TestBed.inject(LoadingHoldPage).ionViewDidEnter();
    await vi.advanceTimersByTimeAsync(1999);
    expect(navigate).not.toHaveBeenCalled();
    // The job changes a millisecond before the end, which shows that the page goes by the store at
    // that moment and not on entering.
    if (record) {
      store.setActiveJob(ActiveJob.init(record));
    } else {
      store.clearActiveJob();
    }
    await vi.advanceTimersByTimeAsync(1);
    expect(navigate.mock.calls.map(([page]) => page)).toEqual(pages);
  });
});
