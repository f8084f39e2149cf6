/*
 * Drives the vehicle page through its fields and buttons, with the registry and the onboarding
 * service replaced by mocks. The tests cover a search that finds nothing, a creation whose answer
 * is lost, and a vehicle of which only the registration is known. Each prepares the app state
 * before entering the page, because the page reads the session and the vehicle while it is
 * constructed.
 */
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';

import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import type { Fleet } from '../backoffice/model/fleet';
import { DvlaClientService } from './dvla-client.service';
import { OnboardingService } from './onboarding.service';
import { VehicleDetailsPage } from './vehicle-details.page';

describe('the page of the vehicle', () => {
  const registry = { vehicleLookup: vi.fn() };
  const onboarding = { vehicleOnboardCreate: vi.fn(), updateVehicle: vi.fn(), getDriver: vi.fn() };
  let phone: FormPageTestBed<VehicleDetailsPage>;

  beforeEach(() => {
    // Wipes the recorded calls but not the replies, so a test sets the replies it depends on.
    vi.clearAllMocks();
    phone = new FormPageTestBed();
    TestBed.configureTestingModule({
      providers: [
        { provide: DvlaClientService, useValue: registry },
        { provide: OnboardingService, useValue: onboarding },
      ],
    });
    // The page offers the search only if the session has this address.
    TestBed.inject(AppStateService).setSession({ jwt: 'token', urlDvla: 'https://registry.example' });
  });

  const valueOf = (name: string) => (phone.find(`[name="${name}"]`) as HTMLInputElement).value;

  // The empty answer is turned into an error by the page, so both cases end in the same message.
  // The registry gives no registration here, so the upper case does not come from its reply.
  it.each([
    ['an answer without anything', of({})],
    ['a failure', throwError(() => new Error('no link'))],
  ])('keeps what was typed after %s of the registry', async (_, reply) => {
    registry.vehicleLookup.mockReturnValue(reply);
    await phone.enter(VehicleDetailsPage);
    await phone.type('registration', 'ab12 cde');
    await phone.type('make', 'Skoda');
    phone.find('[aria-label="Search"]')?.click();
    await phone.settle();
    expect([valueOf('registration'), valueOf('make')]).toEqual(['AB12 CDE', 'Skoda']);
    expect(phone.alerts.show).toHaveBeenCalledWith({ message: 'error.genericDvla' });
  });

  const describeVehicle = async () => {
    // Code 0 is what the page takes as success.
    onboarding.updateVehicle.mockReturnValue(of(0));
    for (const name of ['make', 'model', 'colour']) {
      await phone.type(name, name);
    }
    await phone.tap('Complete');
  };

  // The first attempt fails at the creation. The second asks for the driver again, finds vehicle 7
  // as AB12CDE, matches it with the spaced input and goes straight to the update.
  it.each([false, true])(
    'stores no second vehicle after an answer that got lost, gone meanwhile: %s',
    async (isGone) => {
      phone.store.setUser({ id: 1 });
      TestBed.inject(AppStateService).setSession({ fleet: { fleetID: 2 } as Fleet });
      onboarding.vehicleOnboardCreate.mockReturnValue(throwError(() => new Error('no link')));
      onboarding.getDriver.mockImplementation(() => {
        const stored = { VehicleId: 7, registrationNumber: 'AB12CDE' };
        TestBed.inject(AppStateService).setOnboardingVehicle([stored]);
        return of({});
      });
      await phone.enter(VehicleDetailsPage);
      await phone.type('registration', 'ab12 cde');
      await describeVehicle();
      // Without a vehicle there is no id to update.
      expect(onboarding.updateVehicle).not.toHaveBeenCalled();
      // A new page starts without the memory of the failed attempt; the draft that is put back
      // makes the form dirty, and that stands in for it.
      if (isGone) {
        phone.leave();
        await phone.enter(VehicleDetailsPage);
      }
      await phone.tap('Complete');
      // The one call is the failed one of the first attempt.
      expect(onboarding.vehicleOnboardCreate).toHaveBeenCalledOnce();
      expect(onboarding.updateVehicle.mock.lastCall?.[1]).toMatchObject({ VehicleId: 7 });
    },
  );

  it('lets the driver complete a vehicle that the fleet knows in part', async () => {
    TestBed.inject(AppStateService).setOnboardingVehicle([{ VehicleId: 7, registrationNumber: 'AB12 CDE' }]);
    await phone.enter(VehicleDetailsPage);
    await describeVehicle();
    expect(onboarding.vehicleOnboardCreate).not.toHaveBeenCalled();
    // The exact match also shows that the registration is not sent again.
    expect(onboarding.updateVehicle.mock.lastCall?.[1]).toEqual({
      VehicleId: 7,
      make: 'make',
      model: 'model',
      colour: 'colour',
    });
    expect(phone.navigation.navigateRoot).toHaveBeenCalledWith('new/onboarding/tasks');
  });
});
