import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { AddressSearchService } from '../addresses/address-search.service';
import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import type { Fleet } from '../backoffice/model/fleet';
import { DocumentCaptureService } from '../documents/document-capture.service';
import { RegisterService } from '../register/register.service';
import type { OnboardingDriver } from './model/onboarding-driver';
import { OnboardingService } from './onboarding.service';
import { PersonalDetailsPage } from './personal-details.page';

describe('the page of the personal details', () => {
  const home = { address: '5 Orchard Close', postcode: 'AB3 4TR', latitude: 51.5, longitude: -0.1 };
  const driver = {
    driverId: 1,
    fullName: 'Ann Lee',
    email: 'ann@example.com',
    dob: '1990-05-17T00:00:00.000Z',
    mugshot: 'data:image/jpeg;base64,abc',
    homeAddressObj: home,
    onboarding: { tasks: { email: null, mugshot: true, homeAddress: true } },
  } satisfies OnboardingDriver;
  const searchAddressWS = vi.fn();
  const onboarding = { updateDriver: vi.fn() };
  const registration = { sendDetails: vi.fn() };
  let phone: FormPageTestBed<PersonalDetailsPage>;

  beforeEach(() => {
    vi.clearAllMocks();
    phone = new FormPageTestBed();
    TestBed.configureTestingModule({
      providers: [
        { provide: AddressSearchService, useValue: { searchAddressWS, mustBeLocated: () => false } },
        { provide: DocumentCaptureService, useValue: {} },
        { provide: OnboardingService, useValue: onboarding },
        { provide: RegisterService, useValue: registration },
      ],
    });
    TestBed.inject(AppStateService).setSession({ jwt: 'token' });
    onboarding.updateDriver.mockReturnValue(of({ errorCode: 0 }));
    registration.sendDetails.mockReturnValue(of(undefined));
  });

  const enter = async (record: OnboardingDriver | null) => {
    if (record) {
      TestBed.inject(AppStateService).setOnboardingDriver(record);
    }
    await phone.enter(PersonalDetailsPage);
  };

  it('sends back what the driver did not touch', async () => {
    await enter(driver);
    await phone.type('disabilities', 'none');
    await phone.tap('Complete');
    expect(onboarding.updateDriver.mock.lastCall?.[1]).toEqual({
      fullName: 'Ann Lee',
      dob: driver.dob,
      mugshot: 'abc',
      disabilities: 'none',
      homeAddressObj: home,
      nextOfKinObj: { name: '', phone: '', relationship: '', email: '' },
    });
    expect(registration.sendDetails).toHaveBeenCalledExactlyOnceWith({ email: 'ann@example.com' });
    expect(phone.navigation.navigateRoot).toHaveBeenCalledWith('new/onboarding/tasks');
  });

  it('stays when the fleet refuses the record', async () => {
    onboarding.updateDriver.mockReturnValue(of({ errorCode: 4 }));
    await enter(driver);
    await phone.type('disabilities', 'none');
    await phone.tap('Complete');
    expect(registration.sendDetails).toHaveBeenCalledOnce();
    expect(phone.alerts.show).toHaveBeenCalledOnce();
    expect(phone.navigation.navigateRoot).not.toHaveBeenCalled();
  });

  it.each<[string, OnboardingDriver | null, boolean]>([
    ['everything that is asked for', driver, true],
    ['a name that the record says nothing of', { ...driver, fullName: '' }, false],
    ['an email that is not asked for', { ...driver, email: '' }, true],
    ['an address that is still to be given', withTasks({ homeAddress: false }), false],
  ])('takes a form by %s', async (_, record, isComplete) => {
    await enter(record);
    await phone.type('disabilities', 'none');
    expect(phone.isActionEnabled).toBe(isComplete);
  });

  const found = { address: '9 New Street', postcode: 'AB1 1AA', latitude: 51, longitude: 0 };
  /** Where the fleet asks for one. */
  const chooseAddress = async () => {
    searchAddressWS.mockReturnValue(of([found]));
    phone.store.setUser({ id: 1 });
    TestBed.inject(AppStateService).setSession({ fleet: { fleetID: 2 } as Fleet });
    await enter(withTasks({ homeAddress: false }));
    await phone.type('houseNo', '9');
    await phone.type('postcode', 'AB1 1AA');
    await phone.tap('Lookup address');
    const choice = phone.find('select') as HTMLSelectElement;
    choice.selectedIndex = 1;
    choice.dispatchEvent(new Event('change'));
    await phone.settle();
  };

  it('can be sent, with the address that was found, by a driver who has left it and comes back', async () => {
    await chooseAddress();
    phone.leave();
    await enter(null);
    await phone.tap('Complete');
    expect(onboarding.updateDriver.mock.lastCall?.[1]).toMatchObject({ homeAddressObj: found });
  });

  it('asks for no address that was sent as the driver left', async () => {
    await chooseAddress();
    const answer = new Subject<object>();
    onboarding.updateDriver.mockReturnValueOnce(answer);
    await phone.tap('Complete');
    phone.leave();
    answer.next({ errorCode: 0 });
    await phone.settle();
    await enter(withTasks({ homeAddress: true }));
    await phone.type('disabilities', 'none');
    await phone.tap('Complete');
    expect(phone.alerts.show.mock.calls).toEqual([]);
    expect(onboarding.updateDriver).toHaveBeenCalledTimes(2);
  });

  it('overwrites nothing with empty fields when it does not know the driver', async () => {
    await enter(null);
    await phone.type('fullName', 'Ann');
    await phone.tap('Complete');
    expect(onboarding.updateDriver).not.toHaveBeenCalled();
  });

  function withTasks(tasks: object): OnboardingDriver {
    return { ...driver, onboarding: { tasks: { ...driver.onboarding.tasks, ...tasks } } };
  }
});
