import { TestBed } from '@angular/core/testing';

import { OnJobPhone } from '../../onjob/testing/on-job-phone';
import { BingMapComponent } from './bing-map.component';
import { BingMapsService } from './bing-maps.service';

/** Stands for the outside control: keeps what is drawn on it. */
function fakeControl() {
  const drawn: Record<string, object[]> = {};
  const views: object[] = [];
  class Location {
    constructor(
      readonly latitude: number,
      readonly longitude: number,
    ) {}
  }
  class Shape {
    constructor(
      readonly at: unknown,
      readonly look: object,
    ) {}
  }
  const map = {
    layers: { insert: vi.fn() },
    setView: (view: object) => views.push(view),
    getCredentials: (tell: (key: string) => void) => tell('session-1'),
    dispose: vi.fn(),
  };
  const own = { setLocation: vi.fn() };
  const Maps = {
    Location,
    Map: vi.fn(function () {
      return map;
    }),
    LocationRect: { fromLocations: (all: object[]) => ({ all, buffer: vi.fn() }) },
    Layer: class {
      constructor(readonly id: string) {}
      clear = () => (drawn[this.id] = []);
      add = (shapes: object[]) => drawn[this.id].push(...shapes);
    },
    Pushpin: Shape,
    Polyline: Shape,
    Point: Shape,
    HtmlPushpinLayer: class {
      add = vi.fn();
    },
    HtmlPushpin: vi.fn(function () {
      return own;
    }),
    registerModule: vi.fn(),
    loadModule: (_name: string, whenLoaded: () => void) => whenLoaded(),
  };
  return { Maps, map, own, drawn, views };
}

describe('BingMapComponent', () => {
  let phone: OnJobPhone;
  let control: ReturnType<typeof fakeControl>;

  const scripts = () => document.querySelectorAll<HTMLScriptElement>('script[src*="mapcontrol"]');
  const arrive = async () => {
    (window as unknown as { BingMapLoaded: () => void }).BingMapLoaded();
    await phone.wait(0);
  };
  const open = async () => {
    const fixture = TestBed.createComponent(BingMapComponent);
    fixture.detectChanges();
    await phone.wait(0);
    return fixture;
  };

  beforeEach(async () => {
    vi.useFakeTimers();
    control = fakeControl();
    Object.assign(window, { Microsoft: { Maps: control.Maps } });
    phone = new OnJobPhone();
    await phone.signOn({ bingMapsKey: 'key' });
    phone.accept({ PA: ['A', 'B', 'C'], PLA: [52_000_000, 52_010_000, null], PX: [0, 1, 2, -1] });
  });

  afterEach(() => {
    scripts().forEach((script) => script.remove());
    Object.assign(window, { Microsoft: undefined });
    vi.useRealTimers();
  });

  it('draws stops, road and driver, and gives everything back', async () => {
    const fixture = await open();
    expect(scripts()).toHaveLength(1);
    await arrive();
    expect(control.drawn['waypoints']).toMatchObject([
      { at: { latitude: 52 }, look: { title: 'A', color: 'blue' } },
      { at: { latitude: 52.01 }, look: { title: 'B', color: 'yellow' } },
      { look: { title: 'Central Station', color: 'red' } },
    ]);
    for (const LA of [[52_000_000, 52_010_000], []]) {
      await phone.receive('ROP', { LA, LO: LA });
    }
    expect(control.drawn['route']).toMatchObject([{ look: { strokeColor: '#3880ff', strokeThickness: 6 } }]);
    await phone.driveTo(500);
    expect(control.own.setLocation).toHaveBeenCalled();
    expect(control.views).toHaveLength(1);

    const { bingSessionKey } = TestBed.inject(BingMapsService);
    expect(bingSessionKey.value).toBe('session-1');
    fixture.destroy();
    expect([control.map.dispose.mock.calls.length, bingSessionKey.value]).toEqual([1, '']);
  });

  it('makes no map for a page that has gone, nor waits for the control for ever', async () => {
    (await open()).destroy();
    await phone.wait(30_000);
    (await open()).destroy();
    expect(scripts()).toHaveLength(2);
    await arrive();
    expect(control.Maps.Map).not.toHaveBeenCalled();
    await open();
    expect(scripts()).toHaveLength(2);
    expect(control.Maps.Map).toHaveBeenCalledOnce();
  });
});
