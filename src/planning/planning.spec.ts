import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { DriverPortalService, DriverPortalVerb } from '../backoffice/driver-portal.service';
import type { Fleet } from '../backoffice/model/fleet';
import { FakeDriverPortal } from '../backoffice/testing/fake-driver-portal';
import { DriverVehiclesService } from '../signon/driver-vehicles.service';
import { ClaimableJobs } from './claimable-jobs';
import { readPickupTime } from './model/planned-job';
import { AllocationError, SelfAllocationService } from './self-allocation.service';
import { UpcomingJobsService } from './upcoming-jobs.service';

const { ALLOCATE_JOB, SELF_ALLOCATED_JOBS, UPCOMING_JOBS } = DriverPortalVerb;
const minute = 60_000;

describe('planning', () => {
  let portal: FakeDriverPortal;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockReturnValue();
    portal = new FakeDriverPortal();
    portal.replies['credentials'] = { pages: ['selfAllocatedJobs', 'advancejobs'] };
    TestBed.configureTestingModule({
      providers: [
        ClaimableJobs,
        { provide: DriverPortalService, useValue: portal },
        { provide: DriverVehiclesService, useValue: { lastVehicle: new BehaviorSubject(null) } },
      ],
    });
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet: { fleetID: 7 } as Fleet });
  });

  const offer = (...isPreAllocated: boolean[]) =>
    (portal.replies[SELF_ALLOCATED_JOBS] = {
      jobs: isPreAllocated.map((taken, jobID) => ({ jobID, isPreAllocated: taken })),
    });

  it.each([
    ['14:05 Mon 03/07/2023', new Date(2023, 6, 3, 14, 5)],
    ['2023-07-03T14:05:00', new Date(2023, 6, 3, 14, 5)],
    ['soon', undefined],
    [undefined, undefined],
  ])('reads the pickup time %s', (text, time) => expect(readPickupTime(text)).toEqual(time));

  it('counts what can be claimed every 5 minutes, also after a failure and after the list was open', () => {
    const service = TestBed.inject(SelfAllocationService);
    const counts: number[] = [];
    const following = service
      .getSelfAllocatedJobCount(4, 5 * minute)
      .subscribe((count) => counts.push(count));
    const requests = () => portal.sent(SELF_ALLOCATED_JOBS).length;
    expect([requests(), counts]).toEqual([1, []]);
    offer(false, false, true);
    vi.advanceTimersByTime(5 * minute);
    expect([requests(), counts]).toEqual([2, [2]]);

    vi.advanceTimersByTime(4 * minute);
    offer(false);
    service.getSelfAllocatedJobs(4).subscribe();
    offer();
    service.getSelfAllocatedJobs(4, 'AB1').subscribe();
    vi.advanceTimersByTime(4 * minute);
    expect([requests(), counts]).toEqual([4, [2, 1]]);
    portal.replies[SELF_ALLOCATED_JOBS] = { displayWaitTime: '18:00' };
    vi.advanceTimersByTime(minute);
    expect(counts).toEqual([2, 1, 0]);
    following.unsubscribe();
  });

  it('tells why a job could not be claimed', () => {
    const failures: unknown[] = [];
    portal.replies[ALLOCATE_JOB] = { allocError: true, responseText: 'Too late' };
    TestBed.inject(SelfAllocationService)
      .allocateJob('J7', 4)
      .subscribe({ error: (error) => failures.push(error) });
    expect(failures).toEqual([new AllocationError('Too late')]);
    expect(portal.sent(ALLOCATE_JOB)).toEqual([{ jobID: 'J7', vehicleID: 4, pda: true }]);
    expect(portal.sent(SELF_ALLOCATED_JOBS)).toEqual([]);
  });

  it.each([
    [true, 'claimed'],
    [false, 'lost'],
  ])('finds out from the list what became of a claim without an answer (%s)', (isTheirs, end) => {
    const ends: string[] = [];
    TestBed.inject(SelfAllocationService)
      .allocateJob(1, 4)
      .subscribe({ complete: () => ends.push('claimed'), error: () => ends.push('lost') });
    // The list doesn't get through at once either.
    offer(true, isTheirs);
    expect(ends).toEqual([]);
    vi.advanceTimersByTime(1000);
    expect(ends).toEqual([end]);
    expect(portal.sent(ALLOCATE_JOB)).toHaveLength(1);
  });

  it('keeps a list that cannot be renewed, but not in place of that of another postcode', () => {
    const jobs = TestBed.inject(ClaimableJobs);
    const settle = (ms = 0) => {
      TestBed.tick();
      vi.advanceTimersByTime(ms);
      TestBed.tick();
    };
    settle();
    expect(jobs.state()).toBe('no-vehicle');
    offer(false);
    jobs.vehicleID.set(4);
    settle();
    expect(jobs.state()).toBe('loaded');

    // The driver has claimed the job, but the new list does not get through at once.
    portal.replies[SELF_ALLOCATED_JOBS] = undefined;
    jobs.refresh();
    expect(jobs.state()).toBe('loaded');
    offer(true);
    settle(5000);
    expect(jobs.response()?.jobs).toMatchObject([{ isPreAllocated: true }]);

    portal.replies[SELF_ALLOCATED_JOBS] = undefined;
    const before = portal.requests.length;
    for (const typed of ['A', 'AB', 'AB1']) {
      jobs.postcode.set(typed);
      settle(900);
    }
    expect(portal.requests).toHaveLength(before);
    settle(100);
    expect(portal.requests.slice(before)).toMatchObject([{ body: { pickupPostcode: 'AB1' } }]);
    expect(jobs.state()).toBe('failed');
    offer(false);
    jobs.refresh();
    expect(jobs.state()).toBe('loaded');
  });

  it('asks for the diary every 30 seconds while somebody looks at it', () => {
    const diaries: unknown[] = [];
    const following = TestBed.inject(UpcomingJobsService).upcomingJobs.subscribe((diary) =>
      diaries.push(diary?.jobs.length),
    );
    portal.replies[UPCOMING_JOBS] = { jobs: [{ pickupTime: '2026-05-01T10:00' }] };
    vi.advanceTimersByTime(2 * minute);
    expect(portal.sent(UPCOMING_JOBS)).toHaveLength(5);
    expect(diaries).toEqual([1, 1, 1, 1]);
    following.unsubscribe();
    vi.advanceTimersByTime(2 * minute);
    expect(portal.sent(UPCOMING_JOBS)).toHaveLength(5);
  });
});
