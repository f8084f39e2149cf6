import { TestBed } from '@angular/core/testing';
import { Observable } from 'rxjs';

import type { Fleet } from '../../backoffice/model/fleet';
import { ActiveJob, JobProgression } from '../../jobs/model/active-job';
import { AppStateService } from './app-state.service';
import { DeviceStoreService } from './device-store.service';
import type { DriverStateChanges } from './driver-state';
import { newSession } from './session';
import { varyEnvironment } from './testing/vary-environment';

function record<T>(stream: Observable<T>): T[] {
  const values: T[] = [];
  stream.subscribe((value) => values.push(value));
  return values;
}

describe('AppStateService', () => {
  let state: AppStateService;
  beforeEach(() => (state = TestBed.inject(AppStateService)));

  describe('driver status', () => {
    it.each<[string, DriverStateChanges, DriverStateChanges, boolean]>([
      ['always when told to', {}, { notify: true }, true],
      ['for a change that is news', {}, { wantsBreak: true, notifyOnChange: true }, true],
      ['not for what was so before', { wantsBreak: true }, { wantsBreak: true, notifyOnChange: true }, false],
      ['not because the last change was reported', { notify: true }, { wantsBreak: true }, false],
      ['not for nothing', { notify: true }, { notifyOnChange: true }, false],
    ])('is reported %s', (_, before, change, isReported) => {
      state.setDriverStatus(before);
      state.setDriverStatus(change);
      expect(state.driverStatus.value.notify ?? false).toBe(isReported);
    });

    it('passes on what differs and what is to be reported, and nothing else', () => {
      const seen = record(state.driverStatus);
      state.setDriverStatus({ isSignedOn: true });
      state.setDriverStatus({ isSignedOn: true });
      state.setDriverStatus({ notify: true });
      state.setDriverStatus({});
      state.setDriverStatus({ isBookedOn: true });

      expect(seen.map(({ isSignedOn, isBookedOn, notify }) => [isSignedOn, isBookedOn, notify])).toEqual([
        [false, false, undefined],
        [true, false, undefined],
        [true, false, true],
        [true, true, undefined],
      ]);
    });

    it('tells a forced book-off, off a queue always and else only when it is news', () => {
      state.forceBookOff({ id: 12 });
      expect(state.driverStatus.value).toMatchObject({ wantsBookingOn: false, notify: true });
      state.forceBookOff(null);
      expect(state.driverStatus.value.notify).toBe(false);
      state.setDriverStatus({ wantsBookingOn: true });
      state.forceBookOff(null);
      expect(state.driverStatus.value).toMatchObject({ wantsBookingOn: false, notify: true });
    });

    it('is that of the job at hand, whichever takes its place, and of its own driver alone', () => {
      const store = TestBed.inject(DeviceStoreService);
      const job = { isOnDespatchedJob: true, isOnFlagDownJob: false, isArrived: false, isPOB: false };
      const none = { ...job, isOnDespatchedJob: false };
      store.claimActiveJob([5, 101]);
      state.setDriverStatus({ wantsBookingOn: true, onBreak: true });
      store.setActiveJob(ActiveJob.init({ id: 1 }));
      expect(state.driverStatus.value).toMatchObject({ ...job, wantsBookingOn: false, onBreak: false });

      state.setDriverStatus({ isPOB: true, isFollowOnJobRequired: true });
      store.setActiveJob(ActiveJob.init({ id: 2 }));
      expect(state.driverStatus.value).toMatchObject({ ...job, isFollowOnJobRequired: false });

      store.updateActiveJob({ id: 2, time: undefined }, { jobProgression: JobProgression.ARRIVED });
      store.claimActiveJob([6, 101]);
      expect(state.driverStatus.value).toMatchObject(none);
      store.claimActiveJob([5, 101]);
      expect(state.driverStatus.value).toMatchObject({ ...job, isArrived: true });

      store.setActiveJob(ActiveJob.init({ jobProgression: JobProgression.POB }));
      expect(state.driverStatus.value).toMatchObject({ ...none, isOnFlagDownJob: true, isPOB: true });
      store.clearActiveJob();
      expect(state.driverStatus.value).toMatchObject(none);
    });

    it.each([
      { production: false, delay: 2000 },
      { production: true, delay: 0 },
    ])('waits $delay ms by the developer option when production is $production', ({ production, delay }) => {
      vi.useFakeTimers();
      varyEnvironment({ production });
      TestBed.inject(DeviceStoreService).setDevicePreferences({
        isToDelaySetDriverStatus: true,
        setDriverStatusDelayTimeout: 2,
      });

      state.setDriverStatus({ isSignedOn: true });
      expect(state.isSignedOn.value).toBe(delay === 0);
      vi.advanceTimersByTime(delay);
      expect(state.isSignedOn.value).toBe(true);
    });
  });

  describe('session', () => {
    const fleet: Fleet = { fleetID: 1, fleetName: 'Demo', fleetURL: 'https://demo.example' };

    it('is logged on while it has a token', () => {
      const loggedOn = record(state.isLoggedOn);
      state.setSession({ jwt: 'token', fleet });
      state.setSession({ taxiNo: '7' });
      state.setSession({ jwt: null });
      expect(state.session.value).toEqual({ ...newSession, fleet, taxiNo: '7' });
      state.setSession({ jwt: 'new token' });
      state.clearSession();
      expect(state.session.value).toBeNull();

      expect(loggedOn).toEqual([false, true, false, true, false]);
    });
  });
});
