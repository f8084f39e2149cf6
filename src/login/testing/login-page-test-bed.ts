import { TestBed } from '@angular/core/testing';
import { EMPTY, Observable, of } from 'rxjs';
import { vi } from 'vitest';

import { FormPageTestBed } from '../../app/forms/testing/form-page-test-bed';
import { DeviceStoreService } from '../../app/state/device-store.service';
import type { StoredUser } from '../../app/state/stored-records';
import { DriverManagementService } from '../../backoffice/driver-management.service';
import { PassCodeCheckerService } from '../../platform/pass-code-checker.service';
import type { LoginFormPageBase } from '../login-form-page.base';
import { LoginService } from '../login.service';

export const ann: StoredUser = { id: 5, name: 'Ann', pictureUrl: null, phoneNo: '07700900123' };

/** A login page as the driver sees it, around a login that the test answers. */
export class LoginPageTestBed extends FormPageTestBed<LoginFormPageBase> {
  readonly login = vi.fn((..._login: unknown[]): Observable<void> => of(undefined));
  readonly availableFleets = vi.fn((): Observable<unknown> => of([]));
  readonly hasScreenLock = vi.fn(() => Promise.resolve(true));

  constructor() {
    super();
    const { availableFleets, hasScreenLock, login } = this;
    TestBed.configureTestingModule({
      providers: [
        { provide: DriverManagementService, useValue: { post: () => EMPTY } },
        {
          provide: PassCodeCheckerService,
          useValue: {
            get isPassCodeEnabled() {
              return hasScreenLock();
            },
          },
        },
        {
          provide: LoginService,
          useFactory: () => ({
            user: TestBed.inject(DeviceStoreService).user,
            isTestUser: (user: unknown) => user === '07700900999',
            get availableFleets() {
              return availableFleets();
            },
            login,
          }),
        },
      ],
    });
  }
}
