import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { Observable, of, throwError } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { DriverManagementService } from '../backoffice/driver-management.service';
import { HandledError } from '../backoffice/errors';
import { LockdownCodePage } from './lockdown-code.page';

describe('LockdownCodePage', () => {
  const post = vi.fn((_verb: string, _body: object): Observable<unknown> =>
    of({ fleetID: 12, fleetName: 'North', vehicleID: 3 }),
  );
  const navigateBack = vi.fn((_route: string) => Promise.resolve(true));
  const whileLoading = (_message: string, work: () => Promise<unknown>) => work();
  let store: DeviceStoreService;

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        { provide: DriverManagementService, useValue: { post } },
        { provide: NavController, useValue: { navigateBack } },
        { provide: AlertPresenterService, useValue: { whileLoading } },
      ],
    });
    store = TestBed.inject(DeviceStoreService);
    store.setRememberUserPassword(true);
    store.setStoredPassword('secret');
  });

  const confirm = async (code: string) => {
    const page = TestBed.createComponent(LockdownCodePage).componentInstance;
    page.form.setValue({ lockdownCode: code });
    await page.onConfirmTapped();
    return page;
  };

  it('locks the phone, and forgets the password of whoever had it', async () => {
    await confirm('abcdefghij12');
    expect(post.mock.calls).toEqual([['lockdown', { lockDownCode: 'ABCDEFGHIJ12' }]]);
    expect(store.lockdownDetails.value).toEqual({ fleetID: 12, fleetName: 'North', vehicleID: 3 });
    expect([store.storedPassword.value, store.rememberUserPassword.value]).toEqual([null, false]);
    expect(navigateBack).toHaveBeenCalledWith('/login');
  });

  it('says why a code is refused, and changes nothing', async () => {
    post.mockReturnValueOnce(throwError(() => new HandledError(141, of('Not valid'))));
    const { error, form } = await confirm('abcdefghijkl');
    expect([String(error()), form.value.lockdownCode]).toEqual(['Not valid', 'abcdefghijkl']);
    expect([store.lockdownDetails.value, store.storedPassword.value]).toEqual([null, 'secret']);
    expect(navigateBack).not.toHaveBeenCalled();
  });

  it.each(['', 'abcdefghijk', 'abcdefghijklm', 'abcdefghijk-'])('does not send %j', async (code) => {
    await confirm(code);
    expect(post).not.toHaveBeenCalled();
  });
});
