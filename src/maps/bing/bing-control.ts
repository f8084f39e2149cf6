/** What the app uses of the outside map control. */
export interface BingControl {
  readonly Map: new (canvas: HTMLElement, options: object) => BingMap;
  readonly Location: new (latitude: number, longitude: number) => BingLocation;
  readonly LocationRect: { fromLocations(locations: readonly BingLocation[]): BingRect };
  readonly Layer: new (id: string) => BingLayer;
  readonly Pushpin: new (location: BingLocation, options: object) => BingShape;
  readonly Polyline: new (path: readonly BingLocation[], options: object) => BingShape;
  readonly Point: new (x: number, y: number) => object;
  registerModule(name: string, address: string): void;
  loadModule(name: string, whenLoaded: () => void): void;
  // Our own module adds these to it: pins that are not a still picture.
  readonly HtmlPushpinLayer: new () => { add(pin: HtmlPin): void };
  readonly HtmlPushpin: new (
    location: BingLocation | null,
    html: string,
    options: { anchor: object },
  ) => HtmlPin;
}

export interface BingMap {
  readonly layers: { insert(layer: object): void };
  setView(options: object): void;
  getCredentials(tell: (credentials: string) => void): void;
  dispose(): void;
}

export interface BingLayer {
  add(shapes: readonly BingShape[]): void;
  clear(): void;
}

export interface HtmlPin {
  setLocation(location: BingLocation): void;
}

interface BingRect {
  buffer(part: number): void;
}

export type BingLocation = object;
type BingShape = object;
