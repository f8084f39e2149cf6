/*
 * Works the vehicle page through its rendered HTML, on a faked phone whose last vehicle is the
 * prius. The back office lists the octavia first, so the prius on top shows that the page has
 * reordered the list. With a dialog token a tap closes the dialog; without one it changes the
 * stored vehicle. `whenStable` has to follow each change before the plates are read.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';

import { DriverPhone, octavia, prius } from './testing/driver-phone';
import { VehiclesControlPageComponent } from './vehicles-control.page';

describe('VehiclesControlPageComponent', () => {
  const dismiss = vi.fn();
  let phone: DriverPhone;

  function open(providers: unknown[] = []) {
    // These providers go in before the phone is created, because its constructor already injects
    // services and so closes the configuration.
    TestBed.configureTestingModule({ providers: [provideRouter([]), providers] });
    phone = new DriverPhone();
    // The session is for fleet 101, so the prius is the last vehicle here. The octavia under 102
    // belongs to another fleet and must come through unchanged.
    phone.deviceStore.setVehicleUsers({ 5: { 101: prius, 102: octavia } });
    phone.replies['getdrivervehicles'] = { availableVehicles: [octavia, prius] };
    return TestBed.createComponent(VehiclesControlPageComponent);
  }
  // Queries the page anew at each call, since a choice or a search renders other buttons.
  const vehicles = (page: ComponentFixture<unknown>) => [
    ...(page.nativeElement as HTMLElement).querySelectorAll<HTMLElement>('button.vehicle'),
  ];
  const plates = (page: ComponentFixture<unknown>) =>
    vehicles(page).map((vehicle) => vehicle.querySelector('strong')?.textContent);

  it('offers the last vehicle first, and closes with the one that the driver taps', async () => {
    const page = open([{ provide: IonModalToken, useValue: { dismiss } }]);
    page.componentRef.setInput('vehicles', [octavia, prius]);
    await page.whenStable();
    const element = page.nativeElement as HTMLElement;
    expect(element.querySelector('ion-title')?.textContent).toBe('Select a vehicle');
    expect(plates(page)).toEqual(['FG34 HJK', 'AB12 CDE']);
    // A list handed in as input spares the request to the back office.
    expect(phone.post).not.toHaveBeenCalled();

    vehicles(page)[1].click();
    expect(dismiss).toHaveBeenCalledExactlyOnceWith(octavia);
  });

  it('finds a vehicle by its plate, however it is typed', async () => {
    const page = open();
    await page.whenStable();
    const search = (page.nativeElement as HTMLElement).querySelector('ion-searchbar');
    const type = async (value: string) => {
      search?.dispatchEvent(new CustomEvent('ionInput', { detail: { value } }));
      await page.whenStable();
    };
    // Neither case nor spaces count: "ab 12c" and "AB12 CDE" compare as AB12C and AB12CDE, while
    // FG34HJK holds no such part.
    await type('ab 12c');
    expect(plates(page)).toEqual(['AB12 CDE']);
    await type('');
    expect(plates(page)).toEqual(['FG34 HJK', 'AB12 CDE']);
  });

  it('remembers a vehicle for the next sign-on', async () => {
    const page = open();
    await page.whenStable();
    vehicles(page)[1].click();
    await page.whenStable();
    // The tap reorders the open page at once, without a new list.
    expect(plates(page)).toEqual(['AB12 CDE', 'FG34 HJK']);
    const { vehicleID, registration } = octavia;
    expect(phone.deviceStore.vehicleUsers.value).toEqual({
      5: { 101: { vehicleID, registration }, 102: octavia },
    });
  });

  it('asks again for a list that did not come', async () => {
    const page = open();
    // The page asks for its list when it is first rendered, so the reply can still be taken away
    // after `open`.
    phone.replies['getdrivervehicles'] = undefined;
    await page.whenStable();
    const element = page.nativeElement as HTMLElement;
    expect(element.textContent).toContain('Failed to get allowed vehicles');

    phone.replies['getdrivervehicles'] = { availableVehicles: [octavia] };
    element.querySelector<HTMLElement>('ion-button')?.click();
    await page.whenStable();
    // The prius is still the last vehicle, but it isn't in this list and so isn't shown.
    expect(plates(page)).toEqual(['AB12 CDE']);
  });
});
