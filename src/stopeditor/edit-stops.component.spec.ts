import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, of, throwError } from 'rxjs';

import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { AddressSearchWS } from '../backoffice/address-search-ws.service';
import { Address } from '../backoffice/model/address';
import { MessageNotSent, WebsocketService } from '../dispatch/socket/websocket.service';
import { JobProgression, JobRecord } from '../jobs/model/active-job';
import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { RepriceService } from '../jobs/reprice.service';
import { EditStopsComponent } from './edit-stops.component';

const queues = { qNo: [4, 5], qName: ['Centre', 'St. Mary'], qLat: [52_010_000, 0], qLong: [-1_000_000, 0] };
const settings = { ...queues, setDestByAddrSearch: 'Y', editDriverAppViasEnable: true };
const onBoard = { jobProgression: JobProgression.POB, currentDestinationIndex: 1 };

const address = (fields: Partial<Address>) => Object.assign(new Address(), fields);
const millLane = address({
  addressText: 'Mill Lane',
  postCode: 'AB3 1AA',
  latitude: 52.02,
  longitude: -1.01,
});

@Component({
  imports: [EditStopsComponent],
  template: `@if (!isClosed()) {
    <app-edit-stops [forceSelDest]="isForced" (backButtonPressed)="isClosed.set(true)" />
  }`,
})
class CardComponent {
  readonly isClosed = signal(false);
  isForced = false;
}

