import { TestBed } from '@angular/core/testing';

import { GoogleMapsService } from '../app/backoffice/google-maps.service';
import { OnJobPhone } from '../onjob/testing/on-job-phone';
import { GoogleMapComponent } from './google-map.component';

const origin = 'https://maps.example.com';

describe('GoogleMapComponent', () => {
  let phone: OnJobPhone;

  /** Opens the map; gives what the page is told from then on. */
  const open = (url: string, key = 'k&1') => {
    const maps = TestBed.inject(GoogleMapsService);
    maps.setGoogleMapsApiKey(key);
    maps.setGoogleMapUrl(url);
    const fixture = TestBed.createComponent(GoogleMapComponent);
    document.body.append(fixture.nativeElement as HTMLElement);
    fixture.detectChanges();
    const frame = (fixture.nativeElement as HTMLElement).querySelector('iframe');
    const told: { type: string; payload?: object }[] = [];
    if (frame?.contentWindow) {
      vi.spyOn(frame.contentWindow, 'postMessage').mockImplementation((message: unknown, to?: unknown) => {
        expect(to).toBe(origin);
        told.push(message as { type: string });
      });
    }
    return { address: frame?.src, told, fixture };
  };
  const answer = (from: string) =>
    window.dispatchEvent(
      new MessageEvent('message', { origin: from, data: { channel: 'cef-map', type: 'readyPong' } }),
    );

  beforeEach(async () => {
    vi.useFakeTimers();
    phone = new OnJobPhone();
    await phone.signOn();
    phone.accept();
  });

  afterEach(() => vi.useRealTimers());

  it.each([
    ['nowhere', '', 'k'],
    ['without a key', origin, ''],
    ['at what is no web address', 'javascript:alert(1)//', 'k'],
    ['at what is no address', 'maps', 'k'],
  ])('shows nothing %s', (_, url, key) => {
    expect(open(url, key).address).toBeUndefined();
  });

  it('asks the page until it answers, and only then tells of the job', async () => {
    const { address, told, fixture } = open(`${origin}/map/{version}`);
    expect(address).toContain(`${origin}/map/1?apiKey=k&1&initialDarkMode=false&`);
    await phone.wait(500);
    answer('https://elsewhere.example.com');
    await phone.wait(250);
    expect(told.splice(0).map(({ type }) => type)).toEqual(['readyPing', 'readyPing', 'readyPing']);

    answer(origin);
    answer(origin);
    await phone.wait(0);
    const pickup = { lat: 52, lng: -1 };
    const dropoff = { lat: 52.045, lng: -1 };
    expect(told.splice(0)).toMatchObject([
      { type: 'setPins', payload: {} },
      { type: 'setPins', payload: { pickup, dropoff, vias: [] } },
      // There was none before.
      { type: 'setUserLocation' },
    ]);

    await phone.driveTo(0);
    phone.deviceStore.updateActiveJob({ id: 1234 }, { currentDestinationIndex: 1 });
    await phone.receive('ROP', { LA: [52_000_000, 52_045_000], LO: [-1_000_000, -1_000_000] });
    const line = [pickup, dropoff];
    expect(told.splice(0).filter(({ type }) => type !== 'setUserLocation')).toMatchObject([
      { type: 'setRoute', payload: { vertices: [line] } },
      { type: 'setRoute', payload: { vertices: line } },
    ]);

    fixture.destroy();
    await phone.update({ DA: 'Harbour' });
    expect(told).toEqual([]);
  });
});
