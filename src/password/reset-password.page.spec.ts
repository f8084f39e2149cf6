import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { Observable, of, throwError } from 'rxjs';

import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import { HandledError } from '../backoffice/errors';
import { ErrorIndication } from '../backoffice/map-handled-error';
import { DriverMembership } from '../onboarding/model/onboarding-driver';
import { OnboardingService } from '../onboarding/onboarding.service';
import { RegisterService } from '../register/register.service';
import { ResetPasswordPage } from './reset-password.page';

describe('ResetPasswordPage', () => {
  const sendNewPassword = vi.fn((..._request: string[]): Observable<unknown> => of(undefined));
  const getDriver = vi.fn((): Observable<unknown> => of({}));
  let bed: FormPageTestBed<ResetPasswordPage>;

  beforeEach(async () => {
    vi.clearAllMocks();
    bed = new FormPageTestBed();
    const paramMap = convertToParamMap({ phone: '07700 900/123', code: '012345' });
    TestBed.configureTestingModule({
      providers: [
        { provide: RegisterService, useValue: { sendNewPassword } },
        { provide: OnboardingService, useValue: { getDriver } },
        { provide: ActivatedRoute, useValue: { snapshot: { paramMap } } },
      ],
    });
    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    bed.store.setStoredPassword('secret1');
    await bed.enter(ResetPasswordPage);
    await bed.type('confirm', 'secret2');
    await bed.type('password', 'secret2');
  });

  it('takes only the same password twice, whichever of the two changes last', async () => {
    expect(bed.isActionEnabled).toBe(true);
    await bed.type('password', 'secret3');
    expect(bed.isActionEnabled).toBe(false);
  });

  it.each([
    ['a driver of the fleet', of({ membership: DriverMembership.ACTIVE }), '/home'],
    ['a driver new to the fleet', of({ membership: DriverMembership.ONBOARDING }), 'new/onboarding/tasks'],
    ['a suspended driver', of({ membership: DriverMembership.SUSPENDED }), 'new/login'],
    ['a driver whose record cannot be read', throwError(() => new Error('no fleet')), 'new/login'],
    ['a driver without a record', of(undefined), 'new/login'],
  ])('leads %s on', async (_, driver, route) => {
    getDriver.mockReturnValueOnce(driver);
    await bed.tap('Change password');
    expect(sendNewPassword.mock.calls).toEqual([['07700 900/123', '012345', 'secret2']]);
    expect(bed.navigation.navigateRoot).toHaveBeenCalledExactlyOnceWith(route);
  });

  it('replaces the remembered password, and only once the new one is good', async () => {
    bed.store.setRememberUserPassword(true);
    const refusal = new ErrorIndication(new HandledError(74, of('')), 'Please try again later');
    sendNewPassword.mockReturnValueOnce(of(refusal));
    await bed.tap('Change password');
    expect(bed.text).toContain('Please try again later');
    expect(bed.store.storedPassword.value).toBe('secret1');

    await bed.tap('Change password');
    expect(bed.store.storedPassword.value).toBe('secret2');
  });

  it('leaves no password on a phone that remembers that of a colleague', async () => {
    bed.store.setRememberUserPassword(true);
    sendNewPassword.mockImplementationOnce(() => {
      bed.store.setUser({ id: 6 });
      return of(undefined);
    });
    await bed.tap('Change password');
    expect([bed.store.storedPassword.value, bed.store.rememberUserPassword.value]).toEqual([null, null]);
  });
});