describe('EditStopsComponent', () => {
  let phone: OnJobPhone;
  let card: CardComponent;
  const client = { addressSearchByText: vi.fn(), locate: vi.fn() };

  let screen: () => HTMLElement;
  const text = () => screen().textContent.replaceAll(/\s+/g, ' ').trim();
  const tap = async (name: string) => {
    const buttons = [...screen().querySelectorAll('button')];
    const found = buttons.find((button) => `${button.ariaLabel ?? ''} ${button.textContent}`.includes(name));
    expect(found, `${name} on: ${text()}`).toBeDefined();
    found?.click();
    await phone.wait(0);
    screen();
  };
  const type = async (value: string, ms = 500) => {
    screen()
      .querySelector('ion-searchbar')
      ?.dispatchEvent(new CustomEvent('ionInput', { detail: { value } }));
    screen();
    await phone.wait(ms);
    screen();
  };
  const failToSend = () =>
    vi.spyOn(TestBed.inject(WebsocketService), 'send').mockRejectedValueOnce(new MessageNotSent());
  const lastAlert = () => phone.alerts.show.mock.lastCall?.[0];

  /** The driver works on a job and opens the editor. */
  const open = async (fields: object = {}, record: JobRecord = onBoard, isForced = false) => {
    phone.accept(fields, record);
    const fixture = TestBed.createComponent(CardComponent);
    card = fixture.componentInstance;
    card.isForced = isForced;
    screen = () => {
      fixture.detectChanges();
      return fixture.nativeElement as HTMLElement;
    };
    screen();
    await phone.wait(0);
    screen();
  };
  const chooseMillLane = async () => {
    await type('mill lane');
    await tap('Mill Lane');
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    vi.resetAllMocks();
    vi.spyOn(console, 'error').mockReturnValue();
    client.addressSearchByText.mockReturnValue(of({ count: 1, addresses: [millLane] }));
    phone = new OnJobPhone({ provide: AddressSearchWS, useValue: client });
    await phone.signOn(settings);
  });

  afterEach(() => vi.useRealTimers());

  it('is empty where the job ends as the driver opens it', () => {
    const fixture = TestBed.createComponent(CardComponent);
    expect(() => fixture.detectChanges()).not.toThrow();
  });

  it('finds queues as the driver types and, from three letters on, addresses', async () => {
    await open();
    await tap('Destination address');
    expect(text()).toContain('Centre');
    await type('t.');
    expect(text()).toContain('Queues (1)');
    expect(client.addressSearchByText).not.toHaveBeenCalled();
    await type('t. ma', 499);
    expect(client.addressSearchByText).not.toHaveBeenCalled();
    await phone.wait(1);
    expect(client.addressSearchByText).toHaveBeenCalledExactlyOnceWith(
      't. ma',
      expect.anything(),
      0,
      expect.objectContaining({ useMapsSession: false }),
    );
    expect(text()).toContain('Addresses (1)');
    client.addressSearchByText.mockReturnValue(throwError(() => new Error('No network')));
    await type('xyz');
    expect(text()).toContain('No results');
  });

  it('offers the queues that come with the settings, after a restart', async () => {
    phone.appState.setSession({ driverConfig: undefined });
    await open({}, onBoard, true);
    phone.configure(settings);
    screen();
    await phone.wait(0);
    expect(text()).toContain('Centre');
  });

  it('sends a new via, and closes once the job has it, whichever comes first', async () => {
    await open();
    await tap('Add via');
    await chooseMillLane();
    await tap('Add via');
    await tap('Back');
    expect(text()).toMatch(/Via 1 Mill Lane, AB3 1AA.*Destination address Central Station/);
    await tap('Done');
    const [request] = phone.sent('VIARQ') as { GUID: string }[];
    expect(request).toMatchObject({
      ...{ JN: 1234, JG: 1, PA: ['Mill Lane'], PC: ['AB3 1AA'] },
      ...{ PLA: [52_020_000], PLO: [-1_010_000], QI: [null] },
    });
    await phone.update({ PA: ['14 Harbour Street', 'Mill Lane'], PX: [0, 1, -1] });
    expect(card.isClosed()).toBe(false);
    await phone.receive('ACK', { GUID: request.GUID });
    expect(card.isClosed()).toBe(true);
    expect(phone.alerts.toast).not.toHaveBeenCalled();
  });

  it.each([
    ['is refused', { ERRID: 22 }, 0, 'Job is out of sync'],
    ['gets no answer', undefined, 30_000, 'error.editVias.timeoutMessage'],
    ['changes nothing within the time', {}, 30_000, 'error.editVias.timeoutMessage'],
  ])(
    'keeps the changes when a new via %s, and tells of the next update again',
    async (_, reply, ms, reason) => {
      await open();
      await tap('Add via');
      await chooseMillLane();
      await tap('Done');
      const [{ GUID }] = phone.sent('VIARQ') as { GUID: string }[];
      if (reply) {
        await phone.receive('ERRID' in reply ? 'ERROR' : 'ACK', { ...reply, GUID });
      }
      await phone.wait(ms);
      const message = ms ? reason : { text: reason };
      expect(lastAlert()).toEqual({ header: 'error.editVias.title', message });
      expect(text()).toContain('Mill Lane');
      expect(TestBed.inject(RepriceService).suppressJobUpdateToastAlert).toBe(false);
    },
  );

  it('says nothing of the stops of a job that is over', async () => {
    await open();
    await tap('Add via');
    await chooseMillLane();
    await tap('Done');
    card.isClosed.set(true);
    screen();
    await phone.wait(60_000);
    expect(phone.alerts.show).not.toHaveBeenCalled();
  });

  it('keeps no driver waiting for a new via when the job is cancelled', async () => {
    await open();
    await tap('Add via');
    await chooseMillLane();
    await tap('Done');
    await phone.receive('JC', { JN: 1234, REA: 'No show' });
    expect(card.isClosed()).toBe(true);
    expect(lastAlert()?.message).toEqual({ text: 'No show' });
  });

  it('has a new destination with a postcode priced', async () => {
    await open();
    await tap('Destination address');
    await chooseMillLane();
    await tap('Done');
    const place = { DA: 'Mill Lane', DC: 'AB3 1AA', DLA: 52_020_000, DLO: -1_010_000 };
    expect([phone.sent('PCR'), phone.sent('SD')]).toMatchObject([[{ JN: 1234, ...place }], []]);
    await phone.update(place);
    expect(card.isClosed()).toBe(true);
  });

  it('tells of a queue as the destination, and leaves the job alone while that cannot be sent', async () => {
    await open();
    await tap('Destination address');
    await tap('Centre');
    failToSend();
    await tap('Done');
    expect(lastAlert()?.header).toBe('error.editVias.title');
    expect(phone.job?.currentStop?.address).toBe('Central Station');
    expect(text()).toContain('Centre');

    await tap('Done');
    expect([phone.sent('PCR'), phone.sent('SD')]).toMatchObject([[], [{ JN: 1234, DA: 'Centre', QI: 4 }]]);
    expect(phone.job).toMatchObject({ currentStop: { address: 'Centre' }, repriceOnComplete: true });
    expect(card.isClosed()).toBe(true);
  });

  it('still has the new destination when only the vias went through', async () => {
    await open({ PA: ['14 Harbour Street', 'Mill'], PC: ['', ''], PX: [0, 1, -1] });
    await tap('Via 1');
    await tap('Remove');
    await tap('Destination address');
    await tap('Centre');
    await tap('Done');
    const [{ GUID }] = phone.sent('VIARQ') as { GUID: string }[];
    failToSend();
    await phone.receive('ACK', { GUID });
    await phone.update({});
    expect(lastAlert()?.header).toBe('error.editVias.title');
    expect(text()).toMatch(/^Add via ?Destination address Centre/);
  });

  it('changes a street hire that has no number by itself, all at once', async () => {
    await open(
      { JN: undefined, PA: ['Here', 'One', 'Two'], PC: ['', 'A', 'B'], PX: [0, 1, 2, -1] },
      { ...onBoard, id: undefined },
    );
    await tap('Via 1');
    await tap('Remove');
    await tap('Destination address');
    await tap('Centre');
    await tap('Done');
    expect(phone.job?.stops?.map((stop) => stop.address)).toEqual(['Here', 'Two', 'Centre']);
    expect([phone.sent('VIARQ'), phone.sent('SD')]).toMatchObject([[], [{ DA: 'Centre' }]]);
    expect(phone.sent('SD')[0]).not.toHaveProperty('JN');
  });

  it.each([
    ['is forced and has no via to change', settings, {}, true, true],
    ['is forced and has one', settings, { PA: ['A', 'B'], PX: [0, 1, -1] }, true, false],
    ['is opened by the driver', settings, {}, false, false],
    ['may not change vias', queues, {}, false, true],
  ])(
    'begins with the search for the destination when it %s',
    async (_, config, fields, isForced, isSearch) => {
      phone.configure(config);
      await open(fields, onBoard, isForced);
      expect(!!screen().querySelector('app-stop-search')).toBe(isSearch);
    },
  );

  it('asks where an address is before it takes it', async () => {
    TestBed.inject(GoogleMapsService).setGoogleMapsApiKey('key');
    client.locate
      .mockReturnValueOnce(of({}))
      .mockReturnValue(of({ address: address({ latitude: 52.5, longitude: -1.5 }) }));
    await open();
    await tap('Destination address');
    await chooseMillLane();
    expect(lastAlert()).toMatchObject({ message: { key: 'error.editStopsFindCoords.message' } });
    await tap('Mill Lane');
    await tap('Done');
    expect(phone.sent('PCR')).toMatchObject([{ DC: 'AB3 1AA', DLA: 52_500_000, DLO: -1_500_000 }]);
  });

  it('marks what was typed and not chosen, and drops all when somebody else changes the way', async () => {
    client.addressSearchByText.mockReturnValue(NEVER);
    await open();
    await tap('Add via');
    await tap('Centre');
    await tap('Destination address');
    await type('mill');
    await tap('Back');
    await tap('Done');
    expect(text()).toContain('Choose one of the results');
    expect(phone.sent('VIARQ')).toEqual([]);
    phone.deviceStore.updateActiveJob({ id: 1234 }, { distance: 700 });
    expect(text()).toContain('Centre');
    await phone.update({ DA: 'Harbour' });
    expect(text()).not.toContain('Centre');
  });
});
