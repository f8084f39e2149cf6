/*
 * Tests the wording of addresses and the pipe that shows them. The service runs with a fake
 * translator and one fleet setting switched on per case, so each row ties a stop and a setting to
 * its text. The pipe runs in a small host component with a fake service, where the test decides
 * when the short form arrives.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { of, Subject } from 'rxjs';

import { AppStateService } from '../app/state/app-state.service';
import { WsMsg } from '../dispatch/messages/ws-msg';
import { DriverConfig } from '../dispatch/model/driver-config';
import { firstValue } from '../ui/streams';
import { StopOrder } from './model/job-record';
import { StopAddressPipe } from './stop-address.pipe';
import { AddressedStop, StopAddressService } from './stop-address.service';

describe('StopAddressService', () => {
  const { PICKUP, VIA, DROPOFF } = StopOrder;
  // The fake translator writes the key and then its parameters as JSON. JSON leaves out an
  // undefined queueName, so a stop without a queue shows only shortAddress, here "AB1" from "AB1
  // 2CD".
  const area = 'jobNavigation.abbrevAddress {"shortAddress":"AB1"}';
  const areaOfQueue = 'jobNavigation.abbrevAddressWithQueue {"shortAddress":"AB1","queueName":"Centre"}';

  // A via follows the pickup setting, so with only joShowShortDest on it keeps its full address.
  it.each([
    ['a pickup', { order: PICKUP }, 'joShowShortPickup', area],
    [
      'a pickup of a queue',
      { order: PICKUP, queue: { id: 4, name: 'Centre' } },
      'joShowShortPickup',
      areaOfQueue,
    ],
    ['a drop-off', { order: DROPOFF }, 'joShowShortDest', area],
    ['a via where only drop-offs are short', { order: VIA }, 'joShowShortDest', 'High Street, AB1 2CD'],
    ['a pickup without a postcode', { order: PICKUP, postcode: '' }, 'joShowShortPickup', 'High Street'],
    ['a pickup without an address', { order: PICKUP, address: undefined }, 'joShowShortDest', 'AB1 2CD'],
    [
      'a drop-off that the passenger will name',
      { order: DROPOFF, address: undefined, postcode: undefined },
      'joShowShortDest',
      'flagDown.defaultDropoff',
    ],
  ])('words the address of %s', async (_, stop, setting, text) => {
    const get = (key: string, params?: object) => of(params ? `${key} ${JSON.stringify(params)}` : key);
    TestBed.configureTestingModule({ providers: [{ provide: TranslateService, useValue: { get } }] });
    const config = Object.assign(new WsMsg.Config(), { [setting]: 'Y' });
    TestBed.inject(AppStateService).setSession({ driverConfig: DriverConfig.init(config) });

    // The row's stop is spread last, so an explicit undefined in it removes the default address or
    // postcode.
    const address = { address: 'High Street', postcode: 'AB1 2CD', ...stop };
    expect(await firstValue(TestBed.inject(StopAddressService).genStopAddress(address))).toBe(text);
  });
});

describe('StopAddressPipe', () => {
  @Component({ imports: [StopAddressPipe], template: `{{ stop() | stopAddress: progression() }}` })
  class StopRow {
    readonly stop = signal<AddressedStop>({ address: '1 High St' });
    /**
     * The first expectation counts on 0 being the progression of an offer, for which the pipe asks
     * for the short form.
     */
    readonly progression = signal(0);
  }

  it('shows the short form on offer only, whenever it arrives', async () => {
    // A Subject emits nothing on subscription, which leaves the text empty until the test calls
    // next.
    const short = new Subject<string>();
    const source: Partial<StopAddressService> = {
      genStopAddress: () => short,
      genDefaultAddress: ({ address }) => of(address ?? ''),
    };
    TestBed.configureTestingModule({ providers: [{ provide: StopAddressService, useValue: source }] });
    const fixture = TestBed.createComponent(StopRow);
    const text = async () => {
      await fixture.whenStable();
      return fixture.nativeElement.textContent;
    };
    expect(await text()).toBe('');
    short.next('In AB1 Area');
    expect(await text()).toBe('In AB1 Area');

    fixture.componentInstance.progression.set(1);
    expect(await text()).toBe('1 High St');
    // A new object rather than a changed one, as both the signal and the pipe compare by identity.
    fixture.componentInstance.stop.set({ address: '2 Low Rd' });
    expect(await text()).toBe('2 Low Rd');
    // Leaving the offer has to end the subscription to the short form, or a late value could
    // replace the full address.
    expect(short.observed).toBe(false);
  });
});
