import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';

import type { DriverConfig } from '../../dispatch/model/driver-config';
import { Battery } from '../../platform/battery';
import { AppStateService } from '../state/app-state.service';
import { BatteryStatusService } from './battery-status.service';

it('follows the charge during a shift with a fleet that asks for it', () => {
  const status = new BehaviorSubject({ isPlugged: true });
  TestBed.configureTestingModule({ providers: [{ provide: Battery, useValue: { status } }] });
  const appState = TestBed.inject(AppStateService);
  const battery = TestBed.inject(BatteryStatusService);
  const signOn = (mustBeInCradleToAccept: boolean) =>
    appState.setSession({ driverConfig: { jobConfig: { mustBeInCradleToAccept } } as DriverConfig });
  battery.onReady();

  signOn(false);
  expect(battery.isOnCharge).toBe(false);
  // Already in its cradle.
  signOn(true);
  expect(battery.isOnCharge).toBe(true);
  status.next({ isPlugged: false });
  expect(battery.isOnCharge).toBe(false);

  appState.setSession({ driverConfig: null });
  status.next({ isPlugged: true });
  expect(battery.isOnCharge).toBe(false);
});
