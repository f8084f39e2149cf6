/* global Microsoft */

/**
 * A module for the map control, which draws its own pins as still pictures: pins of HTML, which may move by themselves.
 * The control loads it when somebody asks for it by its name.
 */
(() => {
  const maps = Microsoft.Maps;

  /** A picture, given as markup of the app's own, with the point of it that lies on the place. */
  class HtmlPushpin {
    constructor(location, html, { anchor }) {
      this.location = location;
      this.element = document.createElement('div');
      this.element.style.cssText = `position: absolute; margin: ${-anchor.y}px 0 0 ${-anchor.x}px`;
      this.element.innerHTML = html;
    }

    setLocation(location) {
      this.location = location;
      this.layer?.place(this);
    }
  }

  class HtmlPushpinLayer extends maps.CustomOverlay {
    constructor() {
      super({ beneathLabels: false });
      this.pins = [];
      this.ground = document.createElement('div');
      this.ground.style.cssText = 'position: absolute; inset: 0; overflow: hidden; pointer-events: none';
    }

    add(pin) {
      pin.layer = this;
      this.pins.push(pin);
      this.ground.append(pin.element);
      this.place(pin);
    }

    place({ element, location }) {
      const map = this.getMap();
      const point = map && location && map.tryLocationToPixel(location, maps.PixelReference.control);
      element.hidden = !point;
      if (point) {
        element.style.translate = `${point.x}px ${point.y}px`;
      }
    }

    onAdd() {
      this.setHtmlElement(this.ground);
    }

    onLoad() {
      const placeAll = () => this.pins.forEach((pin) => this.place(pin));
      this.moves = maps.Events.addHandler(this.getMap(), 'viewchange', placeAll);
      placeAll();
    }

    onRemove() {
      maps.Events.removeHandler(this.moves);
    }
  }

  Object.assign(maps, { HtmlPushpin, HtmlPushpinLayer });
  maps.moduleLoaded('HtmlPushpinLayerModule');
})();
